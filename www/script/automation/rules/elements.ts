/** What can be added to a rule, and the cards that show it. Action scenes have the same actions. */
import { CFG } from '../../core/config';
import { join, text } from '../../ui/markup';
import type { CardKind } from '../editor/card';
import { type ElementKind, type ElementRow, elementsOf } from '../editor/container';
import type { MRulesStore } from '../editor/rule-store';
import { MRulesSkeletons } from '../model/rules';
import { showDeviceSelection } from './cards/choice';
import {
  MRulesActionCloudItemView,
  MRulesActionDeviceItemView,
  MRulesActionIPItemView,
  MRulesActionIRItemView,
  MRulesUnknownItemView,
} from './cards/commands';
import { MRulesActionLedItemView, newLight } from './cards/light';
import {
  MRulesActionRuleActivateDeactivateItemView,
  MRulesActionRuleSceneItemView,
  MRulesMessageActionItemView,
} from './cards/listed';
import { MRulesActionSoundItemView } from './cards/sound';
import { MRulesTriggerAstroItemView } from './cards/sun';
import { MRulesActionBreakItemView, MRulesConditionTimespanItemView, MRulesTriggerTimeItemView } from './cards/times';
import { MRulesConditionDeviceItemView, MRulesTriggerDeviceItemView } from './cards/watches';
import type { RulesHome } from './home';

/**
 * Taken from the configuration itself, so a row that names a switch unknown there doesn't compile.
 */
type Switch = keyof typeof CFG.rulesmanager.elements;
type Switches = Partial<Record<Switch, boolean>>;
/**
 * Each row starts with the name of its switch, which is looked up here. A set passed by the caller
 * takes the place of the configured one and isn't merged with it: a switch left out of it is
 * undefined.
 */
const offered = (rows: ElementRow<Switch>[], switches: Switches): ElementKind[] =>
  elementsOf(rows, (value) => switches[value]);

/** New times begin on the rule's own days. */
const daysOf = (rule: MRulesStore): string | undefined => rule.getState()?.days;

/**
 * Inside the lists below, `trigger` and `actions` mean these skeletons, not the methods of the
 * same name, which can be reached only through their object.
 */
const { trigger, condition, actions } = MRulesSkeletons;

/** Each list offers what its switches allow. */
export const MRulesEditElements = {
  // The last part of a row makes the new entry. It is a function, so the rule's days are read when
  // it is called: days changed after the list was built still count. Times come ready from a
  // skeleton, while a sensor has to be chosen in a dialog first.
  trigger: (home: RulesHome, rule: MRulesStore, switches: Switches = CFG.rulesmanager.elements): ElementKind[] =>
    offered(
      [
        ['trigger_time', 'time', 'stimer', () => trigger.time(daysOf(rule)).data],
        ['trigger_astro', 'astro', 'astro', () => trigger.astro(daysOf(rule)).data],
        ['trigger_sensor', 'sensor', 'device_trigger', () => showDeviceSelection('trigger', home)],
      ],
      switches,
    ),
  // Conditions have a span where triggers have a moment, and the state of a device where triggers
  // have its report. Both take their switches from the same configuration.
  conditions: (home: RulesHome, rule: MRulesStore, switches: Switches = CFG.rulesmanager.elements): ElementKind[] =>
    offered(
      [
        ['condition_time', 'timespan', 'timespan', () => condition.time(daysOf(rule)).data],
        ['condition_sensor', 'status', 'device_state', () => showDeviceSelection('condition', home)],
      ],
      switches,
    ),
  // Needs no rule, since actions have no days of their own; so action scenes can use the list as
  // well. The label of the light is a function because it is joined from several texts.
  actions: (home: RulesHome, switches: Switches = CFG.rulesmanager.elements): ElementKind[] =>
    offered(
      [
        ['action_devices', 'device', 'action_devices', () => showDeviceSelection('action', home)],
        ['action_audio', 'sound', 'action_audio', () => showDeviceSelection('audio', home)],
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

/** The cards of each list: the first that matches shows an entry. */
export const MRulesEditElementFactory = {
  // The three tell entries apart by their fields: a state or event, an astro time, a time of day.
  // The cast lets cards for different kinds of entries share one list.
  trigger: (home: RulesHome) =>
    [MRulesTriggerDeviceItemView(home), MRulesTriggerAstroItemView(home), MRulesTriggerTimeItemView] as CardKind[],
  // Both kinds of conditions are told apart by their fields too: a device has a state or an event,
  // a span has an object as its `time`.
  conditions: (home: RulesHome) => [MRulesConditionDeviceItemView(home), MRulesConditionTimespanItemView] as CardKind[],
  // The order matters wherever an entry fits more than one card, since the first one gets it. Put
  // a card for a special case before the more general ones, and keep the one for unknown elements
  // last: anything behind it might never be asked.
  actions: (home: RulesHome) =>
    [
      MRulesActionBreakItemView,
      MRulesMessageActionItemView(home),
      MRulesActionRuleActivateDeactivateItemView(home),
      MRulesActionRuleSceneItemView(home),
      MRulesActionSoundItemView(home),
      MRulesActionLedItemView(home),
      MRulesActionDeviceItemView(home),
      MRulesActionIPItemView(home),
      MRulesActionIRItemView(home),
      MRulesActionCloudItemView(home),
      MRulesUnknownItemView(home),
    ] as CardKind[],
};
