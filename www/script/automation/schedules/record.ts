/** Heating schedules, which the gateways keep among their rules. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { MUI } from '../../ui/mui';
import type { DeviceReference } from '../model/references';
import { getDateToday, type Rule } from '../model/rules';
import { EVERY_DAY } from '../model/tasks';
import { rulesOf } from '../rules/home';
import { merged } from '../rules/saving';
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

/** Other writers may leave out a field; without days a schedule counts every day. */
export const completed = (stored: Partial<HeatingSchedule>): HeatingSchedule => ({
  ...newSchedule(),
  days: EVERY_DAY,
  ...stored,
});

export const plain = ({ _id, _gw, ...schedule }: HeatingSchedule): HeatingSchedule =>
  structuredClone(schedule) as HeatingSchedule;

/** Another phone may have changed it since it was listed: what was left alone here stays as it is there. */
export async function storeSchedule(
  gateway: GatewayRecord,
  edited: HeatingSchedule,
  before?: ListedSchedule,
): Promise<void> {
  const uxa = MGateway.getUXA(gateway)!;
  const now = before && ((await rulesOf(uxa, KIND))[before._id] as (Rule & HeatingSchedule) | undefined);
  const record = now ? merged<HeatingSchedule>(plain(before), plain(edited), now) : plain(edited);
  await promised((done) => new Rules().save(now && before._id, uxa, record, done));
}

export const deleteSchedule = ({ _id, _gw }: ListedSchedule): Promise<unknown> =>
  promised((done) => new Rules().deleteById(_id, MGateway.getUXA(_gw)!, done));
