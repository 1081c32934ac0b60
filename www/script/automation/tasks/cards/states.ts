/** Cards for what devices report: triggers and conditions. */
import { sameContent } from '../../../core/format';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { type Card, type CardKind, link } from '../../editor/card';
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

type Use = 'trigger' | 'condition';

const TEXTS = {
  trigger: {
    title: 'device_trigger',
    device: 'rules_select_triggerdevicedevice',
    event: 'rules_select_triggerdevicedevice',
    empty: 'choose_trigger',
  },
  condition: {
    title: 'device_state',
    device: 'rules_select_conditiondevice',
    event: 'rules_select_conditiondevicevalue2',
    empty: 'choose_condition',
  },
} satisfies Record<Use, Record<string, TextKey>>;

/** In the units that people read. */
const shownItem = (entry: StateItem, device: DeviceElement, { gateway }: TaskHome): StateItem =>
  toShown(readState(entry, device, gateway)) as StateItem;
/** The gateway's form; values that were not touched stay what they were. */
const storedItem = (item: StateItem, device: DeviceElement, { gateway }: TaskHome, before?: StateItem): StateItem =>
  writeState(toStored(item, before && readState(before, device, gateway)) as StateItem, device, gateway);

// Tasks keep the point at which a trigger is armed again, pickers its distance from the threshold.

export function watchOf({ status, op, value, hysteresis }: StateItem): Watch {
  const distance = hysteresis ? Math.abs(Number(value) - Number(hysteresis.value)) : 0;
  return { event: status, operator: op, value, ...(distance && { hyst: Number(distance.toFixed(2)) }) };
}
export function itemOf({
  event: status,
  operator: op,
  value,
  hyst,
}: Watch): Pick<StateItem, 'status' | 'op' | 'value'> {
  const hasPoint = hyst !== undefined && hasHysteresis(status, op);
  const point = Number((Number(value) + (op === '>=' ? -1 : 1) * (hyst ?? 0)).toFixed(2));
  const hysteresis = hasPoint ? { ...hysteresisOf({ op, status, value }), value: point } : 0;
  return { status, op, value, hysteresis } as StateItem;
}

function newState(device: DeviceElement, use: Use, home: TaskHome): StateItem {
  const offer = offerOf(device, 'state') ?? device.events[0]!;
  const skeleton = MTaskSkeletons.trigger(gatewayInfo(home.gateway));
  const item = { ...skeleton, device: deviceInfo(device), ...startState(offer, use === 'trigger') } as StateItem;
  warnOfCloud(device, home);
  return storedItem(item, device, home);
}
export const newStates = async (home: TaskHome, use: Use): Promise<StateItem[]> =>
  (await chooseDevices(home.devices(use))).map((device) => newState(device, use, home));

export const stateCard = (home: TaskHome, use: Use): CardKind<StateItem> => ({
  matches: ({ type }) => type === 'device.status',
  icon: 'sensor',
  title: TEXTS[use].title,
  problems(entry) {
    const device = elementOf(entry, home.devices(use));
    if (!device) return [text('select_device')];
    if (!isReached(device, home)) return [text('cloud_access_missing')];
    return entry.status && isSet(readState(entry, device, home.gateway).value) ? [] : [text('add_trigger')];
  },
  lines(entry, card) {
    const devices = home.devices(use);
    const device = elementOf(entry, devices);
    const change = async (): Promise<void> => {
      const texts = { title: TEXTS[use].device, missing: 't_error_no_trigger_device' } as const;
      const chosen = await changeDevice(devices, device, texts);
      if (chosen) card.replace(newState(chosen, use, home));
    };
    if (!device) return [[link(null, change, text('unknown_device'))]];
    return [[link(deviceText(device), change)], watched(home, use, device, card)];
  },
});

/** "Temperature less than/equals 21 °C". */
function watched(home: TaskHome, use: Use, device: DeviceElement, card: Card<StateItem>): Child[] {
  const { entry } = card;
  const { info, events: offers } = device;
  const item = shownItem(entry, device, home);
  const offer = offerOf(device, item.status);
  const change = async (): Promise<void> => {
    const watch = watchOf(item);
    const hysteresis = use === 'trigger' ? { hysteresis: 0 } : {};
    const choosing = { offers, info, texts: MSensorTexts, operator: '<=', ...hysteresis } as const;
    const picked = await askWatch(watch, use, { ...choosing, title: text(TEXTS[use].event) });
    if (!picked || sameContent(picked, watch)) return;
    const cloud = !!offerOf(device, picked.event)?.cloud;
    card.change(storedItem({ ...item, ...itemOf(picked), cloud }, device, home, entry));
  };
  if (!offer) return [link(item.status && join(text('event_not_found'), item.status), change, text(TEXTS[use].empty))];
  const { value, op } = item;
  return [
    link(MSensorTexts.channel(offer, true, info), change),
    MSensorTexts.connector(value, op === '=' ? null : op, use === 'trigger'),
    link(isSet(value) && MSensorTexts.event(offer, value, info), change),
  ];
}
