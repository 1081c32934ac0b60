/** What happens on a day: the times at which tasks and rules begin. */
import type { Task, TaskElement } from '../../../modules/taskmanager';
import { getWeekDay, pad, toTaskmanagerDate } from '../../core/format';
import { getDelay, type ListedRule, type RuleEntry } from '../model/rules';
import { FROM_NOW_ON, WITHOUT_END } from '../model/tasks';

/** Times such as "06:40", with whatever follows them. */
export type SunTimes = Partial<Record<string, string | null>>;

export interface Sun {
  /** Of the weather at the user's place. */
  weather: SunTimes;
  /** As the primary gateway reckons them. */
  gateway?: SunTimes;
}

export interface DayEvent {
  name: string;
  time: string;
  record: Task | ListedRule;
}

/** The week in which only this day counts. */
export const weekOf = (day: Date): string =>
  '0000000'.replace(/0/g, (_day, at) => String(Number(at === getWeekDay(day))));

/** The same day of another month, or its last one. */
export function monthsLater(day: Date, months: number): Date {
  const last = new Date(day.getFullYear(), day.getMonth() + months + 1, 0);
  return new Date(last.getFullYear(), last.getMonth(), Math.min(day.getDate(), last.getDate()));
}

/** Written dates compare as they stand, also those without a day that mean no limit. */
const isWithin = (day: Date, start?: string | null, end?: string | null): boolean =>
  (start || FROM_NOW_ON) <= toTaskmanagerDate(day) && toTaskmanagerDate(day) <= (end || WITHOUT_END);
/** Other writers may leave out the days: then it is every day, as the editors say. */
const isOn = (week: unknown, day: Date): boolean => !week || String(week)[getWeekDay(day)] === '1';

const CLOCK = /^(\d\d):(\d\d)/;
const UNKNOWN = '--:--';
const DAY = 24 * 60;

/** The offset may lead past midnight. */
function shifted(time: string | null | undefined, offset: number): string {
  const [, hours, minutes] = CLOCK.exec(time ?? '') ?? [];
  if (hours === undefined) return UNKNOWN;
  const moved = (((Number(hours) * 60 + Number(minutes) + offset) % DAY) + DAY) % DAY;
  return `${pad(Math.floor(moved / 60))}:${pad(moved % 60)}`;
}
const isKnown = ({ sunrise, sunset }: SunTimes): boolean => CLOCK.test(sunrise ?? '') && CLOCK.test(sunset ?? '');

function taskTime({ type, time, astro, delay }: TaskElement, { weather }: Sun): string {
  if (type === 'timer') return String(time);
  return isKnown(weather) ? shifted(weather[astro === 'sunset' ? 'sunset' : 'sunrise'], Number(delay) || 0) : UNKNOWN;
}

function ruleTime({ time, astro = '', earliest, latest }: RuleEntry, { weather, gateway = weather }: Sun): string {
  if (typeof time === 'string') return time;
  const { event, delay } = getDelay(astro);
  const reckoned = isKnown(weather) ? shifted(gateway[event], delay) : UNKNOWN;
  if (reckoned === UNKNOWN) return UNKNOWN;
  // Times such as "06:40" compare as they stand.
  if (earliest && reckoned < earliest) return earliest;
  return latest && reckoned > latest ? latest : reckoned;
}

const taskEvents = (task: Task, day: Date, sun: Sun): DayEvent[] =>
  task.root.if
    .filter(({ type }) => type === 'timer' || type === 'astro')
    .filter(({ start, end, week }) => isWithin(day, start as string, end as string) && isOn(week, day))
    .map((trigger) => ({ name: task.name, time: taskTime(trigger, sun), record: task }));

function ruleEvents(rule: ListedRule, day: Date, sun: Sun): DayEvent[] {
  const { trigger = [] } = rule;
  if (!isWithin(day, rule.start, rule.end) || !isOn(rule.days, day)) return [];
  return trigger
    .filter(({ time, astro, days }) => (typeof time === 'string' || astro) && isOn(days, day))
    .map((entry) => ({ name: rule.name, time: ruleTime(entry, sun), record: rule }));
}

export const eventsOn = (
  day: Date,
  { tasks, rules }: { tasks: readonly Task[]; rules: readonly ListedRule[] },
  sun: Sun,
): DayEvent[] => [
  ...tasks.flatMap((task) => taskEvents(task, day, sun)),
  ...rules.flatMap((rule) => ruleEvents(rule, day, sun)),
];
