/** What can be added to a rule, and the cards that show it. Action scenes have the same actions. */
import { CFG } from '../../core/config';
import { join, text } from '../../ui/markup';
import type { CardKind } from '../editor/card';
import { type ElementKind, type ElementRow, elementsOf } from '../editor/container';
import type { Entry } from '../editor/entries';
import type { MRulesStore } from '../editor/rule-store';
import { MRulesSkeletons } from '../model/rules';
import { commandCard, newCommands } from './cards/commands';
import { lightCard, newLight } from './cards/light';
import { messageCard, ruleCard, sceneCard } from './cards/listed';
import { newSounds, soundCard } from './cards/sound';
import { sunCard } from './cards/sun';
import { pauseCard, spanCard, timeCard } from './cards/times';
import { newWatches, watchCard } from './cards/watches';
import type { RulesHome } from './home';

type Switch = keyof typeof CFG.rulesmanager.elements;
type Switches = Partial<Record<Switch, boolean>>;
const offered = (rows: ElementRow<Switch>[], switches: Switches): ElementKind[] =>
  elementsOf(rows, (value) => switches[value]);

/** New times begin on the rule's own days. */
const daysOf = (rule: MRulesStore): string | undefined => rule.getState()?.days;

const { trigger, condition, actions } = MRulesSkeletons;

/** Each list offers what its switches allow. */
export const MRulesEditElements = {
  trigger: (home: RulesHome, rule: MRulesStore, switches: Switches = CFG.rulesmanager.elements): ElementKind[] =>
    offered(
      [
        ['trigger_time', 'time', 'stimer', () => trigger.time(daysOf(rule)).data],
        ['trigger_astro', 'astro', 'astro', () => trigger.astro(daysOf(rule)).data],
        ['trigger_sensor', 'sensor', 'device_trigger', () => newWatches(home, 'trigger')],
      ],
      switches,
    ),
  conditions: (home: RulesHome, rule: MRulesStore, switches: Switches = CFG.rulesmanager.elements): ElementKind[] =>
    offered(
      [
        ['condition_time', 'timespan', 'timespan', () => condition.time(daysOf(rule)).data],
        ['condition_sensor', 'status', 'device_state', () => newWatches(home, 'condition')],
      ],
      switches,
    ),
  actions: (home: RulesHome, switches: Switches = CFG.rulesmanager.elements): ElementKind[] =>
    offered(
      [
        ['action_devices', 'device', 'action_devices', () => newCommands(home)],
        ['action_audio', 'sound', 'action_audio', () => newSounds(home)],
        ['action_led', 'led', () => join(text('gateway'), ' ', text('rgb_led')), newLight],
        ['action_message', 'mail', 'message', () => actions.legacyCloud().data],
        ['action_scene', 'scenes', 'execute_scene', () => actions.scene().data],
        ['action_break', 'break', 'task_break', () => actions.break().data],
        [
          'action_rule_activate',
          'task',
          'action_rule_activate_deactivate',
          () => actions.ruleActivateDeactivate().data,
        ],
      ],
      switches,
    ),
};

// The first card that matches shows an entry.

export const triggerCards = (home: RulesHome): CardKind<Entry>[] =>
  [watchCard(home, 'trigger'), sunCard(home), timeCard()] as CardKind[];
export const conditionCards = (home: RulesHome): CardKind<Entry>[] =>
  [watchCard(home, 'condition'), spanCard()] as CardKind[];
export const actionCards = (home: RulesHome): CardKind<Entry>[] =>
  [
    pauseCard(),
    messageCard(home),
    ruleCard(home),
    sceneCard(home),
    soundCard(home),
    lightCard(home),
    commandCard(home),
  ] as CardKind[];
