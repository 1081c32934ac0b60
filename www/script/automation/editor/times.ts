/** The picker for week days and times of day. */
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { DAYS } from '../model/rule-model';
import { askBy, Picker } from './ask';
import { MTaskDigitElement } from './wheel';

/** The picker shows exactly the parts that it is given. */
interface Times {
  /** Seven characters "0" or "1", Monday first. */
  week?: string;
  /**
   * Hours and minutes with a colon between them, such as "07:30"; the same goes for the start and
   * end times.
   */
  time?: string;
  op?: string;
  startTime?: string;
  endTime?: string;
}

/**
 * Keeps its own copy of the given parts, lets each control write into it through `pick`, and
 * returns it from `getData`. Parts without a control come back unchanged.
 */
export class MTaskTimePickerView extends Picker<Times> {
  private readonly picked: Times;

  constructor({ week, time, op, startTime, endTime }: Times) {
    super();
    // The round trip through JSON drops parts that are undefined, so the answer has no keys beyond
    // those that were given.
    this.picked = JSON.parse(JSON.stringify({ week, time, op, startTime, endTime }));
  }

  render(container: HTMLElement): void {
    const { picked } = this;
    const { week, time, op, startTime, endTime } = picked;
    const form = new MFormBuilder();
    // Only undefined hides the buttons. An empty string still shows them, with no day picked.
    const days = week !== undefined && dayButtons(week, (changed) => this.pick('week', changed));
    if (days) form.addCustom(field('days', days));
    // With "=" there is no choice to offer, and the operator is returned as it came.
    if (op && op !== '=') {
      const list = (['>=', '<='] as const).map((value) => ({ value, text: text(value) }));
      form.addDropdown('operator', text('operator'), list, op, (chosen) => this.pick('op', chosen));
    }
    const times = el('div', { class: 'times' });
    if (time !== undefined) times.append(this.time('time', 'clock_time'));
    // A span needs both ends; with just one of them neither is shown.
    if (startTime !== undefined && endTime !== undefined)
      times.append(this.time('startTime', 'between'), this.time('endTime', 'and'));
    if (times.childElementCount) form.addCustom(times);
    container.append(form.build());
  }
  getData(): Times {
    return { ...this.picked };
  }

  private time(part: 'time' | 'startTime' | 'endTime', label: Label): HTMLElement {
    // The assertion holds because `render` calls this only for parts that it has found to be
    // defined.
    const wheels = timeWheels(this.picked[part]!, (time) => this.pick(part, time));
    return field(label, wheels);
  }
  private pick(part: keyof Times, value: string): void {
    this.picked[part] = value;
  }
}

type Label = 'days' | 'clock_time' | 'between' | 'and';
const field = (label: Label, content: HTMLElement): HTMLElement =>
  el('div', { class: 'field' }, el('label', null, text(label)), content);

/** At least one day stays picked. */
function dayButtons(week: string, told: (week: string) => void): HTMLElement {
  // "1100000" gives true for Monday and Tuesday and false for the rest; characters that are
  // missing count as not picked.
  const days = DAYS.map((_day, index) => week[index] === '1');
  const row = el('div', { class: 'day-buttons' });
  row.append(
    ...DAYS.map((day, index) => {
      const button = el('div', { class: 'day', 'aria-pressed': String(days[index]) }, text(day));
      return tap(
        button,
        () => {
          // A tap on the only picked day is ignored, so a week with a day in it can't become
          // "0000000".
          if (days[index] && days.filter(Boolean).length < 2) return;
          days[index] = !days[index];
          button.setAttribute('aria-pressed', String(days[index]));
          // Turns the booleans back into the seven characters, in the order of `DAYS`.
          told(days.map(Number).join(''));
        },
        { noDoubleTap: false },
      );
    }),
  );
  return row;
}

/**
 * Indexed like the wheels: hours first, then minutes.
 */
const LIMITS = [24, 60];

/** Two wheels for a time such as "07:30", also for other pickers. */
export function timeWheels(time: string, told: (time: string) => void): HTMLElement {
  const parts = time.split(':');
  const wheels = (['hours', 'minutes'] as const).map((name, index) => {
    const limit = LIMITS[index]!;
    const part = new MTaskDigitElement(text(name).toString(), (by) => {
      // The limit is added before the remainder because `%` keeps a minus sign: hour 0 turned down
      // gives (0 - 1 + 24) % 24 = 23. Minute 59 turned up gives 120 % 60 = 0, shown as "00", and
      // the hour isn't carried along.
      parts[index] = String((Number(parts[index]) + by + limit) % limit).padStart(2, '0');
      part.setValue(parts[index]);
      // Reports the whole time and not just the part that was turned, so the caller can store it
      // as it is.
      told(parts.join(':'));
    });
    part.setValue(parts[index] ?? '');
    return part.element;
  });
  return el('div', { class: 'wheels' }, wheels[0], ':', wheels[1]);
}

export const askTimes = (times: Times, title = text('rules_select_timertimeselection')) =>
  askBy(new MTaskTimePickerView(times), { title });
/**
 * If the picker gives no answer, the optional access passes undefined on to the caller instead of
 * throwing.
 */
export const MRulesTimePickerView = async (time: string): Promise<string | undefined> =>
  (await askTimes({ time }, text('rules_select_actionstimertime')))?.time;
export const MRulesDayPickerView = async (week: string): Promise<string | undefined> =>
  (await askTimes({ week }, text('t_select_days')))?.week;
