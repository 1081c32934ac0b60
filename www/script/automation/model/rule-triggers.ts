/** What the triggers and conditions of rules wait for: the device, its event, and the value that it must report. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import { senderIn } from '../../../modules/gateway/kit/radio';
import { codesOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import { devicesMeant, isCounted, isSameIndex } from '../../../modules/systemdata/identity';
import { isRecord } from '../../core/readers';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import type { GatewayIds } from '../../services/gateway-ids';
import { convertKxTriggers, type Offer, offersOf, systemOf, triggerCode } from './offers';
import { type DeviceReference, deviceOf, isDisconnected, isMeant, kindOf, referenceTo } from './references';
import {
  type CloudState,
  type DeviceState,
  MRulesSkeletons,
  type RadioEvent,
  type RuleEntry,
  type StateTest,
} from './rules';
import { type Conversion, conversionOf, inShownUnit, KILOWATT_HOURS, shownValue, storedValue } from './units';
import { getCommandExt, optionsOf } from './values';

/** What a trigger or condition waits for, as pickers edit it. */
export interface Watch {
  /** The name of the event or state. */
  event: string;
  operator: '=' | '>=' | '<=' | (string & {});
  /** Nothing for an event that has no value, such as the key of a remote control. */
  value?: unknown;
  /** How far the value must go back before the trigger can fire again. */
  hyst?: number;
}
type Use = 'trigger' | 'condition';

export const isCloudState = (state: RuleEntry['state']): state is CloudState =>
  isRecord(state?.data) && !Array.isArray(state.data);
const deviceState = ({ state }: RuleEntry): DeviceState | undefined =>
  state && !isCloudState(state) ? (state as DeviceState) : undefined;

// Codes

const codeOf = (info: DeviceInfo, value: unknown): string | undefined => {
  const code = triggerCode(info, { value });
  return code && (devicemanager.speechOf(info).telegramsInRules?.stored(code) ?? code);
};

/** The value that a code tells of its device. */
function valueOfCode(info: DeviceInfo, code: string, offers: readonly Offer[]): unknown {
  const known = offers.flatMap(({ ref }) => ref.options ?? []).find((value) => codeOf(info, value) === code);
  if (known !== undefined) return known;
  const parsed = systemOf(info)?.parseTriggerCode?.(code, info);
  return parsed?.value ?? parsed;
}

const stateIn = (info: DeviceInfo, code: string): [name?: string, value?: unknown] =>
  Object.entries(systemOf(info)?._handleUdpState?.(info, { data: code }) ?? {})[0] ?? [];

// What can be waited for

/** Telegrams of one device are the values of one event. */
export function watchable(device: DeviceRecord, use: Use, gateway: GatewayRecord): Offer[] {
  const offers = offersOf(device, use, { for: 'rule', gateway }).map((offer) =>
    inShownUnit(offer, conversionFor(device, offer.ref.value, use)),
  );
  return offers[0]?.ref.triggerCode ? convertKxTriggers(offers) : offers;
}

const PREFERRED = 'state';
/** The event with which a new trigger or condition begins. */
export function startWatch(offer: Offer): Watch {
  const value = getCommandExt(offer);
  const operator = optionsOf(offer) || value === undefined || offer.type === 'BOOL' ? '=' : '>=';
  return { event: offer.ref.value, operator, ...(value !== undefined && { value }) };
}

// Nothing for a device that reports nothing, or that the primary doesn't reach.

export function getDefaultTriggerData(device: DeviceRecord, ids: GatewayIds): RuleEntry | null {
  const offers = watchable(device, 'trigger', ids.primary);
  const offer = offers.findLast(({ ref }) => ref.value === PREFERRED) ?? offers[0];
  return offer ? writeWatch(device, startWatch(offer), ids) : null;
}
export function getDefaultConditionData(device: DeviceRecord, ids: GatewayIds): RuleEntry | null {
  const [offer] = watchable(device, 'condition', ids.primary);
  return offer ? writeWatch(device, startWatch(offer), ids, null, 'condition') : null;
}

// Coding

/** Only a meter's triggers are in another unit than it tells. */
function conversionFor({ info }: DeviceRecord, event: string, use: Use): Conversion | null {
  const conversion = conversionOf(info, event);
  return use === 'trigger' && conversion === KILOWATT_HOURS ? conversion : null;
}

/**
 * The entry to store. Of the entry before, what this app doesn't know stays, and so does a value that was not touched.
 */
export function writeWatch(
  device: DeviceRecord,
  watch: Watch,
  ids: GatewayIds,
  before?: RuleEntry | null,
  use: Use = 'trigger',
): RuleEntry | null {
  const { info } = device;
  const kind = kindOf(info);
  if (kind === 'cloud') return cloudEntry(device, watch, before);
  const code = kind === 'code' ? codesOf(info).find(({ key }) => key === watch.event)?.code : codeOf(info, watch.value);
  if (code) {
    const type = kind === 'code' ? 'IR' : (info.type ?? null);
    return { ...before, event: { sys: 'vantrel', data: { type, data: code } } };
  }
  const reference = referenceOf(device, ids, before);
  const { devices: _devices, data = [], ...others } = (before && deviceState(before)) || { devices: [] };
  const [known, ...further] = data as StateTest[];
  return (
    reference && {
      ...before,
      // Older rules have listened for its telegram.
      ...(before?.event && { event: undefined }),
      state: { ...others, devices: [reference], data: [writeTest(device, watch, known, use), ...further] },
    }
  );
}

function cloudEntry(device: DeviceRecord, { event, operator, value }: Watch, before?: RuleEntry | null): RuleEntry {
  const { state } = MRulesSkeletons.trigger.cloud({ state: event, value }, device).data as { state: CloudState };
  const known = isCloudState(before?.state) ? before.state : undefined;
  return {
    ...before,
    state: { ...known, ...state, data: { ...known?.data, ...state.data }, comp: { ...known?.comp, value, operator } },
  };
}

/** A reference that already means the device keeps its form. */
function referenceOf(device: DeviceRecord, ids: GatewayIds, before?: RuleEntry | null): DeviceReference | null {
  const known = before && deviceState(before)?.devices?.[0];
  return known && isMeant(known, device, ids) ? known : referenceTo(device, ids);
}

function writeTest(
  device: DeviceRecord,
  { event, operator, value, hyst }: Watch,
  known: StateTest | undefined,
  use: Use,
): StateTest {
  const { value: before, states: _states, comp, ...others } = known ?? { value: '' };
  if (operator === '=') return { ...others, value: event, states: value === undefined ? [] : [value] };
  const conversion = conversionFor(device, event, use);
  const loaded = before === event ? comp : undefined;
  const { hyst: _hyst, ...compared } = comp ?? {};
  return {
    ...others,
    value: event,
    comp: {
      ...compared,
      operator,
      value: storedValue(conversion, value, loaded?.value),
      ...(hyst !== undefined && use === 'trigger' && { hyst: Number(storedValue(conversion, hyst, loaded?.hyst)) }),
    },
  };
}

/** The exact inverse; nothing for an entry that waits for no device. */
export function readWatch(entry: RuleEntry, device: DeviceRecord, ids: GatewayIds, use: Use = 'trigger'): Watch | null {
  const { info } = device;
  const { state, event } = entry;
  if (isCloudState(state)) {
    const { operator = '=', value } = state.comp ?? {};
    return { event: String(state.data.state), operator, value };
  }
  if (event) {
    const code = String(event.data.data);
    if (info.type === 'CODE') {
      const key = codesOf(info).find((known) => known.code === code)?.key;
      return key === undefined ? null : { event: key, operator: '=' };
    }
    const offers = watchable(device, use, ids.primary);
    // Older rules listen for devices whose states are tested now.
    const [name, told] = stateIn(info, code);
    const isTested = offers.some(({ ref }) => ref.value === name && !ref.orig);
    return isTested
      ? { event: name!, operator: '=', value: told }
      : { event: PREFERRED, operator: '=', value: valueOfCode(info, code, offers) };
  }
  const found = deviceState(entry)?.data?.[0];
  if (!found) return null;
  if (!found.comp) return { event: found.value, operator: '=', value: found.states?.[0] };
  const { operator, value, hyst } = found.comp;
  const conversion = conversionFor(device, found.value, use);
  return {
    event: found.value,
    operator,
    value: shownValue(conversion, value),
    ...(hyst !== undefined && { hyst: Number(shownValue(conversion, hyst)) }),
  };
}

const waitedFor =
  (use: Use) =>
  (entry: RuleEntry, device: DeviceRecord, ids: GatewayIds): Offer | undefined => {
    const event = readWatch(entry, device, ids, use)?.event;
    return watchable(device, use, ids.primary).find(({ ref }) => ref.value === event);
  };
/** What a trigger waits for, for its texts; nothing when the device doesn't report that any more. */
export const getEventFromTrigger = waitedFor('trigger');
/** The same for what a condition tests. */
export const getStatusFromTrigger = waitedFor('condition');

// Which device is meant

/** The device of a trigger or condition of a rule; nothing when this app doesn't have it. */
export function getDeviceFromTrigger(entry: RuleEntry, ids: GatewayIds): DeviceRecord | undefined {
  const { state, event } = entry;
  if (isCloudState(state)) {
    return deviceOf({ device: { mod: 'cloud', sys: state.sys, data: { device: state.data.id } } }, ids);
  }
  if (state) return state.devices?.length === 1 ? deviceOf(state.devices[0] as DeviceReference, ids) : undefined;
  return event?.sys === 'vantrel' && event.data.data ? heardBy(event.data) : undefined;
}
/** Whether the entry's device lies on a gateway that is no longer connected to the primary. */
export function hasLostGateway(entry: RuleEntry, ids: GatewayIds): boolean {
  const [reference] = deviceState(entry)?.devices ?? [];
  return !!reference && isDisconnected(reference, ids);
}

function heardBy({ type, data }: RadioEvent['data']): DeviceRecord | undefined {
  const code = String(data);
  if (type === 'IR') {
    return SystemData.getDevices(
      ({ info }) => info.type === 'CODE' && codesOf(info).some((known) => known.code === code),
    )[0];
  }
  const devices = SystemData.getDevices(({ info }) => info.type === type);
  const { telegramsInRules } = devicemanager.speechOf(String(type));
  if (telegramsInRules) return devices.find(({ info }) => telegramsInRules.isFrom(info, code));
  const [first] = devices;
  const found = first ? devicesMeant({ type: first.info.type, adr: senderIn(code, systemOf(first.info)) }) : [];
  const isElsewhere = ({ info }: DeviceRecord): boolean => !isSameIndex(info.gateway, found[0]!.info.gateway);
  // What several gateways count for themselves names no single device.
  if (found.some((device) => isCounted(device.info) && isElsewhere(device))) return undefined;
  return found[0];
}
