/** Heating schedules, which the gateways keep among their rules. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';
import { Merger, type Side, Undecided } from '../editor/merge';
import { asList, isReadable } from '../model/readable';
import type { DeviceReference } from '../model/references';
import { getDateToday } from '../model/rules';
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

const isInOrder = ({ periods }: HeatingSchedule): boolean => {
  const starts = asList(periods).map((period) => String(Object(period).start));
  return starts.every((start, index) => !index || starts[index - 1]! < start);
};

/** Stores one schedule. Another phone may have changed it meanwhile: what was left alone here stays as it is there. */
export class ScheduleKeeper {
  private readonly merger: Merger<HeatingSchedule, HeatingSchedule>;

  /** A new one is not listed yet. */
  constructor(
    private readonly gateway: GatewayRecord,
    private readonly listed?: ListedSchedule | null,
  ) {
    this.merger = new Merger(plain(listed ?? newSchedule()), (schedule) => schedule, { names: NAMES, sets });
  }

  async save(edited: HeatingSchedule, side?: Side): Promise<void> {
    const uxa = MGateway.getUXA(this.gateway)!;
    const known = (await rulesOf(uxa, KIND)) as unknown as Record<string, HeatingSchedule>;
    // A new one is there already when only its answer got lost.
    const id = this.listed?._id ?? Object.keys(known).find((key) => this.merger.isOwn(known[key]!));
    const now = id === undefined ? undefined : known[id];
    const record = this.merged(plain(edited), now, side);
    await promised((done) => new Rules().save(now && id, uxa, record, done));
  }

  /** Two phones may have moved the times of two periods so that they cross. */
  private merged(mine: HeatingSchedule, theirs: HeatingSchedule | undefined, side?: Side): HeatingSchedule {
    const merged = this.merger.merge(mine, theirs, side);
    if (!theirs || isInOrder(merged) || !isInOrder(mine) || !isInOrder(theirs)) return merged;
    if (!side) throw new Undecided([NAMES.periods]);
    return { ...merged, periods: { mine, theirs }[side].periods };
  }
}

/** As it is now: another phone may have changed it since it was listed. Fails when it is gone or can't be read. */
export async function readSchedule({ _id, _gw }: ListedSchedule): Promise<ListedSchedule> {
  const stored = (await rulesOf(MGateway.getUXA(_gw)!, KIND))[_id];
  if (!stored) throw new Error('the schedule is gone');
  return { ...completed(stored as Partial<HeatingSchedule>), _id, _gw };
}

export const deleteSchedule = ({ _id, _gw }: ListedSchedule): Promise<unknown> =>
  promised((done) => new Rules().deleteById(_id, MGateway.getUXA(_gw)!, done));
