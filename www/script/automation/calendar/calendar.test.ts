/*
 * Checks the times that eventsOn gives for tasks and rules on a day, and the date helpers around
 * it. Small builders wrap a single trigger or condition into a whole rule or task, and timesOf
 * reduces the events to their times. Nearly all cases use the same Monday and the same fixed sun,
 * so an expected time can be worked out from the constants at the top.
 */
import { describe, expect, it, vi } from 'vitest';
import type { Task, TaskElement } from '../../../modules/taskmanager';
import { toTaskmanagerDate } from '../../core/format';
import { type ListedRule, MRulesSkeletons, type RuleEntry } from '../model/rules';
import { MTaskSkeletons } from '../model/tasks';
import { eventsOn, monthsLater, type Sun, weekOf } from './events';

/**
 * Text after the clock time is ignored. Both times lie close to midnight, so that a modest delay
 * crosses it. They differ from the gateway's times, which shows which source was used: tasks take
 * the weather's, rules the gateway's.
 */
const weather = { sunrise: '00:20 oclock', sunset: '23:10 oclock' };
const gateway = { sunrise: '06:40', sunset: '20:15', dawn: '06:00', dusk: '21:00' };
const sun: Sun = { weather, gateway };
/**
 * Months count from 0, so this is 1 September 2031.
 */
const monday = new Date(2031, 8, 1);

const rule = (entry: RuleEntry, fields: Partial<ListedRule> = {}): ListedRule =>
  ({ ...MRulesSkeletons.rule(), name: 'Rule', start: '2031-01-01', trigger: [entry], ...fields }) as ListedRule;
const task = (element: TaskElement): Task =>
  ({ name: 'Task', root: { ...MTaskSkeletons.task.root, if: [element] } }) as unknown as Task;
const timesOf = (record: { tasks?: Task[]; rules?: ListedRule[] }, day = monday, at = sun): string[] =>
  eventsOn(day, { tasks: [], rules: [], ...record }, at).map(({ time }) => time);

// Offsets are in minutes: sunset-90 is 20:15 less 90, or 18:45. With an earliest time of 09:00,
// sunrise at 06:40 is raised to it, while sunset at 20:15 is left alone. Sunset+30 would be 20:45
// and is cut to the latest time, 20:30.
describe('a day', () => {
  it.each<[string, string, Partial<RuleEntry>?]>([
    ['sunset-90', '18:45'],
    ['sunrise+120', '08:40'],
    ['dusk', '21:00'],
    ['sunrise', '09:00', { earliest: '09:00' }],
    ['sunset', '20:15', { earliest: '09:00' }],
    ['sunset+30', '20:30', { latest: '20:30' }],
  ])('has a rule with %s at %s %j', (astro, time, cutOff = {}) => {
    expect(timesOf({ rules: [rule({ astro, days: '1111111', ...cutOff })] })).toEqual([time]);
  });

  it('has times of the sun past midnight on the clock, and none without weather', () => {
    const late = task({ ...MTaskSkeletons.astro(), astro: 'sunset', delay: 60 });
    const early = task({ ...MTaskSkeletons.astro(), delay: -30 });
    // 23:10 plus 60 minutes is minute 1450 of the day, which wraps to 10, or 00:10. 00:20 less 30
    // is minute -10, which wraps to 1430, or 23:50. Both stay on the day asked for.
    expect(timesOf({ tasks: [late, early] })).toEqual(['00:10', '23:50']);
    expect(timesOf({ tasks: [late] }, monday, { weather: { sunrise: '- Uhr', sunset: '- Uhr' } })).toEqual(['--:--']);
  });

  it('counts the days of a rule as well as those of its trigger', () => {
    const working = rule({ time: '08:00', days: '1111111' }, { days: '1111100', end: '2031-09-09' });
    const days = Array.from({ length: 14 }, (_, index) => new Date(2031, 8, 1 + index));
    const marked = days.filter((day) => timesOf({ rules: [working] }, day).length).map((day) => day.getDate());
    // The trigger allows all seven days, but the rule only Monday to Friday, which drops the 6th
    // and 7th. Its end on the 9th still counts as a day, and the 10th doesn't.
    expect(marked).toEqual([1, 2, 3, 4, 5, 8, 9]);
    // A trigger without days of its own counts on every day.
    expect(timesOf({ rules: [rule({ time: '08:00' })] })).toEqual(['08:00']);
  });
});

// The 31st is cut to the last day of a shorter month, 28 or 29 February, and a step back from
// January reaches December of the year before.
it.each([
  [new Date(2031, 0, 31), 1, '2031-02-28'],
  [new Date(2032, 0, 31), 1, '2032-02-29'],
  [new Date(2031, 0, 31), -1, '2030-12-31'],
])('%s and %i months on', (day, months, date) => {
  expect(toTaskmanagerDate(monthsLater(day, months))).toBe(date);
});

it('west of Greenwich, a new rule begins today also in the evening', () => {
  const zone = process.env.TZ;
  // At this moment it is already 2 September in UTC, but still 20:00 on the 1st in Los Angeles.
  vi.useFakeTimers({ now: new Date('2031-09-02T03:00:00Z') });
  process.env.TZ = 'America/Los_Angeles';
  expect(MRulesSkeletons.rule().start).toBe('2031-09-01');
  process.env.TZ = zone;
  vi.useRealTimers();
});

it('a new automation runs on the chosen day of the week', () => {
  // The week starts with Monday, so Sunday the 7th sets the last digit.
  expect(weekOf(monday)).toBe('1000000');
  expect(weekOf(new Date(2031, 8, 7))).toBe('0000001');
});
