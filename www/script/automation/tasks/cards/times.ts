/** Cards for times of day, the sun, spans of time and pauses. */
import type { TaskElement } from '../../../../modules/taskmanager';
import type { TextKey } from '../../../texts/keys';
import type { Child } from '../../../ui/dom';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askOne } from '../../editor/ask';
import { type Card, type CardKind, link } from '../../editor/card';
import { askDate, dateText, isOpenDate } from '../../editor/dates';
import { askNumber } from '../../editor/numbers';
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

const isTurned = ({ start, end }: Pick<Dated, Day>): boolean => !isOpenDate(start) && !isOpenDate(end) && start > end;
const warnIfTurned = (dates: Pick<Dated, Day>): boolean => {
  if (isTurned(dates)) MNoty.warning(text('start_date_end_date_contradiction'));
  return isTurned(dates);
};

function dateLink(card: Card<Dated>, day: Day): Child {
  const { entry } = card;
  const change = async (): Promise<void> => {
    const picked = await askDate(entry[day], { title: text('rules_select_timertimeselection') });
    if (picked && !warnIfTurned({ ...entry, [day]: picked })) card.change({ [day]: picked });
  };
  return link(!isTurned(entry) && dateText(entry[day], text(OPEN[day])), change);
}
const datesLine = <E extends Dated>(card: Card<E>): Child[] => {
  const dated = card as unknown as Card<Dated>;
  return [dateLink(dated, 'start'), text('till'), dateLink(dated, 'end')];
};
/** A stored task may have been wrong all the time. */
const start = <E extends Dated>({ entry }: Card<E>): void => void warnIfTurned(entry);

export const timeCard: CardKind<Timer> = {
  matches: ({ type }) => type === 'timer',
  icon: 'time',
  title: 'stimer',
  start,
  lines({ time, week, op }, card) {
    const change = async (): Promise<void> => card.change({ ...(await askTimes({ time, week, op })) });
    const compared = op === '>=' || op === '<=' ? `${text(op)} ` : '';
    return [[link(`${compared}${time}`, change)], [text('on_days'), link(namesOfDays(week), change)], datesLine(card)];
  },
};

const FARTHEST = 60;

export const sunCard: CardKind<Sun> = {
  matches: ({ type }) => type === 'astro',
  icon: 'astro',
  title: 'astro',
  start,
  lines({ astro, delay, week }, card) {
    const title = text('rules_select_astroastroselection');
    const changeEvent = async (): Promise<void> => {
      const list = (['sunrise', 'sunset'] as const).map((value) => ({ value: value as string, text: text(value) }));
      card.change({ astro: (await askOne(list, { title, current: astro })) ?? astro });
    };
    const changeDelay = async (): Promise<void> => {
      const range = [-FARTHEST, FARTHEST] as const;
      const chosen = await askNumber(delay, { title: text('sunoffset'), range, unit: text('minutes').toString() });
      if (chosen !== undefined) card.change({ delay: chosen });
    };
    const changeDays = async (): Promise<void> => card.change({ ...(await askTimes({ week })) });
    return [
      [link(text(astro === 'sunset' ? 'sunset' : 'sunrise'), changeEvent)],
      [`${text('delay')}:`, link(String(delay ?? 0), changeDelay), text('minutes')],
      [text('on_days'), link(namesOfDays(week), changeDays)],
      datesLine(card),
    ];
  },
};

export const spanCard: CardKind<Span> = {
  matches: ({ type }) => type === 'timespan',
  icon: 'timespan',
  title: 'timespan',
  start,
  lines({ startTime, endTime, week }, card) {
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

export const pauseCard: CardKind<TaskElement & { value: number }> = {
  matches: ({ subtype }) => subtype === 'wait',
  icon: 'break',
  title: 'task_break',
  lines: ({ value }, card) => [
    [
      link(pauseText(value), async () => {
        const chosen = await askPause(value, LONGEST_PAUSE);
        if (chosen) card.change({ value: chosen });
      }),
    ],
  ],
};
