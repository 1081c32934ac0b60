/**
 * What a device reports and can do, as the editors of tasks, rules and the alarm offer it. It comes from the families'
 * tables of kinds, and for devices of outside clouds from their records. All descriptors are new each time.
 */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { CommandStatusMap, Descriptor } from '../../../modules/gateway/kit/kinds';
import { isCounted } from '../../../modules/systemdata/identity';
import type { GatewaySystem } from '../../core/gateway';
import { own } from '../../core/own';
import { type DeviceInfo, type DeviceRecord, type GatewayRecord, isBehindCloud } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { type Editor, filterEvents, isNeverOffered, isOfferedByCloud } from './exclusions';
import { MINUTES } from './units';
import { untoldValues } from './untold';
import { optionsOf, rangeOf } from './values';

export type Use = 'trigger' | 'condition' | 'action';

export interface Offer extends Descriptor {
  /** A state or command of an outside cloud; `sys` names its module. */
  cloud?: boolean;
  sys?: string;
  /** Begins in the exact middle of its range, or white. */
  isExact?: boolean;
  /** On a Kx gateway: stored by name and value, not as the radio's own code. */
  proEvent?: boolean;
  ipDevEvent?: boolean;
  ref: Descriptor['ref'] & { orig?: unknown; triggerCode?: string };
}
interface Home {
  /** Which editor asks. */
  for: Editor;
  /** The gateway that will run it. */
  gateway: GatewayRecord;
}

const valueRanges: Record<string, string> = {
  frequency: '0-100',
  meterFrequency: '0-100',
  voltage: '0-1000',
  meterVoltage: '0-1000',
  current: '0-200000',
  meterCurrent: '0-200000',
  power: '0-10000',
  meterPower: '0-10000',
  energy_counter: '0-10000',
  meterEnergyCounter: '0-10000',
  onFor: '0-600',
};
/** Counters of a household run for years, and count on. */
const RANGES_OF_UNITS: Record<string, string> = {
  W: '0-10000',
  Wh: '0-100000000',
  kWh: '0-100000',
  'm³': '0-100000',
};
const USUAL_RANGE = '0-100';

/** Ranges of a whole number's size, and what can be chosen of them. */
const K2_PLUS_RANGES: Record<string, string> = { '-3276.8-3276.7': '-60-60', '20-1000000': '1000-6000' };

export const systemOf = (info: DeviceInfo, gateway?: GatewayRecord): GatewaySystem | undefined =>
  devicemanager.getSystem(info, gateway);

/** New descriptors, which an editor may change. */
export const abilitiesOf = (info: DeviceInfo, gateway?: GatewayRecord): CommandStatusMap =>
  structuredClone(systemOf(info, gateway)?.DM.getCommandStatusMap(info, gateway?.info) ?? {});

// Which form a gateway stores

/** On a Kx gateway, devices whose triggers test a state and whose commands are stored by name. */
export function isProDeviceOnKx({ info }: DeviceRecord, gateway: GatewayRecord): boolean {
  if (info._ver === 'k2+') return true;
  return !MGateway.isK2Brix(gateway) && !!devicemanager.speechOf(info).testsStates;
}
/** A vendor's device on the LAN. */
export const isIpDevice = ({ info }: DeviceRecord): boolean => info.sys === 'uxa' && !!info.mod;

/** Whether a command or trigger of a task is stored by its name: else as the code that the radio system speaks. */
export const isStoredByName = (device: DeviceRecord, gateway: GatewayRecord): boolean =>
  isBehindCloud(device.info) || !MGateway.isKx(gateway) || isProDeviceOnKx(device, gateway) || isIpDevice(device);

// Devices of outside clouds

interface CloudState {
  type?: string;
  unit?: string;
  min?: number;
  max?: number;
  values?: unknown[];
  event?: boolean;
}
interface CloudCommand {
  value?: { type?: string; min?: number; max?: number; step?: number };
  values?: unknown[];
}

/** They tell about the connection, or when something was, and not what is. */
const NO_EVENTS = ['measured', 'rf_status', 'wifi_status', 'temperature_unit', 'last_door_bell', 'last_motion'];
const CLOUD_RANGES: Record<string, string> = {
  rain: '0-200',
  rain_last_day: '0-200',
  rain_last_hour: '0-200',
  gust_speed: '0-200',
  wind_speed: '0-200',
  temperature: '-40-65',
};

const entriesOf = <T>(record: unknown): [string, T][] => Object.entries(Object(record) as Record<string, T>);

/** The states of a cloud device that a trigger can wait for. */
const getCloudDeviceStates = (info: DeviceInfo): Offer[] =>
  entriesOf<CloudState | null>(info.states).flatMap(([name, state]) => {
    if (NO_EVENTS.includes(name) || state?.event === false) return [];
    const { type = '', unit = '', min = 0, max = 100, values } = state ?? {};
    // Words that nobody has told can't be chosen, and colours have no order.
    if (['STRING', 'RGB'].includes(type) && !values) return [];
    const options = values ?? (type === 'BOOL' ? [true, false] : undefined);
    const extMeta = own(CLOUD_RANGES, name) ?? `${min}-${max}`;
    return {
      type,
      name,
      cloud: true,
      sys: info.module,
      // They are compared in whole numbers.
      ref: { value: name, extMeta, scale: 1, unit, ...(options && { options }) } as Offer['ref'],
    };
  });

const cloudCommands = (info: DeviceInfo): Offer[] =>
  entriesOf<CloudCommand | null>(info.commands).map(([name, command]) => {
    const { value: { type = '', min, max, step } = {}, values } = command ?? {};
    const range = min !== undefined && max !== undefined && { extMeta: `${min}-${max}` };
    const { unit } = Object(Object(info.states)[name]) as CloudState;
    const offer: Offer = {
      type,
      name,
      cloud: true,
      sys: info.module,
      ref: {
        value: name,
        unit: '',
        ...(!range && !values && untoldValues(info, name)),
        ...range,
        ...(unit && { unit }),
        ...(step && { step, scale: step }),
        ...(values && { options: values }),
      } as Offer['ref'],
    };
    return isWatering(info, name) ? inMinutes(offer) : offer;
  });

/** Watering times are seconds in the cloud and minutes for people. */
const WATERING = ['run', 'pause'];
export const isWatering = (info: Partial<DeviceInfo>, command: string): boolean =>
  info.module === 'gardena' && WATERING.includes(command);

function inMinutes(offer: Offer): Offer {
  const range = rangeOf(offer.ref.extMeta);
  if (!range) return offer;
  const [min, max] = [range.min, range.max].map((seconds) => Math.round(Number(MINUTES.toShown(seconds))));
  const extMeta = `${Math.max(1, min!)}-${max}`;
  return { ...offer, ref: { ...offer.ref, step: 1, scale: 1, extMeta } };
}

// Lists

const LISTS = { trigger: 'event', condition: 'status', action: 'command' } as const;

/** All that the device offers to this editor for this use. */
export function offersOf(device: DeviceRecord, use: Use, { for: editor, gateway }: Home): Offer[] {
  const { info } = device;
  if (isBehindCloud(info)) return cloudOffers(info, use, editor);
  const map = abilitiesOf(info, gateway);
  return editor === 'task' ? taskOffers(device, map, use, gateway) : ruleOffers(info, map, use, editor, gateway);
}

function cloudOffers(info: DeviceInfo, use: Use, editor: Editor): Offer[] {
  if (use === 'condition') return [];
  if (use === 'trigger') return getCloudDeviceStates(info);
  const commands = filterCloudCommands(info, editor);
  // Tasks and app scenes begin as with other devices, and people water for whole minutes.
  return commands.map((offer) => ({ ...offer, isExact: editor !== 'task' && !isWatering(info, offer.name) }));
}

const filterCloudCommands = (info: DeviceInfo, editor: Editor): Offer[] =>
  cloudCommands(info).filter(
    (offer) => isOfferedByCloud(info, offer, editor) && (editor === 'task' || !isNeverOffered(offer)),
  );

/** Nobody can wait for a state of which the app doesn't know what it may say. */
const hasStates = (offer: Offer): boolean => !!(optionsOf(offer) ?? rangeOf(offer.ref.extMeta));

function withRange<D extends Descriptor>(offer: D): D {
  const { type, ref } = offer;
  const isOpen = type !== 'enum' && !ref.options && !ref.extMeta;
  if (!isOpen) return offer;
  const extMeta = own(RANGES_OF_UNITS, ref.unit ?? '') ?? own(valueRanges, ref.value) ?? USUAL_RANGE;
  return { ...offer, ref: { ...ref, extMeta } };
}

function taskOffers(device: DeviceRecord, map: CommandStatusMap, use: Use, gateway: GatewayRecord): Offer[] {
  const { info } = device;
  const isKx = MGateway.isKx(gateway);
  // The K2+ tests states also of devices for whose telegrams other gateways listen.
  const all = use === 'trigger' && !isKx ? (map.ipevt ?? map.status) : map[LISTS[use]];
  const offers = filterEvents('task', map, all)
    .filter(({ type, name, ref }) => !/raw$/i.test(ref.value) && !(type === 'multi' && name === 'alarm'))
    .map((offer) => withRange(forThisDevice(offer, info, isKx)));
  const isWaitedFor = (offer: Offer): boolean => use === 'action' || hasStates(offer);
  if (!isKx) return offers.filter(isWaitedFor);
  const isPro = isProDeviceOnKx(device, gateway);
  const isLan = isIpDevice(device);
  const folded = use === 'trigger' && !isPro && !isLan ? convertKxTriggers(offers) : offers;
  return folded
    .filter(isWaitedFor)
    .map((offer) => ({ ...offer, ...(isPro && { proEvent: true }), ...(isLan && { ipDevEvent: true }) }));
}

function forThisDevice(offer: Offer, info: DeviceInfo, isKx: boolean): Offer {
  const ofProduct = devicemanager.speechOf(info).rangeOf?.(offer.ref.value, info);
  const extMeta = ofProduct || (!isKx && own(K2_PLUS_RANGES, offer.ref.extMeta));
  return extMeta ? { ...offer, ref: { ...offer.ref, extMeta } } : offer;
}

/** Telegrams of a device as the values of one event. */
export function convertKxTriggers(events: readonly Offer[]): Offer[] {
  const options = [...new Set(events.map(({ ref }) => ref.value))];
  return options.length ? [{ type: 'enum', name: 'state', ref: { value: 'state', options, orig: {} } }] : [];
}

/** The telegram of a device whose address each gateway counts for itself would be that of several devices. */
const isTestedInRules = (info: DeviceInfo): boolean =>
  isCounted(info) || !!devicemanager.speechOf(info).testsStatesInRules;

/** What the gateways of a home listen for when a rule waits for this value; nothing where a state is tested. */
export function triggerCode(info: DeviceInfo, ref: { value: unknown }, gateway?: GatewayRecord): string | undefined {
  const code = isTestedInRules(info) ? undefined : systemOf(info, gateway)?.generateTriggerCode?.(ref, info);
  return code ? String(code) : undefined;
}

function ruleOffers(
  info: DeviceInfo,
  map: CommandStatusMap,
  use: Use,
  editor: Editor,
  gateway: GatewayRecord,
): Offer[] {
  const isTold = use === 'trigger' && isTestedInRules(info);
  const listed = isTold ? map.status : map[LISTS[use]];
  // The keys of a remote control can be waited for as well as sent.
  const all = listed?.length || info.type !== 'CODE' ? listed : map.command;
  const offers: Offer[] = filterEvents(editor, map, all).map(withRange);
  if (use === 'action' || info.type === 'CODE') return offers;
  return offers.flatMap((offer) => {
    const code = triggerCode(info, offer.ref, gateway);
    if (code) return { ...offer, ref: { ...offer.ref, triggerCode: code } };
    return hasStates(offer) ? offer : [];
  });
}

/** The command with this name. A siren's may end with its values. */
export function getActionFromValue(
  device: DeviceRecord,
  gateway: GatewayRecord,
  name: string | null | undefined,
): Offer | null {
  const commands = isBehindCloud(device.info) ? cloudCommands(device.info) : abilitiesOf(device.info, gateway).command;
  const wanted = name?.includes('triggerAlarm') ? 'triggerAlarm' : name;
  const found = commands?.find(({ ref }) => ref.value === String(wanted));
  return found ? withRange(found) : null;
}
