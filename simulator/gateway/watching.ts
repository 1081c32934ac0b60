/** Whether what rules and tasks wait for has come true: a device's state, its telegram, or a time of day. */

import { MINUTE } from './clock';
import type { SimulatedDevice } from './device';
import { mapOfDevice } from './family';
import type { SimulatedGateway, Values } from './gateway';
import { type SunTimes, sunOver } from './sun';
import { telegramsOf } from './telegrams';

/** A device of some gateway has told its states. */
export interface Report {
  gateway: SimulatedGateway;
  device: SimulatedDevice;
  /** What it told before. */
  before: Values;
}
interface StateTest {
  value: string;
  states?: unknown[];
  comp?: { operator: string; value: unknown; hyst?: number };
}
export interface Reference {
  id?: unknown;
  group?: unknown;
  gateway?: unknown;
  device?: {
    id?: unknown;
    gateway?: unknown;
    sys?: string;
    address?: string;
    /** "cloud" for a device behind one, whose module is `sys`. */
    mod?: string;
    data?: { device?: unknown; id?: unknown };
  };
}
interface Telegram {
  type?: string;
  data?: string;
}
export interface Entry {
  state?: { devices?: Reference[]; data?: StateTest[]; check?: StateTest[]; [field: string]: unknown };
  event?: { data?: Telegram };
  /** A learned code, as tasks name it. */
  ir?: { code?: string };
  astro?: string;
  time?: string | { from: string; until: string; days?: string };
  days?: string;
  earliest?: string;
  latest?: string;
  [field: string]: unknown;
}

const isSame = (one: unknown, other: unknown): boolean =>
  one !== undefined && one !== null && String(one) === String(other);

/** The gateway that an entry names by the number under which this one knows it; its own without one. */
export function gatewayNamed(gateway: SimulatedGateway, id: unknown): SimulatedGateway | undefined {
  if (id === undefined || id === null || id === '') return gateway;
  const { mac } = (gateway.records.gtw.get(String(id)) ?? {}) as { mac?: string };
  return gateway.home.others().find(({ about }) => about.mac === mac);
}

export function deviceNamed(gateway: SimulatedGateway, reference: Reference): SimulatedDevice | undefined {
  const { device = {}, id } = reference;
  const at = gatewayNamed(gateway, device.gateway ?? reference.gateway);
  return at?.devices.find(({ about }) => {
    if (id !== undefined) return isSame(id, about.id);
    if (device.id) return isSame(device.id, about.sid);
    return isSame(device.address, about.address) && (!device.sys || [about.type, 'HMIP'].includes(device.sys));
  });
}

// States

const compare: Record<string, (value: number, threshold: number) => boolean> = {
  '>=': (value, threshold) => value >= threshold,
  '<=': (value, threshold) => value <= threshold,
};

export function holds({ value: name, states, comp }: StateTest, told: Values): boolean {
  const value = told[name];
  if (value === undefined) return false;
  if (!comp) return !!states?.some((state) => isSame(state, value));
  return compare[comp.operator]?.(Number(value), Number(comp.value)) ?? isSame(comp.value, value);
}

/** Thresholds that were passed and not yet left again. */
const passed = new WeakSet<StateTest>();
const known = new WeakSet<StateTest>();

/** A threshold tells once, until the value was so far on its other side. */
function passes(test: StateTest, { device, before }: Report): boolean {
  if (!known.has(test) && holds(test, before)) passed.add(test);
  known.add(test);
  if (holds(test, device.states)) {
    const isNew = !passed.has(test);
    passed.add(test);
    return isNew;
  }
  const { operator, value, hyst = 0 } = test.comp!;
  const distance = (Number(value) - Number(device.states[test.value])) * (operator === '<=' ? -1 : 1);
  if (distance >= hyst) passed.delete(test);
  return false;
}

/** A key has no other value to which it goes back: each press counts. */
const isMoment = ({ about }: SimulatedDevice, name: string): boolean =>
  mapOfDevice(about).status?.find(({ ref }) => ref.value === name)?.ref.options?.length === 1;

/** Whether the device has told a new value of this name, or the same press once more. */
export const isNews = ({ device, before }: Report, name: string): boolean =>
  name in device.latest && (!isSame(before[name], device.latest[name]) || isMoment(device, name));

function comesTrue(test: StateTest, report: Report): boolean {
  const { device } = report;
  if (!(test.value in device.latest)) return false;
  if (test.comp) return passes(test, report);
  return isNews(report, test.value) && holds(test, device.states);
}

/** Whether the device's telegram of this state is the one that somebody listens for. */
const tells = ({ about }: SimulatedDevice, name: string, value: unknown, { data }: Telegram): boolean =>
  telegramsOf(about, name, value).includes(String(data));

/** Whether the entry waits for this key of a remote control. */
export const listensFor = ({ event, ir }: Entry, code: string): boolean =>
  (event?.data?.type === 'IR' ? event.data.data : ir?.code) === code;

/** The fields by which a trigger is known here and in `strikes`. One with none of them is told as unknown. */
export const TRIGGERS = ['state', 'event', 'astro', 'time'];

/** Whether the report brings what the entry of a rule waits for. */
export function fires(entry: Entry, keeper: SimulatedGateway, report: Report): boolean {
  const { device } = report;
  const { state, event } = entry;
  if (state && Array.isArray(state.data)) {
    const isMeant = (state.devices ?? []).some((reference) => deviceNamed(keeper, reference) === device);
    // All of them are asked, since thresholds remember that they were passed.
    return isMeant && state.data.filter((test) => comesTrue(test, report)).length > 0;
  }
  if (!event?.data || event.data.type !== device.about.type) return false;
  return Object.entries(device.latest).some(
    ([name, value]) => isNews(report, name) && tells(device, name, value, event.data!),
  );
}

/** The fields by which a condition is known. One with none of them is told as unknown. */
export const CONDITIONS = ['state', 'event', 'time'];

/** Whether a condition on a device's state is met now. */
export function isMet(entry: Entry, keeper: SimulatedGateway, now: Date): boolean {
  const { time, event, state } = entry;
  if (typeof time === 'object') return isBetween(time, now);
  if (event?.data) {
    const { type } = event.data;
    const devices = keeper.devices.filter(({ about }) => about.type === type);
    return devices.some((device) =>
      Object.entries(device.states).some((state) => tells(device, ...state, event.data!)),
    );
  }
  const [reference] = state?.devices ?? [];
  const device = reference && deviceNamed(keeper, reference);
  return !!device && !!state?.data?.some((test) => holds(test, device.states));
}

// Times

const two = (number: number): string => String(number).padStart(2, '0');
export const timeOf = (date: Date): string => `${two(date.getHours())}:${two(date.getMinutes())}`;
export const dateOf = (date: Date): string =>
  `${date.getFullYear()}-${two(date.getMonth() + 1)}-${two(date.getDate())}`;

/** Monday first. */
export const isOn = (days: string | undefined, date: Date): boolean => !days || days[(date.getDay() + 6) % 7] === '1';
/** Dates of only noughts in month and day mean no limit. */
export const isWithin = (start: unknown, end: unknown, date: Date): boolean => {
  const today = dateOf(date);
  const from = String(start ?? '');
  const until = String(end ?? '');
  return from <= today && (!until || until.endsWith('-00-00') || today <= until);
};

const HOUR = 60;
const DAY = 24 * HOUR;
const minutesOf = (date: Date): number => date.getHours() * HOUR + date.getMinutes();
/** Also of minutes before or after this day. */
function clockText(minutes: number): string {
  const within = ((minutes % DAY) + DAY) % DAY;
  return `${two(Math.floor(within / HOUR))}:${two(within % HOUR)}`;
}

/** The times of day that come with this minute: in spring also those that the clock leaves out, in autumn none twice. */
export function timesAt(now: Date): string[] {
  const [hourAgo, before] = [HOUR, 1].map((minutes) => new Date(now.getTime() - minutes * MINUTE)) as [Date, Date];
  if (timeOf(hourAgo) === timeOf(now)) return [];
  const passed = (minutesOf(now) - minutesOf(before) + DAY) % DAY;
  return Array.from({ length: passed }, (_, index) => clockText(minutesOf(now) - index));
}

/** A night belongs to the day on which it begins, as do its weekday and date. */
export function isBetween(
  span: { from: string; until: string; days?: string; start?: unknown; end?: unknown },
  now: Date,
) {
  const { from, until, days, start, end } = span;
  const time = timeOf(now);
  const isNight = from > until;
  const begun = new Date(now);
  if (isNight && time <= until) begun.setDate(begun.getDate() - 1);
  const isInside = isNight ? time >= from || time <= until : from <= time && time <= until;
  return isInside && isOn(days, begun) && isWithin(start, end, begun);
}

/** "sunset-15" */
function sunTime(text: string, offset: number, gateway: SimulatedGateway, now: Date): string {
  const [, event = '', shift = '0'] = /^([a-z]+)([+-]\d+)?$/.exec(text) ?? [];
  const at = sunOver(gateway, now)[event as keyof SunTimes];
  if (!at) return '';
  return clockText(minutesOf(at) + Number(shift) + offset);
}

/** Whether a trigger names this time of the day. Tasks have their days in `week`, and an offset of their own. */
export function strikes(entry: Entry, gateway: SimulatedGateway, now: Date, clock: string): boolean {
  const { astro, time, days = entry.week as string | undefined, earliest = '', latest = '24' } = entry;
  if (!isOn(days, now) || !isWithin(entry.start, entry.end, now)) return false;
  if (!astro) return time === clock;
  const at = sunTime(astro, Number(entry.delay) || 0, gateway, now);
  const [, between] = [earliest, at, latest].sort();
  return between === clock;
}
