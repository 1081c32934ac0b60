/** What the alarm does: the cards and elements of its actions, most of which are those of rules. */
import { join, text } from '../../../ui/markup';
import type { MAlarmStore } from '../../editor/alarm-store';
import { type CardKind, link } from '../../editor/card';
import { Container, type ElementKind, elementsOf } from '../../editor/container';
import { storedEntries } from '../../editor/entries';
import { askPause, pauseText } from '../../editor/pauses';
import { MAlarmSkeletons, type RuleAction } from '../../model/rules';
import { showDeviceSelection } from '../../rules/cards/choice';
import {
  MRulesActionCloudItemView as MCloudActionAlarmItemView,
  MRulesActionDeviceItemView as MCommandActionAlarmItemView,
  MRulesActionIPItemView as MIpActionAlarmItemView,
  MRulesActionIRItemView as MIRActionAlarmItemView,
  MRulesUnknownItemView as MUnknownActionAlarmItemView,
} from '../../rules/cards/commands';
import { MRulesActionLedItemView as MRgbActionAlarmItemView, newLight } from '../../rules/cards/light';
import { MRulesActionRuleSceneItemView as MSceneActionAlarmItemView } from '../../rules/cards/listed';
import { MRulesActionSoundItemView as MSoundActionAlarmItemView } from '../../rules/cards/sound';
import type { RulesHome } from '../../rules/home';
import { FIRST, type ListName, shownOf } from './lists';
import { messageCardFor, newMessageAction } from './messages';

/** Minutes. */
const LONGEST_PAUSE = 60;

/**
 * Delays are stored in milliseconds (1000 reads as 1 second), while the longest one that may be
 * chosen is given in minutes.
 */
const MBreakActionAlarmItemView: CardKind<RuleAction> = {
  // An entry with a delay of 0 doesn't match and falls through to the later cards. As this card
  // comes first in the factory, an entry with any other delay is shown as a pause, whatever else
  // it holds.
  matches: ({ delay }) => !!delay,
  icon: 'break',
  title: 'task_break',
  renderBody: ({ delay = 0 }, card) => [
    [
      text('task_break'),
      link(pauseText(delay), async () => {
        const chosen = await askPause(delay, LONGEST_PAUSE);
        // A falsy answer changes nothing. A stored 0 would also stop this card from matching its
        // own entry.
        if (chosen) card.change({ delay: chosen });
      }),
    ],
  ],
};

/** The first that matches shows an entry. */
const MAlarmEditElementFactory = (home: RulesHome) =>
  [
    MBreakActionAlarmItemView,
    messageCardFor(home),
    MSceneActionAlarmItemView(home),
    MSoundActionAlarmItemView(home),
    MRgbActionAlarmItemView(home),
    MCommandActionAlarmItemView(home),
    MIpActionAlarmItemView(home),
    MIRActionAlarmItemView(home),
    MCloudActionAlarmItemView(home),
    MUnknownActionAlarmItemView(home),
  ] as CardKind[];

const { actions } = MAlarmSkeletons;

const MAlarmEditElements = {
  // The last item of each row makes the new entry or opens the selection that leads to it. The
  // filter leaves out just the pause when `withPause` is false.
  actions: (home: RulesHome, withPause: boolean): ElementKind[] =>
    elementsOf(
      [
        ['action_devices_selection', 'device', 'action_devices', () => showDeviceSelection('action', home)],
        ['action_audio_selection', 'sound', 'action_audio', () => showDeviceSelection('audio', home)],
        ['action_message', 'push', 'message', () => newMessageAction(home)],
        ['action_led', 'led', () => join(text('gateway'), ' ', text('rgb_led')), newLight],
        ['action_scene', 'scenes', 'execute_scene', () => actions.scene().data],
        ['action_break', 'break', 'task_break', () => actions.break().data],
      ],
      (value) => withPause || value !== 'action_break',
    ),
};

type ActionList = Exclude<ListName, 'trigger'>;
/**
 * Leaves the two lists that run on arming and disarming, so that `actions` can't be passed as an
 * event.
 */
export type EventList = Exclude<ActionList, 'actions'>;
/**
 * Typed by `ActionList`: a list added to `ListName` doesn't compile until it has a name here.
 */
const NAMES: Record<ActionList, string> = {
  actions: 'ACTION',
  onactivation: 'ONACTIVATION',
  ondeactivation: 'ONDEACTIVATION',
};

/**
 * Reads one list of the edited rule through `storedEntries`, then shows what `shownOf` lets
 * through. Empty entries and those before `FIRST[list]` get no card but stay stored. With a first
 * index of 2, an activation list of a pause, a signal and another pause shows only the last pause.
 */
function containerOf(home: RulesHome, edited: MAlarmStore, list: ActionList): Container {
  const stored = storedEntries(edited, NAMES[list], (rule) => rule[list], home.primary);
  return new Container({
    kind: 'then',
    entries: shownOf(stored, (entry, index) => !!entry && index >= FIRST[list]),
    cards: MAlarmEditElementFactory(home),
    // A new pause is offered only for what happens when the alarm rings. Pauses already stored in
    // the event lists still get their card, since the cards are the same for all three lists.
    elements: () => MAlarmEditElements.actions(home, list === 'actions'),
    question: 'rules_select_actiontype',
    empty: 'actions',
    isSortable: true,
  });
}

/** What happens when the alarm rings. */
export const MAlarmActionsContainerView = (home: RulesHome, edited: MAlarmStore): Container =>
  containerOf(home, edited, 'actions');
/** What happens when it is armed or disarmed. */
export const MAlarmEventsActionsContainerView = (home: RulesHome, edited: MAlarmStore, event: EventList): Container =>
  containerOf(home, edited, event);
