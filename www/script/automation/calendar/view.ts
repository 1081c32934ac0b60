/** A month in which each day with automations is marked, and what happens on the chosen day. */
import { getWeekDay, toTaskmanagerDate } from '../../core/format';
import { MDemoHandler } from '../../core/modes';
import { View } from '../../core/view';
import { ask, findPrimary, MGateway } from '../../services/gateway';
import { MWeatherHandler } from '../../services/weather';
import { el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { iconButton } from '../../ui/header';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { tap } from '../../ui/touch';
import { DAYS } from '../model/rule-model';
import { getDateToday } from '../model/rules';
import { addAutomation, deleteRule, deleteTask, editRule, editTask, switchRule, switchTask } from '../tasks/changes';
import { Gathering } from '../tasks/gathering';
import {
  type Automation,
  type Automations,
  askForOwnAutomations,
  inOwnOrder,
  isRule,
  tellUnread,
} from '../tasks/reading';
import { controlButton, stateButton } from '../tasks/rows';
import { type DayEvent, eventsOn, monthsLater, type Sun, type SunTimes, weekOf } from './events';

/**
 * These double as keys for text, so a month's place in the list must match the month number of a
 * Date, with January at 0.
 */
const MONTHS = [
  'January',
  'February',
  'March',
  'April',
  'May',
  'June',
  'July',
  'August',
  'September',
  'October',
  'November',
  'December',
] as const;

const MINUTE = 60_000;

/** Nothing when the primary doesn't tell, or there is none. */
async function readSun(): Promise<SunTimes | undefined> {
  // A failed search for the primary counts as having none.
  const gateway = MGateway.getUXA(await findPrimary().catch(() => null));
  if (!gateway) return undefined;
  const [, { astro }] = await ask(gateway, 'GetSI');
  return astro;
}

/**
 * The view keeps what was found, the times of the sun, today's date and the chosen day, and draw
 * rebuilds the month and the list of events from these. Whatever changes one of them calls draw
 * afterwards. Automations and the gateway's sun times arrive separately, so the view is drawn
 * again for each.
 */
export class MCalendarView extends View {
  private readonly place = el('div', { class: 'calendar' });
  private readonly month = el('h2');
  private readonly days = el('div', { class: 'calendar-days' });
  private readonly events = el('div', { class: 'calendar-events' });
  private found: Automations = { tasks: [], rules: [] };
  private sun: Sun = { weather: {} };
  /**
   * Kept as written text, since it is compared with other written dates to notice that midnight
   * has passed.
   */
  private today = getDateToday();
  private day = new Date();
  private readonly gathering = new Gathering<Automation>(this.scope, {
    ask: () => {
      // Runs beside the question for automations without holding it up, and draws again when its
      // answer comes. Until then rules are reckoned with the weather's times.
      void this.readSun();
      return askForOwnAutomations();
    },
    cover: (work) => busy(null, work, this.place),
    show: (found) => this.take(inOwnOrder(found)),
    tellMissing: tellUnread,
  });

  render(container: HTMLElement): void {
    const add = iconButton('taskmanager/add.png', MUI.text('add'), () => this.add());
    const header = el('header', null, this.arrow('left', -1), this.month, this.arrow('right', 1));
    const names = DAYS.map((day) => el('span', null, text(day)));
    const month = el('section', null, header, el('div', { class: 'calendar-week' }, ...names), this.days);
    this.place.append(month, el('section', null, this.events, add));
    container.append(this.place);
    // Shows the month at once, still without marks, before any automations have been read.
    this.draw();
    this.scope.add(MEvents.on(MEvents.TASK_EDITED, MEvents.TASK_DELETED, () => this.gathering.refresh()));
    // The new day is thus noticed about a minute after midnight at the latest, as long as timers
    // run on time.
    this.scope.every(MINUTE, () => this.moveOn());
    this.gathering.follow();
    this.gathering.refresh();
  }

  /** After midnight, who was looking at today looks at the new day. */
  private moveOn(): void {
    const today = getDateToday();
    if (today === this.today) return;
    // Compares with the old date, so it must come before that is replaced. Someone who had chosen
    // another day keeps it.
    if (toTaskmanagerDate(this.day) === this.today) this.day = new Date();
    this.today = today;
    this.draw();
  }

  private arrow(side: 'left' | 'right', by: 1 | -1): HTMLElement {
    return iconButton(`icons/arrow_${side}.png`, MUI.text(by < 0 ? 'back' : 'next'), () => {
      // A shortened day stays short: 31 January leads to 28 February, and from there to 28 March.
      this.day = monthsLater(this.day, by);
      this.draw();
    });
  }

  private take(found: Automations): void {
    this.found = found;
    this.draw();
  }
  private async readSun(): Promise<void> {
    const gateway = await readSun();
    // Without an answer the earlier times stay, and a view that has been closed meanwhile isn't
    // drawn.
    if (!gateway || this.scope.ended) return;
    this.sun = { ...this.sun, gateway };
    this.draw();
  }

  private eventsOn(day: Date): DayEvent[] {
    return eventsOn(day, this.found, this.sun);
  }

  /**
   * Rebuilds everything, also after a mere tap on a day, so no cell or row has to be updated in
   * place.
   */
  private draw(): void {
    const { day, month, days, events } = this;
    const { sunrise, sunset } = new MWeatherHandler().getWeather();
    // The weather is read at each drawing, so newer times are taken up without being announced.
    // Spreading the old value keeps the gateway's times, which come from elsewhere.
    this.sun = { ...this.sun, weather: { sunrise, sunset } };
    const [year, index] = [day.getFullYear(), day.getMonth()];
    fill(month, text(MONTHS[index]!), ` ${year}`);
    // Day 0 of the next month is the last of this one: for September, with index 8, it gives 30.
    const length = new Date(year, index + 1, 0).getDate();
    const cells = Array.from({ length }, (_, date) => this.cell(new Date(year, index, date + 1)));
    // Only the first cell is placed, and the rest follow it through the grid. Weekdays count from
    // 0 at Monday and grid columns from 1, so 1 October 2031, a Wednesday, goes to column 3.
    cells[0]!.style.gridColumnStart = String(getWeekDay(new Date(year, index, 1)) + 1);
    fill(days, ...cells);
    const rows = this.eventsOn(day).map((event) => this.row(event));
    fill(events, ...(rows.length ? rows : [el('p', null, text('no_events'))]));
  }

  private cell(day: Date): HTMLElement {
    // Cells stand for midnight while the chosen day may carry a time, so the two are compared as
    // written dates.
    const cell = el('div', {
      class: 'calendar-day',
      'aria-pressed': String(toTaskmanagerDate(day) === toTaskmanagerDate(this.day)),
    });
    cell.append(String(day.getDate()));
    // Uses the same reckoning as the list below the month, so a marked day has rows to show when
    // it is chosen.
    cell.classList.toggle('marked', this.eventsOn(day).length > 0);
    cell.classList.toggle('today', toTaskmanagerDate(day) === this.today);
    const choose = (): void => {
      this.day = day;
      this.draw();
    };
    return tap(cell, choose, { noDoubleTap: false });
  }

  private row({ time, name, record }: DayEvent): HTMLElement {
    const { tasks, rules } = this.found;
    // Rules and tasks are changed by different functions. Both branches give the same three, so
    // the row is built in one way. Editing also receives the full list that the record belongs to.
    const { turn, edit, remove } = isRule(record)
      ? {
          turn: (active: boolean) => switchRule(record, active),
          edit: () => editRule(record, rules),
          remove: () => deleteRule(record),
        }
      : {
          turn: (active: boolean) => switchTask(record, active),
          edit: () => editTask(record, tasks),
          remove: () => deleteTask(record),
        };
    const state = stateButton(record, turn);
    return el(
      'div',
      { class: 'calendar-event' },
      el('time', null, time),
      el('span', null, name),
      state,
      controlButton(['taskmanager/edit.png', 'edit', edit]),
      controlButton(['taskmanager/delete.png', 'delete', remove]),
    );
  }

  private add(): void {
    if (MDemoHandler.isDemo()) return MNoty.info(text('t_not_in_demo'));
    // Midnight may have passed since the last check by the timer. Without this, a new automation
    // could begin on the day before.
    this.moveOn();
    // The new automation is offered for the chosen day: with 3 September 2031, a Wednesday, it
    // gets the start "2031-09-03" and the week "0010000".
    void addAutomation(this.found, { start: toTaskmanagerDate(this.day), week: weekOf(this.day) });
  }
}
