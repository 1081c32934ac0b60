/** Cards for times of day, the sun, spans of time and pauses. */
import type { TaskElement } from '../../../../modules/taskmanager';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askBy, Picker } from '../../editor/ask';
import { type CardKind, link, type MBaseTaskItemView } from '../../editor/card';
import { askDate, dateText, isOpenDate } from '../../editor/dates';
import { askPause, pauseText } from '../../editor/pauses';
import { askTimes } from '../../editor/times';
import { namesOfDays } from '../../model/rule-model';

/** All that is known by the clock runs on some week days, from one day to another. */
interface Dated extends TaskElement {
  week: string;
  start?: string;
  end?: string;
}
type Timer = Dated & { time: string; op?: string };
type Sun = Dated & { astro: string; delay: number };
type Span = Dated & { startTime: string; endTime: string };

type Day = 'start' | 'end';
const OPEN: Record<Day, TextKey> = { start: 'now', end: 'infinite' };

/** Only times of day refuse an end before their start. */
const isTurned = ({ type, start, end }: Dated): boolean =>
  type === 'timer' && !isOpenDate(start) && !isOpenDate(end) && start > end;
/**
 * Tells and answers in one step, so a caller can use it as a guard. It gives true when the dates
 * contradict each other.
 */
const warnIfTurned = (dates: Dated): boolean => {
  if (isTurned(dates)) MNoty.warning(text('start_date_end_date_contradiction'));
  return isTurned(dates);
};

function dateLink(card: MBaseTaskItemView<Dated>, day: Day): Child {
  const { entry } = card;
  const change = async (): Promise<void> => {
    const picked = await askDate(entry[day], { title: text('rules_select_timertimeselection') });
    // The picked date is tested together with the stored date of the other side. A pair that
    // contradicts itself is refused with a warning, and the card keeps its old date.
    if (picked && !warnIfTurned({ ...entry, [day]: picked })) card.change({ [day]: picked });
  };
  // While the stored dates contradict each other, neither is passed on as the link's text. An open
  // side reads as 'now' or 'infinite', depending on which one it is.
  return link(!isTurned(entry) && dateText(entry[day], text(OPEN[day])), change);
}
const datesLine = <E extends Dated>(card: MBaseTaskItemView<E>): Child[] => {
  // The cast is needed because a card for a narrower entry isn't accepted as one for `Dated`. It
  // holds as long as only `start` and `end` are written through it, which every `Dated` entry has.
  const dated = card as unknown as MBaseTaskItemView<Dated>;
  return [dateLink(dated, 'start'), text('till'), dateLink(dated, 'end')];
};

export const MTimeTriggerTaskItemView: CardKind<Timer> = {
  matches: ({ type }) => type === 'timer',
  icon: 'time',
  title: 'stimer',
  /** A stored task may have been wrong all the time. */
  start: ({ entry }) => void warnIfTurned(entry),
  renderBody({ time, week, op }, card) {
    // If the dialog gives undefined, the spread turns it into a change without fields. Time, days
    // and operator are asked together, so both links of the card share this.
    const change = async (): Promise<void> => card.change({ ...(await askTimes({ time, week, op })) });
    // Only these two operators get a word before the time. With any other, or none, the time
    // stands alone.
    const compared = op === '>=' || op === '<=' ? `${text(op)} ` : '';
    return [[link(`${compared}${time}`, change)], [text('on_days'), link(namesOfDays(week), change)], datesLine(card)];
  },
};

/** Minutes before or after the sun's event. */
const FARTHEST = 60;
/**
 * 121 whole minutes from -60 to 60: index 0 gives -60, index 60 gives 0 and index 120 gives 60.
 */
const OFFSETS = Array.from({ length: 2 * FARTHEST + 1 }, (_, index) => index - FARTHEST);

/**
 * `render` adds the fields to the form that `getData` reads by the same two names, so it has to
 * run first, and once per picker.
 */
class MAstroEventPickerView extends Picker<Pick<Sun, 'astro' | 'delay'>> {
  private readonly form = new MFormBuilder();

  constructor(private readonly chosen: Pick<Sun, 'astro' | 'delay'>) {
    super();
  }

  render(container: HTMLElement): void {
    const { astro, delay } = this.chosen;
    const events = (['sunrise', 'sunset'] as const).map((value) => ({ value, text: text(value) }));
    const offsets = OFFSETS.map((value) => ({ value, text: String(value) }));
    this.form
      .addDropdown('trigger_astro', text('trigger_astro'), events, astro)
      .addDropdown('sunoffset', text('sunoffset'), offsets, delay);
    container.append(this.form.build());
  }
  getData(): Pick<Sun, 'astro' | 'delay'> {
    // The delay is stored as a number, whichever type the dropdown returns.
    return { astro: this.form.getValue('trigger_astro'), delay: Number(this.form.getValue('sunoffset')) };
  }
}

export const MAstroTriggerTaskItemView: CardKind<Sun> = {
  matches: ({ type }) => type === 'astro',
  icon: 'astro',
  title: 'astro',
  renderBody({ astro, delay: stored, week }, card) {
    // A task stored without a delay counts as 0, both in the text and as the picker's first
    // choice.
    const delay = stored ?? 0;
    // Each opening needs a new picker, since `render` would add its two dropdowns again to a form
    // already filled.
    const picker = (): MAstroEventPickerView => new MAstroEventPickerView({ astro, delay });
    const change = async (): Promise<void> =>
      card.change(await askBy(picker(), { title: text('rules_select_astroastroselection') }));
    // Only the days are passed on, as the time comes from the sun and is asked by the picker
    // above.
    const changeDays = async (): Promise<void> => card.change({ ...(await askTimes({ week })) });
    // Any `astro` other than 'sunset' is shown as sunrise. The event and its delay open the same
    // picker, as they are stored together.
    return [
      [link(text(astro === 'sunset' ? 'sunset' : 'sunrise'), change)],
      [`${text('delay')}:`, link(String(delay), change), text('minutes')],
      [link(namesOfDays(week), changeDays)],
      datesLine(card),
    ];
  },
};

export const MTimespanCondTaskItemView: CardKind<Span> = {
  matches: ({ type }) => type === 'timespan',
  icon: 'timespan',
  title: 'timespan',
  renderBody({ startTime, endTime, week }, card) {
    // All three links open this one dialog, so both times and the days are changed together.
    // Contradicting dates cause no warning on this card, because `isTurned` answers for 'timer'
    // only.
    const change = async (): Promise<void> => card.change({ ...(await askTimes({ startTime, endTime, week })) });
    return [
      [text('between'), link(startTime, change), text('and').toString().toLocaleLowerCase(), link(endTime, change)],
      [text('on_days'), link(namesOfDays(week), change)],
      datesLine(card),
    ];
  },
};

/** Minutes. */
const LONGEST_PAUSE = 60;

export const MWaitActionTaskItemView: CardKind<TaskElement & { value: number }> = {
  matches: ({ subtype }) => subtype === 'wait',
  icon: 'break',
  title: 'task_break',
  renderBody: ({ value }, card) => [
    [
      text('task_break'),
      link(pauseText(value), async () => {
        const chosen = await askPause(value, LONGEST_PAUSE);
        // A pause of 0 is not stored: it is treated like a dialog that was left without a choice.
        if (chosen) card.change({ value: chosen });
      }),
    ],
  ],
};
