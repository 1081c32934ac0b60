/** Cards for what devices report: triggers and conditions. */
import { sameContent } from '../../../core/format';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { type CardKind, link, type MBaseTaskItemView } from '../../editor/card';
import { deviceText } from '../../editor/devices';
import { askWatch } from '../../editor/events';
import { elementOf, gatewayInfo } from '../../model/device-commands';
import type { DeviceElement } from '../../model/elements';
import type { Watch } from '../../model/rule-triggers';
import {
  hasHysteresis,
  hysteresisOf,
  readState,
  type StateItem,
  startState,
  writeState,
} from '../../model/task-triggers';
import { MTaskSkeletons, toShown, toStored } from '../../model/tasks';
import { MSensorTexts } from '../../model/texts';
import { isSet } from '../../model/values';
import { offerOf, type TaskHome } from '../home';
import { changeDevice, chooseDevices, deviceInfo, isReached, warnOfCloud } from './choice';

interface Config {
  pickerType: 'trigger' | 'condition';
  title: TextKey;
  devicePickerText: TextKey;
  eventPickerText: TextKey;
  /** Stands where nothing is chosen yet. */
  eventEmptyText: TextKey;
}

/** In the units that people read. */
const shownItem = (entry: StateItem, device: DeviceElement, { gateway }: TaskHome): StateItem =>
  toShown(readState(entry, device, gateway)) as StateItem;
/** The gateway's form; values that were not touched stay what they were. */
const storedItem = (item: StateItem, device: DeviceElement, { gateway }: TaskHome, before?: StateItem): StateItem =>
  writeState(toStored(item, before && readState(before, device, gateway)) as StateItem, device, gateway);

// Tasks keep the point at which a trigger is armed again, pickers its distance from the threshold.

export function watchOf({ status, op, value, hysteresis }: StateItem): Watch {
  // The distance has no sign, as the operator tells the side. A threshold of 21 with its point at
  // 20.5 gives `hyst` 0.5. Rounding to two places removes the remainders of floating-point
  // subtraction, and a distance of 0 leaves the key out.
  const distance = hysteresis ? Math.abs(Number(value) - Number(hysteresis.value)) : 0;
  return { event: status, operator: op, value, ...(distance && { hyst: Number(distance.toFixed(2)) }) };
}
/**
 * The way back from `watchOf`: turns the picker's distance into a point again. A pair of status
 * and operator that has no hysteresis gets 0, even if the picker returned a distance.
 */
export function stateItem({
  event: status,
  operator: op,
  value,
  hyst,
}: Watch): Pick<StateItem, 'status' | 'op' | 'value'> {
  const hasPoint = hyst !== undefined && hasHysteresis(status, op);
  // The point lies below the threshold for '>=' and above it for other operators: 21 with a
  // distance of 0.5 gives 20.5 or 21.5. For values that aren't numbers this is NaN, which is used
  // only if `hasPoint` holds.
  const point = Number((Number(value) + (op === '>=' ? -1 : 1) * (hyst ?? 0)).toFixed(2));
  // `hysteresisOf` supplies the other fields, and its value is replaced by the computed point. The
  // 0 for "none" is falsy, which `watchOf` relies on.
  const hysteresis = hasPoint ? { ...hysteresisOf({ op, status, value }), value: point } : 0;
  return { status, op, value, hysteresis } as StateItem;
}

type Use = Config['pickerType'];

/**
 * Starts with the device's 'state' event if it offers one, otherwise with its first event, so the
 * device must have at least one. The spread order matters: device and start values override the
 * skeleton. The user may also get a cloud warning here, once for each device added.
 */
function newState(device: DeviceElement, use: Use, home: TaskHome): StateItem {
  const offer = offerOf(device, 'state') ?? device.events[0]!;
  const skeleton = MTaskSkeletons.trigger(gatewayInfo(home.gateway));
  const item = { ...skeleton, device: deviceInfo(device), ...startState(offer, use === 'trigger') } as StateItem;
  warnOfCloud(device, home);
  // There is no earlier item to compare with, so `before` is left out.
  return storedItem(item, device, home);
}
export const newStates = async (home: TaskHome, use: Use): Promise<StateItem[]> =>
  (await chooseDevices(home.devices(use))).map((device) => newState(device, use, home));

const MSensorBaseTaskItemView = (config: Config, home: TaskHome): CardKind<StateItem> => ({
  matches: ({ type }) => type === 'device.status',
  icon: 'sensor',
  title: config.title,
  validateData(entry) {
    // The checks build on each other: without a device its access can't be tested, and the value
    // can only be read with the device at hand. Just the first problem is reported.
    const device = elementOf(entry, home.devices(config.pickerType));
    if (!device) return [text('select_device')];
    if (!isReached(device, home)) return [text('cloud_access_missing')];
    return entry.status && isSet(readState(entry, device, home.gateway).value) ? [] : [text('add_trigger')];
  },
  renderBody(entry, card) {
    const { pickerType, devicePickerText: title } = config;
    const devices = home.devices(pickerType);
    const device = elementOf(entry, devices);
    const change = async (): Promise<void> => {
      const texts = { title, missing: 't_error_no_trigger_device' } as const;
      const chosen = await changeDevice(devices, device, texts);
      // Status, operator and value belong to the old device's events, so another device gets a
      // fresh element and nothing is carried over.
      if (chosen) card.replace(newState(chosen, pickerType, home));
    };
    // A device that isn't among those offered has no events to show. The link remains, so that the
    // user can pick another one.
    if (!device) return [[link(null, change, text('unknown_device'))]];
    return [[link(deviceText(device), change)], watched(home, config, device, card)];
  },
});

export const MSensorTriggerTaskItemView = (home: TaskHome): CardKind<StateItem> =>
  MSensorBaseTaskItemView(
    {
      pickerType: 'trigger',
      title: 'device_trigger',
      devicePickerText: 'rules_select_triggerdevicedevice',
      eventPickerText: 'rules_select_triggerdevicedevice',
      eventEmptyText: 'choose_trigger',
    },
    home,
  );
export const MSensorCondTaskItemView = (home: TaskHome): CardKind<StateItem> =>
  MSensorBaseTaskItemView(
    {
      pickerType: 'condition',
      title: 'device_state',
      devicePickerText: 'rules_select_conditiondevice',
      eventPickerText: 'rules_select_conditiondevicevalue2',
      eventEmptyText: 'choose_condition',
    },
    home,
  );

/** "Temperature less than/equals 21 °C". */
function watched(home: TaskHome, config: Config, device: DeviceElement, card: MBaseTaskItemView<StateItem>): Child[] {
  const { pickerType, eventPickerText, eventEmptyText } = config;
  const { entry } = card;
  const { info, events: offers } = device;
  // Everything below works on this converted copy; `entry` keeps the gateway's form and is needed
  // again when storing.
  const item = shownItem(entry, device, home);
  const offer = offerOf(device, item.status);
  const change = async (): Promise<void> => {
    const watch = watchOf(item);
    // Conditions must not have the key at all, so it is spread in for triggers only.
    const hysteresis = pickerType === 'trigger' ? { hysteresis: 0 } : {};
    const choosing = { offers, info, texts: MSensorTexts, operator: '<=', ...hysteresis } as const;
    const picked = await askWatch(watch, pickerType, { ...choosing, title: text(eventPickerText) });
    // Without this exit, confirming an unchanged choice would write the entry again after a
    // conversion in both directions.
    if (!picked || sameContent(picked, watch)) return;
    const cloud = !!offerOf(device, picked.event)?.cloud;
    // The picked fields come after the old ones, so a hysteresis of 0 clears an earlier point.
    // `cloud` is worked out anew because the event may be another one. Passing `entry` lets
    // `toStored` compare with what was there before.
    card.change(storedItem({ ...item, ...stateItem(picked), cloud }, device, home, entry));
  };
  // Either nothing was chosen yet, which shows the empty text, or the stored event isn't offered
  // by this device, which names its status.
  if (!offer) return [link(item.status && join(text('event_not_found'), item.status), change, text(eventEmptyText))];
  const { value, op } = item;
  return [
    link(MSensorTexts.channel(offer, true, info), change),
    MSensorTexts.connector(value, op, pickerType === 'trigger'),
    link(isSet(value) && MSensorTexts.event(offer, value, info), change),
  ];
}
