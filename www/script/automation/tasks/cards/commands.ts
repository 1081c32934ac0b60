/** The card for what a device is to do. */
import { SystemData } from '../../../../modules/systemdata';
import type { TaskElement } from '../../../../modules/taskmanager';
import type { Child } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { type CardKind, colourSample, link, type MBaseTaskItemView } from '../../editor/card';
import { deviceText, MScenePickerView } from '../../editor/devices';
import { askCommand } from '../../editor/events';
import { type ActionItem, elementOf, MDeviceCommandHelper } from '../../model/device-commands';
import type { DeviceElement } from '../../model/elements';
import { MSensorTexts } from '../../model/texts';
import { getCommandExt, isColour } from '../../model/values';
import { offerOf, type TaskHome } from '../home';
import { changeDevice, chooseDevices, warnOfCloud } from './choice';

/**
 * Without an action the device's first offer is taken, with the value that `getCommandExt` gives
 * for it; with one, the offer that matches it, with the value handed in. Gives null when the
 * device has no such offer, or when a new command would need cloud access that the gateway lacks.
 */
function newCommand(device: DeviceElement, home: TaskHome, { action, value }: ActionItem = {}): ActionItem | null {
  const isNew = action === undefined;
  const offer = isNew ? device.events[0] : offerOf(device, action);
  // The steps of a scene are taken all the same: the access can be switched on later.
  if (!offer || (warnOfCloud(device, home) && isNew)) return null;
  const item = { value: isNew ? getCommandExt(offer) : value };
  return MDeviceCommandHelper.createCommand(home.gateway, device, offer, item);
}
/**
 * A device or step that gives no command drops out, and the others keep their order.
 */
const made = (commands: (ActionItem | null)[]): ActionItem[] => commands.filter((command) => command !== null);

/**
 * One command for each chosen device. Closing the choice gives an empty list.
 */
export const newCommands = async (home: TaskHome): Promise<ActionItem[]> =>
  made((await chooseDevices(home.devices('action'))).map((device) => newCommand(device, home)));

/**
 * All fields are optional because the steps of a scene are cast to this shape without a check.
 */
interface SceneStep {
  action?: { type?: string; device?: { index?: unknown }; value?: string; ext?: unknown };
}

/** The steps of an app scene that this gateway can do as well. */
export async function commandsOfScene(home: TaskHome): Promise<ActionItem[]> {
  // Having no scenes brings a warning, while closing the picker without a choice quietly gives an
  // empty list.
  const scenes = SystemData.getScenes();
  if (!scenes.length) MNoty.warning(text('no_scenes'));
  const scene = scenes.length ? await MScenePickerView(scenes) : undefined;
  if (!scene) return [];
  const steps = (scene.commands ?? []) as SceneStep[];
  const commands = steps.map(({ action }) => {
    // `Number` lets an index stored as text match. A step without a device gives NaN, which equals
    // no index, so it is passed over.
    const device = home.devices('action').find(({ index }) => index === Number(action?.device?.index));
    return device && action?.type === 'command'
      ? newCommand(device, home, { action: action.value, value: action.ext })
      : null;
  });
  // Warns only when no step is left. A scene of which some steps fit is taken over in part,
  // without this message.
  if (!made(commands).length) MNoty.warning(text('t_info_no_scene_no_devices'));
  return made(commands);
}

export const MDeviceActionTaskItemView = (home: TaskHome): CardKind<ActionItem & TaskElement> => ({
  // The device tells this card from the one for the gateway's light, which takes commands without
  // a device.
  matches: ({ subtype, device }) => subtype === 'command' && !!device,
  icon: 'device',
  title: 'action_devices',
  validateData(entry) {
    // The device is checked first, since a command means nothing without one; so only one of the
    // two messages appears at a time.
    const device = elementOf(entry, home.devices('action'));
    if (!device) return [text('select_device')];
    return entry.command ? [] : [text('select_actiontype')];
  },
  renderBody(entry, card) {
    const devices = home.devices('action');
    const device = elementOf(entry, devices);
    const change = async (): Promise<void> => {
      const texts = { title: 'rules_select_actiondevice', missing: 't_error_no_action_device' } as const;
      const chosen = await changeDevice(devices, device, texts);
      // The other device may not offer the old command, so the element is built anew from the
      // first offer of the chosen one.
      if (chosen) card.replace(newCommand(chosen, home) ?? undefined);
    };
    // The link stays even if the device is no longer found, so that another can be put in its
    // place.
    if (!device) return [[link(null, change, text('unknown_device'))]];
    return [[link(deviceText(device), change)], commanded(home, device, card)];
  },
});

function commanded(
  { gateway }: TaskHome,
  device: DeviceElement,
  card: MBaseTaskItemView<ActionItem & TaskElement>,
): Child[] {
  // `action` and `value` are read from this copy after `parseCommand` has run on it, so fields it
  // sets there don't end up in the card's entry.
  const item: ActionItem = { ...card.entry };
  MDeviceCommandHelper.parseCommand(gateway, item, device);
  const { action = '', value } = item;
  // Undefined when the device doesn't offer the action. The card then names the action as not
  // found, or asks to choose one if there is none.
  const offer = offerOf(device, action);
  const change = async (): Promise<void> => {
    const choosing = { offers: device.events, info: device.info, texts: MSensorTexts };
    const picked = await askCommand({ value: action, ext: value }, choosing);
    // Nothing changes when the question is closed, or when the answer matches no offer of the
    // device.
    const chosen = picked && offerOf(device, picked.value);
    if (chosen)
      card.change(MDeviceCommandHelper.createCommand(gateway, device, chosen, { ...item, value: picked.ext }));
  };
  const missing = action && join(text('event_not_found'), action);
  return [
    link(offer ? MSensorTexts.action(offer, value, device.info) : missing, change, text('choose_action')),
    isColour(action) && colourSample(value),
  ];
}
