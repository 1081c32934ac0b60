/** What the alarm does: the cards and elements of its actions, which are those of rules. */
import type { Child } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import type { MAlarmStore } from '../../editor/alarm-store';
import { type CardKind, link } from '../../editor/card';
import { Container, type ElementKind } from '../../editor/container';
import { storedEntries } from '../../editor/entries';
import { askPause, pauseText } from '../../editor/pauses';
import { MRulesSkeletons, type RuleAction } from '../../model/rules';
import { commandCard, newCommands } from '../../rules/cards/commands';
import { lightCard, newLight } from '../../rules/cards/light';
import { sceneCard } from '../../rules/cards/listed';
import { newSounds, soundCard } from '../../rules/cards/sound';
import type { RulesHome } from '../../rules/home';
import { FIRST, type ListName, shownOf } from './lists';
import { messageCardFor, newMessage } from './messages';

/** Minutes. */
const LONGEST_PAUSE = 60;

const pauseCard: CardKind<RuleAction> = {
  matches: ({ delay }) => !!delay,
  icon: 'break',
  title: 'task_break',
  lines: ({ delay = 0 }, card) => [
    [
      text('task_break'),
      link(pauseText(delay), async () => {
        const chosen = await askPause(delay, LONGEST_PAUSE);
        if (chosen) card.change({ delay: chosen });
      }),
    ],
  ],
};

/** The first that matches shows an entry. */
const actionCards = (home: RulesHome): CardKind[] =>
  [pauseCard, messageCardFor(home), sceneCard(home), soundCard(home), lightCard(home), commandCard(home)] as CardKind[];

const { actions } = MRulesSkeletons;
type Row = [value: string, icon: string, text: Child, create: ElementKind['create']];

export const MAlarmEditElements = {
  actions(home: RulesHome, withPause: boolean): ElementKind[] {
    const rows: Row[] = [
      ['action_devices_selection', 'device', text('action_devices'), () => newCommands(home)],
      ['action_audio_selection', 'sound', text('action_audio'), () => newSounds(home)],
      ['action_message', 'push', text('message'), () => newMessage(home)],
      ['action_led', 'led', join(text('gateway'), ' ', text('rgb_led')), newLight],
      ['action_scene', 'scenes', text('execute_scene'), () => actions.scene().data],
    ];
    if (withPause) rows.push(['action_break', 'break', text('task_break'), () => actions.break().data]);
    return rows.map(([value, icon, shown, create]) => ({
      value,
      icon: `taskmanager/${icon}.png`,
      text: shown,
      create,
    }));
  },
};

export type ActionList = Exclude<ListName, 'trigger'>;
const NAMES: Record<ActionList, string> = {
  actions: 'ACTION',
  onactivation: 'ONACTIVATION',
  ondeactivation: 'ONDEACTIVATION',
};

/** What happens when the alarm rings, is armed or is disarmed. */
export function actionsOf(home: RulesHome, edited: MAlarmStore, list: ActionList): Container {
  const stored = storedEntries(edited, NAMES[list], (rule) => rule[list], home.primary);
  return new Container({
    kind: 'then',
    ...(list !== 'actions' && { title: text(list) }),
    entries: shownOf(stored, (entry, index) => !!entry && index >= FIRST[list]),
    cards: actionCards(home),
    elements: () => MAlarmEditElements.actions(home, list === 'actions'),
    question: 'rules_select_actiontype',
    empty: 'actions',
    isSortable: true,
  });
}
