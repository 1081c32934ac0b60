/** The cards of an app scene's steps. */
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { type CardKind, colourSample, link, type MBaseTaskItemView } from '../editor/card';
import type { ElementKind } from '../editor/container';
import { askDevice, askDevices, deviceText } from '../editor/devices';
import { askCommand } from '../editor/events';
import { askPause, pauseText } from '../editor/pauses';
import type { DeviceElement } from '../model/elements';
import type { Offer } from '../model/offers';
import { startOf } from '../model/rule-commands';
import { MSensorTexts } from '../model/texts';
import { isColour } from '../model/values';
import type { CommandStep, GroupStep, WaitStep } from './records';

// Commands

/** A device begins with the first thing that it can do. */
function stepOf({ index, name, room, events }: DeviceElement): CommandStep {
  const [first] = events as [Offer, ...Offer[]];
  return {
    classid: 'command',
    index: 1,
    action: { type: 'command', device: { index, name, ...(room !== undefined && { room }) }, ...commandOf(first) },
  };
}
const commandOf = (offer: Offer) => ({ ...startOf(offer), name: offer.name });

/** A stored command that the device no longer offers stays, until another one is chosen. */
const MDeviceActionSceneItemView = (devices: readonly DeviceElement[]): CardKind<CommandStep> => {
  const deviceOf = ({ action }: CommandStep): DeviceElement | undefined =>
    devices.find(({ index }) => index === action?.device?.index);
  const changeDevice = async (card: MBaseTaskItemView<CommandStep>): Promise<void> => {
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
      const shown = device && deviceText(device);
      const chosen = link(shown, () => changeDevice(card), text('choose_device'));
      return device ? [[chosen], commanded(device, card)] : [[chosen]];
    },
    validateData: (step) => (deviceOf(step) ? [] : [text('select_device')]),
  };
};

function commanded({ events, info }: DeviceElement, card: MBaseTaskItemView<CommandStep>): Child[] {
  const { action } = card.entry;
  const { value, ext } = action;
  const offer = events.find(({ ref }) => String(ref.value) === String(value));
  const change = async (): Promise<void> => {
    const picked = await askCommand({ value, ext }, { offers: events, info, texts: MSensorTexts });
    const { name } = events.find(({ ref }) => ref.value === picked?.value) ?? {};
    if (picked) card.change({ action: { ...action, ext: undefined, ...picked, name } });
  };
  const shown = offer ? MSensorTexts.action(offer, ext, info) : text('unknown_action');
  return [link(shown, change, text('choose_action')), isColour(value) && colourSample(ext)];
}

async function newCommands(devices: readonly DeviceElement[]): Promise<CommandStep[] | undefined> {
  if (devices.length) return (await askDevices(devices))?.map(stepOf);
  MNoty.warning(text('no_devices'));
  return undefined;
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

export const stepElements = (devices: readonly DeviceElement[]): ElementKind[] => [
  {
    value: 'command',
    icon: 'scenes/device.png',
    text: text('action_devices'),
    create: () => newCommands(devices),
  },
  {
    value: 'sleep',
    icon: 'scenes/break.png',
    text: text('task_break'),
    create: (): WaitStep => ({ classid: 'sleep', time: NEW_PAUSE }),
  },
];
