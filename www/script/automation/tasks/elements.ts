/** What can be added to a task, and the cards that show it. */
import { CFG } from '../../core/config';
import { MGateway } from '../../services/gateway';
import { join, text } from '../../ui/markup';
import type { CardKind } from '../editor/card';
import { type ElementKind, type ElementRow, elementsOf } from '../editor/container';
import { gatewayInfo } from '../model/device-commands';
import { MTaskSkeletons } from '../model/tasks';
import { commandsOfScene, MDeviceActionTaskItemView, newCommands } from './cards/commands';
import { MIrTriggerTaskItemView } from './cards/infrared';
import { MRgbActionTaskItemView } from './cards/light';
import { MGatewayMessageTaskItemView, MMailActionTaskItemView, MPushActionTaskItemView } from './cards/messages';
import { MSoundTaskItemView, newSound } from './cards/sound';
import { MSensorCondTaskItemView, MSensorTriggerTaskItemView, newStates } from './cards/states';
import {
  MAstroTriggerTaskItemView,
  MTimespanCondTaskItemView,
  MTimeTriggerTaskItemView,
  MWaitActionTaskItemView,
} from './cards/times';
import { MHttpActionTaskItemView } from './cards/web';
import type { TaskHome } from './home';

/**
 * Decides what the editor offers for each list of a task and which card shows an element. The two
 * tables have the same keys and both take the TaskHome, but they differ in breadth.
 * MTaskEditElements goes through `offered`, which leaves out what the configuration or the type of
 * the gateway rules out. MTaskEditElementFactory applies no such filter, so an element already in
 * a task keeps its card.
 */
type Switch = keyof typeof CFG.taskmanager.elements;

/** These only the K2+ can do. */
const K2_PLUS: readonly Switch[] = ['action_http', 'action_wait'];

/**
 * The first entry of a row is its switch, and both tests must pass. With `action_http` switched
 * on, a gateway of another type than `k2pro` still isn't offered it; `action_push` depends on its
 * switch alone.
 */
const offered = (rows: ElementRow<Switch>[], { gateway }: TaskHome): ElementKind[] =>
  elementsOf(
    rows,
    (value) =>
      CFG.taskmanager.elements[value] && (!K2_PLUS.includes(value) || MGateway.getGatewayType(gateway) === 'k2pro'),
  );

/**
 * `break` is a reserved word and can't name a constant, hence `pause`.
 */
const { timer, astro, ir, timeCondition, timespanCondition, push, mail, http, break: pause, gwRgb } = MTaskSkeletons;

export const MTaskEditElements = {
  // The last entry of a row is what gets added: a skeleton where nothing about the home is needed,
  // or a function where the element depends on its devices.
  triggers: (home: TaskHome): ElementKind[] =>
    offered(
      [
        ['trigger_time', 'time', 'stimer', timer],
        ['trigger_astro', 'astro', 'astro', astro],
        ['trigger_sensor', 'sensor', 'device_trigger', () => newStates(home, 'trigger')],
        ['trigger_ir', 'ir', 'ir', ir],
      ],
      home,
    ),
  // The same sensors serve here and in the triggers; the word given to newStates tells the two
  // uses apart.
  conditions: (home: TaskHome): ElementKind[] =>
    offered(
      [
        ['condition_time', 'time', 'time', timeCondition],
        ['condition_timespan', 'timespan', 'timespan', timespanCondition],
        ['condition_sensor', 'status', 'device_state', () => newStates(home, 'condition')],
      ],
      home,
    ),
  // Rows and cards don't match one to one. Scenes have a row but no card named after them, and
  // MGatewayMessageTaskItemView has a card but no row, so such a message is shown and can't be
  // added here.
  actions: (home: TaskHome): ElementKind[] =>
    offered(
      [
        ['action_devices', 'device', 'action_devices', () => newCommands(home)],
        ['action_audio', 'sound', 'action_audio', () => newSound(home)],
        ['action_push', 'push', 'action_push', push],
        [
          'action_led',
          'led',
          () => join(text('gateway'), ' ', text('rgb_led')),
          () => gwRgb(gatewayInfo(home.gateway)),
        ],
        ['action_http', 'http', 'task_http', http],
        ['action_mail', 'mail', 'action_email', mail],
        ['action_scene', 'scenes', 'action_import_scene', () => commandsOfScene(home)],
        ['action_wait', 'break', 'task_break', pause],
      ],
      home,
    ),
};

/** The card for each element. Other phones may have added what isn't offered here: it is shown all the same. */
export const MTaskEditElementFactory = {
  // Cards that need the devices or lists of the gateway are made for this home; the others are the
  // same for every task.
  triggers: (home: TaskHome) =>
    [
      MTimeTriggerTaskItemView,
      MAstroTriggerTaskItemView,
      MSensorTriggerTaskItemView(home),
      MIrTriggerTaskItemView(home),
    ] as CardKind[],
  // The time card is the one of the triggers, used for conditions as well, so a change to it shows
  // in both lists.
  conditions: (home: TaskHome) =>
    [MTimeTriggerTaskItemView, MTimespanCondTaskItemView, MSensorCondTaskItemView(home)] as CardKind[],
  actions: (home: TaskHome) =>
    [
      MDeviceActionTaskItemView(home),
      MRgbActionTaskItemView(home),
      MSoundTaskItemView(home),
      MPushActionTaskItemView(home),
      MMailActionTaskItemView(home),
      MGatewayMessageTaskItemView(home),
      MHttpActionTaskItemView,
      MWaitActionTaskItemView,
    ] as CardKind[],
};
