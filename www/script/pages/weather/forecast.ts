/** The weather of the next days: a box for each, and the chosen day every three hours. */
import { pathPart } from '../../core/format';
import { View } from '../../core/view';
import { type ForecastEntry, MWeatherHandler } from '../../services/weather';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { busy } from '../../ui/overlay';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';

const HOUR = 3_600_000;
/**
 * An upper limit; a shorter forecast gives fewer boxes.
 */
const DAYS = 5;
/** A day has an entry every three hours. */
const COLUMNS = 8;
/**
 * Hours between two columns: eight columns of three hours make up 24.
 */
const STEP = 3;
/**
 * The index is what getDay returns, where Sunday is 0, so the order must stay.
 */
const WEEKDAYS = ['sunday', 'monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday'] as const;
/** What the three lines of values are. */
const LINES = [
  ['icons/temp/stateless.png', 'temperature'],
  ['dashboard/weather/humidity.png', 'humidity'],
  ['dashboard/weather/wind.png', 'wind'],
] as const;

/** The entries of each day. */
type Days = ForecastEntry[][];

/**
 * Each forecast, first or renewed, goes through draw, which builds new boxes for the days. The
 * elements top and hours are made once and refilled by choose whenever a day is picked.
 */
export class MWeatherForecastView extends View {
  private readonly top = el('div', { class: 'forecast-top' });
  private readonly hours = el('div', { class: 'forecast-hours' });
  /** The chosen one, which stays so in a newer forecast until it is over. */
  private day?: string;

  render(container: HTMLElement): void {
    const view = el('div', { class: 'forecast' });
    container.append(view);
    // Only this first load shows that it is busy and writes an error in place of a forecast.
    void busy(null, loadDays, container).then(
      this.scope.guard((days) => {
        if (days) this.draw(view, days);
        else view.append(el('p', { class: 'text-center' }, text('request_error')));
      }),
    );
    // A page that was left open shows the day on which that was.
    const renew = (): void => void loadDays().then(this.scope.guard((days) => days && this.draw(view, days)));
    // A renewal that fails leaves the drawn forecast as it is, since draw runs only when there are
    // days.
    this.scope.add(MEvents.on(MEvents.APP_RESUME, renew));
    this.scope.every(HOUR, renew);
  }

  private draw(view: HTMLElement, days: Days): void {
    const boxes = el('div', { class: 'forecast-days', role: 'tablist' });
    view.replaceChildren(this.top, boxes, this.hours);
    // The boxes stand in the order of days, because the chosen day's index is used to find its box
    // two lines below.
    boxes.append(...days.map((entries) => this.dayBox(boxes, entries)));
    // With Monday chosen and a newer forecast that begins on Tuesday, no day matches and Tuesday
    // is shown. An empty forecast has nothing to choose.
    const chosen = days.find(([first]) => first?.day === this.day) ?? days[0];
    if (chosen) this.choose(boxes, boxes.children[days.indexOf(chosen)]!, chosen);
  }

  /**
   * Needs at least one entry: without any, the highest value would be -Infinity and there would be
   * no weekday to read.
   */
  private dayBox(boxes: HTMLElement, entries: ForecastEntry[]): HTMLElement {
    // An entry without temp_max or temp_min counts with its plain temperature.
    const highest = Math.max(...entries.map(({ main }) => main.temp_max ?? main.temp));
    const lowest = Math.min(...entries.map(({ main }) => main.temp_min ?? main.temp));
    const box = el(
      'div',
      { class: 'forecast-day' },
      el('strong', null, weekdayOf(entries[0]!)),
      symbolOf(middleOf(entries)),
      el('span', null, `${Math.round(highest)}°C`),
      el('span', { class: 'lowest' }, `${Math.round(lowest)}°C`),
    );
    tap(box, () => this.choose(boxes, box, entries), { pressed: 'pressed' });
    box.setAttribute('role', 'tab');
    return box;
  }

  private choose(boxes: HTMLElement, chosen: Element, entries: ForecastEntry[]): void {
    // The day is remembered by its key and not by its entries, which are other objects in a newer
    // forecast.
    this.day = entries[0]?.day;
    // Goes over all boxes, so the one chosen before loses its mark for the eye and for screen
    // readers alike.
    for (const box of boxes.children) {
      box.classList.toggle('active', box === chosen);
      box.ariaSelected = String(box === chosen);
    }
    const middle = middleOf(entries);
    this.top.replaceChildren(
      symbolOf(middle),
      el(
        'div',
        null,
        el('small', null, weekdayOf(middle), `, ${timeOf(middle).getHours()} Uhr`),
        el('strong', null, `${rounded(middle.main.temp)}°C`),
        el('span', null, middle.weather[0]?.description),
        el('span', null, `Wind ${windOf(middle)}`),
      ),
    );
    this.hours.replaceChildren(...rowsOf(entries));
  }
}

/**
 * Null, for a forecast that could not be had, is passed on to the caller. The days keep the order
 * of the record's keys.
 */
async function loadDays(): Promise<Days | null> {
  const days = await new Promise<Record<string, ForecastEntry[]> | null>((resolve) =>
    new MWeatherHandler().getForecast(resolve),
  );
  return days && Object.values(days).slice(0, DAYS);
}

/**
 * Eight entries give the one at index 4, three the one at index 1, a single one itself.
 */
const middleOf = (entries: ForecastEntry[]): ForecastEntry => entries[Math.floor(entries.length / 2)]!;
/**
 * The entry counts in seconds and Date in milliseconds. Hours and weekdays read from it are those
 * of the device's time zone.
 */
const timeOf = ({ dt }: ForecastEntry): Date => new Date(dt * 1000);
const weekdayOf = (entry: ForecastEntry): Markup => text(WEEKDAYS[timeOf(entry).getDay()]!);
/**
 * One decimal place: 21.46 becomes 214.6, then 215, then 21.5.
 */
const rounded = (value: number): number => Math.round(value * 10) / 10;
/**
 * Without wind data it says "0 m/s", whereas a missing humidity shows as a dash.
 */
const windOf = ({ wind }: ForecastEntry): string => `${rounded(wind?.speed ?? 0)} m/s`;

/**
 * Only the first of the weather entries counts. Without one the alternative text is empty.
 */
function symbolOf({ weather: [sky] }: ForecastEntry): HTMLElement {
  const symbol = picture(`dashboard/weather/${pathPart(sky?.icon)}.png`);
  symbol.alt = sky?.description ?? '';
  return symbol;
}

/** The forecast begins with the present hour: the columns before it are empty. */
function columnsOf(entries: ForecastEntry[]): HTMLElement[] {
  const first = timeOf(entries[0]!).getHours();
  // A first entry at 14 o'clock gives 4 empty columns, labelled 2, 5, 8 and 11, and stands itself
  // in the fifth; 17, 20 and 23 follow. A negative index finds no entry, which is what makes those
  // columns empty.
  const missing = Math.floor(first / STEP);
  return Array.from({ length: COLUMNS }, (_, index) => {
    const entry = entries[index - missing];
    return hourColumn(entry ? timeOf(entry).getHours() : first + (index - missing) * STEP, entry);
  });
}

/** Each row begins with the pictures that tell what its values are. */
function rowsOf(entries: ForecastEntry[]): HTMLElement[] {
  const columns = columnsOf(entries);
  // A phone gets two rows of four columns, other devices one row of eight. The pictures are made
  // inside the loop because an element can stand in one place only.
  const perRow = MUI.device === 'phone' ? COLUMNS / 2 : COLUMNS;
  const rows = [];
  for (let first = 0; first < COLUMNS; first += perRow) {
    const labels = LINES.map(([icon, label]) => {
      const image = picture(icon);
      image.alt = MUI.text(label);
      return image;
    });
    const bar = el('div', { class: 'forecast-lines' }, ...labels);
    rows.push(el('div', { class: 'forecast-row' }, bar, ...columns.slice(first, first + perRow)));
  }
  return rows;
}

function hourColumn(hour: number, entry?: ForecastEntry): HTMLElement {
  // The order must be that of LINES, whose pictures stand beside the values. An empty column gets
  // as many dashes as there are lines.
  const values = entry
    ? [
        `${rounded(entry.main.temp)}°C`,
        `${entry.main.humidity === undefined ? '-' : rounded(entry.main.humidity)}%`,
        windOf(entry),
      ]
    : LINES.map(() => '-');
  return el(
    'div',
    { class: 'forecast-hour' },
    el('small', null, `${hour} Uhr`),
    entry ? symbolOf(entry) : el('span', { class: 'picture' }),
    ...values.map((value) => el('span', null, value)),
  );
}
