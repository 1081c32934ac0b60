/** Heating schedules, which the gateways keep among their rules. */
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { type Fitting, Keeper } from '../../services/keeping';
import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';
import { isOpenDate } from '../editor/dates';
import { asList, isReadable } from '../model/readable';
import type { DeviceReference } from '../model/references';
import { ruleShelf } from '../model/rule-keeper';
import { getDateToday } from '../model/rules';
import { EVERY_DAY } from '../model/tasks';
import { isNumber } from '../model/values';
import type { Period } from './periods';

export const KIND = 'heatingschedule';
const WITHOUT_END = '0000-00-00';

export interface HeatingSchedule {
  active: number;
  name: string;
  type: string;
  /** Seven characters "0" or "1", Monday first. */
  days: string;
  start: string;
  end: string;
  devices: DeviceReference[];
  periods: Period[];
  [field: string]: unknown;
}
/** From a list: with its id and gateway, which are never stored in it. */
export type ListedSchedule = HeatingSchedule & { _id: string; _gw: GatewayRecord };

const STARTS = ['00:00', '04:00', '08:00', '15:00', '20:00'];

export const newSchedule = (): HeatingSchedule => ({
  active: 1,
  name: MUI.text('heating_schedule'),
  type: KIND,
  days: '0000000',
  start: getDateToday(),
  end: WITHOUT_END,
  devices: [],
  periods: STARTS.map((start) => ({ start, command: 'temperature', value: '20.00' })),
});

/** With a time and a temperature in any case. */
const wholePeriod = (stored: Partial<Period> | null, usual: Period): Period => ({
  ...usual,
  ...stored,
  start: /^\d\d:\d\d$/.test(String(stored?.start)) ? stored!.start! : usual.start,
  value: isNumber(stored?.value) ? stored!.value! : usual.value,
});

/**
 * Other writers may leave out a field, or a period's time; without days a schedule counts every day. What the user
 * leaves alone stays as it is stored.
 */
export function completedSchedule(stored: Partial<HeatingSchedule>): HeatingSchedule {
  const fresh = newSchedule();
  const known = asList(stored.periods);
  const usual = (index: number): Period => fresh.periods[index] ?? fresh.periods.at(-1)!;
  const periods = known.length ? known.map((period, index) => wholePeriod(period, usual(index))) : fresh.periods;
  const devices = asList(stored.devices).filter(isReadable);
  return { ...fresh, days: EVERY_DAY, ...stored, periods, devices };
}

export const bareSchedule = ({ _id, _gw, ...schedule }: HeatingSchedule): HeatingSchedule =>
  structuredClone(schedule) as HeatingSchedule;

const NAMES = {
  name: 'name',
  active: 'active',
  days: 'days',
  start: 'starttime',
  end: 'endtime',
  periods: 'temp',
  devices: 'devices',
} satisfies Record<string, TextKey>;

const isInOrder = ({ periods }: HeatingSchedule): boolean => {
  const starts = asList(periods).map((period) => String(Object(period).start));
  return starts.every((start, index) => !index || starts[index - 1]! < start);
};
const fitting: Fitting<HeatingSchedule>[] = [
  // Two phones may have moved the times of two periods so that they cross.
  { parts: ['periods'], doFit: isInOrder },
  { parts: ['start', 'end'], doFit: ({ start, end }) => isOpenDate(end) || start <= end },
  { parts: ['devices'], doFit: ({ devices }) => asList(devices).length > 0 },
];

/** The proposed periods say nothing of a schedule. */
const marksOf = ({ devices }: HeatingSchedule): unknown[] => asList(devices);
const recordOf = (schedule: HeatingSchedule): HeatingSchedule => schedule;
const keeping = { partsOf: bareSchedule, recordOf, marksOf, names: NAMES, sets: ['devices'], fitting };

/** One schedule: a listed one, or a new one, which the gateway doesn't know yet. */
export class ScheduleKeeper extends Keeper<HeatingSchedule, HeatingSchedule> {
  constructor(gateway: GatewayRecord, listed?: ListedSchedule | null) {
    const shelf = ruleShelf<HeatingSchedule>(MGateway.getUXA(gateway)!, KIND);
    super(shelf, listed?._id ?? null, listed ?? newSchedule(), keeping);
  }
}

/** As it is now: another phone may have changed it since it was listed. Rejects with `Gone` when it isn't there. */
export async function readSchedule(listed: ListedSchedule): Promise<ListedSchedule> {
  const { _id, _gw } = listed;
  return { ...completedSchedule(await new ScheduleKeeper(_gw, listed).current()), _id, _gw };
}
