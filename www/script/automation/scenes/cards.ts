/** The cards of an app scene's steps. */
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { type CardKind, colourSample, link, type MBaseTaskItemView } from '../editor/card';
import type { ElementKind } from '../editor/container';
import { askDevice, deviceText } from '../editor/devices';
import { askCommand } from '../editor/events';
import { askPause, pauseText } from '../editor/pauses';
import { type Chosen, withNames } from '../model/command-values';
import type { DeviceElement } from '../model/elements';
import type { Offer } from '../model/offers';
import { startOf } from '../model/rule-commands';
import { MSensorTexts } from '../model/texts';
import { commandParts, isColour, type Part } from '../model/values';
import type { CommandStep, GroupStep, WaitStep } from './records';

// Commands

/** Scenes hold the values of several parts without their names. */
const withoutNames = (chosen: Chosen): Chosen =>
  Array.isArray(chosen.ext) ? { ...chosen, ext: chosen.ext.map(({ ext }: Part) => ext) } : chosen;

/** A device begins with the first thing that it can do. */
function stepOf({ index, name, room, events }: DeviceElement): CommandStep {
  const [first] = events as [Offer, ...Offer[]];
  const device = { index, name, ...(room !== undefined && { room }) };
  return {
    classid: 'command',
    index: 1,
    action: { type: 'command', device, ...withoutNames(startOf(first)), name: first.name },
  };
}

/** A stored command that the device no longer offers stays, until another one is chosen. */
const MDeviceActionSceneItemView = (devices: readonly DeviceElement[]): CardKind<CommandStep> => {
  const deviceOf = ({ action }: CommandStep): DeviceElement | undefined =>
    devices.find(({ index }) => index === action.device.index);
  const changeDevice = async (card: MBaseTaskItemView<CommandStep>): Promise<void> => {
    if (!devices.length) return MNoty.warning(text('no_devices'));
    const current = deviceOf(card.entry);
    const chosen = await askDevice(devices, { title: text('rules_select_actiondevice'), current });
    if (chosen && chosen !== current) card.replace(stepOf(chosen));
  };
  return {
    matches: ({ classid }) => classid === 'command',
    icon: 'device',
    title: 'action_devices',
    renderBody(step, card) {
      const device = deviceOf(step);
      const chosen = link(device && deviceText(device), () => changeDevice(card), text('choose_device'));
      const missing = (): void => MNoty.warning(text('t_nodevice'));
      return [[chosen], device ? commanded(device, card) : [link(null, missing, text('choose_action'))]];
    },
    validateData: (step) => (deviceOf(step) ? [] : [text('select_device')]),
  };
};

function commanded({ events, info }: DeviceElement, card: MBaseTaskItemView<CommandStep>): Child[] {
  const { action } = card.entry;
  const { value } = action;
  const offer = events.find(({ ref }) => String(ref.value) === String(value));
  const ext = offer && Array.isArray(action.ext) ? withNames(commandParts(offer), action.ext) : action.ext;
  const change = async (): Promise<void> => {
    const picked = await askCommand({ value, ext }, { offers: events, info, texts: MSensorTexts });
    const { name } = events.find(({ ref }) => ref.value === picked?.value) ?? {};
    if (picked) card.change({ action: { ...action, ext: undefined, ...withoutNames(picked), name } });
  };
  const shown = offer ? MSensorTexts.action(offer, ext, info) : text('unknown_action');
  return [link(shown, change), isColour(value) && colourSample(ext)];
}

/** Only shown: the app has no editor for groups of the older generation. */
const groupCard: CardKind<GroupStep> = {
  matches: ({ classid }) => classid === 'sgroup',
  icon: 'device',
  title: 'group',
  renderBody({ action: { device, value, ext } }) {
    const [group] = SystemData.getSGroups(({ index }) => isSameIndex(index, device.index));
    return [[group?.name ?? text('unknown_device')], [`${MUI.text(value)} ${ext ?? ''}`]];
  },
};

// Pauses

const NEW_PAUSE = 5_000;
/** Minutes. */
const LONGEST_PAUSE = 5;

const MWaitSceneItemView: CardKind<WaitStep> = {
  matches: ({ classid }) => classid === 'sleep',
  icon: 'break',
  title: 'task_break',
  renderBody: ({ time }, card) => [
    [
      text('task_break'),
      link(pauseText(time), async () => card.change({ time: (await askPause(time, LONGEST_PAUSE)) ?? time })),
    ],
  ],
};

// For the container

export const MSceneEditElementFactory = (devices: readonly DeviceElement[]): CardKind[] =>
  [MDeviceActionSceneItemView(devices), MWaitSceneItemView, groupCard] as CardKind[];

export const stepElements = (): ElementKind[] => [
  {
    value: 'command',
    icon: 'scenes/device.png',
    text: text('action_devices'),
    create: () => ({ classid: 'command', index: 1, action: { type: 'command', device: {} } }),
  },
  {
    value: 'sleep',
    icon: 'scenes/break.png',
    text: text('task_break'),
    create: (): WaitStep => ({ classid: 'sleep', time: NEW_PAUSE }),
  },
];
