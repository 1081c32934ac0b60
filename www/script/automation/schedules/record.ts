/** Heating schedules, which the gateways keep among their rules. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';
import { merge, type Side } from '../editor/merge';
import { asList, isReadable } from '../model/readable';
import type { DeviceReference } from '../model/references';
import { getDateToday, type Rule } from '../model/rules';
import { EVERY_DAY } from '../model/tasks';
import { isNumber } from '../model/values';
import { rulesOf } from '../rules/home';
import type { Period } from './periods';

export const KIND = 'heatingschedule';
export const WITHOUT_END = '0000-00-00';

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
export function completed(stored: Partial<HeatingSchedule>): HeatingSchedule {
  const fresh = newSchedule();
  const known = asList(stored.periods);
  const usual = (index: number): Period => fresh.periods[index] ?? fresh.periods.at(-1)!;
  const periods = known.length ? known.map((period, index) => wholePeriod(period, usual(index))) : fresh.periods;
  const devices = asList(stored.devices).filter(isReadable);
  return { ...fresh, days: EVERY_DAY, ...stored, periods, devices };
}

export const plain = ({ _id, _gw, ...schedule }: HeatingSchedule): HeatingSchedule =>
  structuredClone(schedule) as HeatingSchedule;

const NAMES = {
  name: 'name',
  active: 'active',
  days: 'days',
  start: 'starttime',
  end: 'endtime',
  periods: 'temp',
} satisfies Record<string, TextKey>;
const sets = ['devices'];

/** Another phone may have changed it since it was listed: what was left alone here stays as it is there. */
export async function storeSchedule(
  gateway: GatewayRecord,
  edited: HeatingSchedule,
  before?: ListedSchedule,
  side?: Side,
): Promise<void> {
  const uxa = MGateway.getUXA(gateway)!;
  const now = before && ((await rulesOf(uxa, KIND))[before._id] as (Rule & HeatingSchedule) | undefined);
  const record = now
    ? merge<HeatingSchedule>({ base: plain(before), mine: plain(edited), theirs: now }, { names: NAMES, sets, side })
    : plain(edited);
  await promised((done) => new Rules().save(now && before._id, uxa, record, done));
}

/** As it is now: another phone may have changed it since it was listed. Fails when it is gone or can't be read. */
export async function readSchedule({ _id, _gw }: ListedSchedule): Promise<ListedSchedule> {
  const stored = (await rulesOf(MGateway.getUXA(_gw)!, KIND))[_id];
  if (!stored) throw new Error('the schedule is gone');
  return { ...completed(stored as Partial<HeatingSchedule>), _id, _gw };
}

export const deleteSchedule = ({ _id, _gw }: ListedSchedule): Promise<unknown> =>
  promised((done) => new Rules().deleteById(_id, MGateway.getUXA(_gw)!, done));
