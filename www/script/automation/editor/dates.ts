/** Dates such as "2031-04-09": how they are written, and the picker for them. */
import { pad } from '../../core/format';
import { type Child, el } from '../../ui/dom';
import { MUI } from '../../ui/mui';
import { MRules } from '../model/rule-model';
import { askBy, Picker, type Question } from './ask';
import { MTaskDigitElement } from './wheel';

/** What stands for "from now on" and "without end", in tasks and in heating schedules. */
const OPEN = ['2000-00-00', '2099-00-00', '0000-00-00'];

export const isOpenDate = (date: string | null | undefined): date is null | undefined => !date || OPEN.includes(date);

/** "09.04.2031", or another text for an open end. */
export const dateText = (date: string | null | undefined, open: Child = ''): Child =>
  isOpenDate(date) ? open : MRules.transformDate(date);

type Part = 'day' | 'month' | 'year';
type Day = Record<Part, number>;

const FIRST_YEAR = 2000;
const LAST_YEAR = 2099;

const clamp = (value: number, low: number, high: number): number => Math.min(Math.max(value, low), high);
/** The day before the first of the next month. */
const lengthOf = ({ month, year }: Day): number => new Date(Date.UTC(year, month, 0)).getUTCDate();

export function turnDate(date: Day, part: Part, by: number, lastYear = LAST_YEAR): Day {
  const turned = { ...date, [part]: date[part] + by };
  turned.year = clamp(turned.year, FIRST_YEAR, lastYear);
  turned.month = clamp(turned.month, 1, 12);
  turned.day = clamp(turned.day, 1, lengthOf(turned));
  return turned;
}

/** Each digit has its wheel: any date is a few taps away. */
const DIGITS: readonly (string | [part: Part, size: 10 | 1])[] = [
  ['day', 10],
  ['day', 1],
  '-',
  ['month', 10],
  ['month', 1],
  '-',
  '2',
  '0',
  ['year', 10],
  ['year', 1],
];

/** A digit that doesn't turn takes the place of one that does. */
const fixed = (sign: string): HTMLElement => el('span', { class: sign === '-' ? 'dash' : 'wheel' }, sign);

export class MTaskDatePicker extends Picker<string> {
  private date: Day;
  private readonly wheels: { wheel: MTaskDigitElement; part: Part; size: number }[] = [];

  /** An open date begins today. */
  constructor(
    date: string | null | undefined,
    private readonly lastYear = LAST_YEAR,
  ) {
    super();
    const now = new Date();
    const [year = 0, month = 0, day = 0] = isOpenDate(date)
      ? [now.getFullYear(), now.getMonth() + 1, now.getDate()]
      : String(date).split('-').map(Number);
    this.date = { year, month, day };
  }

  render(container: HTMLElement): void {
    const digits = DIGITS.map((digit) => (typeof digit === 'string' ? fixed(digit) : this.digit(...digit)));
    container.append(el('div', { class: 'wheels dates' }, ...digits));
    this.draw();
  }
  getData(): string {
    const { year, month, day } = this.date;
    return `${year}-${pad(month)}-${pad(day)}`;
  }

  private digit(part: Part, size: 10 | 1): HTMLElement {
    const wheel = new MTaskDigitElement(MUI.text(part), (by) => {
      this.date = turnDate(this.date, part, by * size, this.lastYear);
      this.draw();
    });
    this.wheels.push({ wheel, part, size });
    return wheel.element;
  }
  private draw(): void {
    for (const { wheel, part, size } of this.wheels) wheel.setValue(String(Math.floor(this.date[part] / size) % 10));
  }
}

export const askDate = (
  date: string | null | undefined,
  { lastYear, ...question }: Question & { lastYear?: number },
): Promise<string | undefined> => askBy(new MTaskDatePicker(date, lastYear), question);
