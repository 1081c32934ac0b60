/** Cards for times: a time of day, a span of it, and a pause. */
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { askBy, Picker } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { MRulesDayPickerView, MRulesTimePickerView } from '../../editor/times';
import { MRules } from '../../model/rule-model';
import type { RuleAction, RuleEntry } from '../../model/rules';
import { EVERY_DAY } from '../../model/tasks';

/**
 * Takes any stored spelling as it stands: "7:30" isn't padded to "07:30" here.
 */
export const clock = (time: string): string => `${time} ${MUI.text('oclock')}`;

/**
 * An entry without days reads, and opens the picker, as if every day were chosen. The default
 * isn't written to the entry: `told` runs only after a pick, and a dismissed picker changes
 * nothing.
 */
export const daysLink = (days: string | undefined = EVERY_DAY, told: (days: string) => void): HTMLElement =>
  link(MRules.getDaysText(days), async () => {
    const picked = await MRulesDayPickerView(days);
    if (picked) told(picked);
  });

export const MRulesTriggerTimeItemView: CardKind<RuleEntry> = {
  // A time of day is a plain string, while a span is an object with two ends. That difference
  // alone decides between this card and the one for spans.
  matches: ({ time }) => typeof time === 'string',
  icon: 'time',
  title: 'time',
  // A dismissed picker gives nothing, and the old time is then passed to `change` again, so `time`
  // can't become undefined.
  renderBody: ({ time, days }, card) => [
    [link(clock(String(time)), async () => card.change({ time: (await MRulesTimePickerView(String(time))) ?? time }))],
    [text('on_days'), daysLink(days, (picked) => card.change({ days: picked }))],
  ],
};

/**
 * What is left of an entry's `time` once the plain string and undefined are taken away: the object
 * with `from`, `until` and `days`.
 */
type Span = Exclude<RuleEntry['time'], string | undefined>;

/** Other writers store "7:30". */
const digitsOf = (time: string): number => Number(time.replace(':', ''));

/** A span of time doesn't reach past midnight. */
export const MRulesConditionTimespanItemView: CardKind<RuleEntry> = {
  matches: ({ time }) => typeof time === 'object',
  icon: 'time',
  title: 'time',
  renderBody(entry, card) {
    const span = entry.time as Span;
    const end = (name: 'from' | 'until'): HTMLElement =>
      link(clock(span[name]), async () => {
        const picked = await MRulesTimePickerView(span[name]);
        if (!picked) return;
        // The new end is tried in a copy, so a refused span leaves the entry as it was. Numbers
        // are compared because text would put "7:30" after "16:20"; as 730 and 1620 they stand in
        // order. Equal ends are accepted.
        const time = { ...span, [name]: picked };
        if (digitsOf(time.from) > digitsOf(time.until)) return MNoty.info(text('t_err_timespan'));
        card.change({ time });
      });
    // The days of a span lie inside `time`, not beside it as with a time of day, so the whole
    // object is written with both ends kept.
    return [
      [text('between'), end('from'), text('and').toString().toLocaleLowerCase(), end('until')],
      [text('on_days'), daysLink(span.days, (days) => card.change({ time: { ...span, days } }))],
    ];
  },
};

// Pauses

const MINUTE = 60;

/** "1 minutes 30 seconds": from a minute on, in whole seconds. */
export function durationText(milliseconds: number): string {
  const exact = milliseconds / 1000;
  const whole = Math.round(exact);
  // Rounding comes first, so seconds can't read 60: 119600 ms is 119.6 s, rounded to 120, which
  // gives 2 minutes and 0 seconds. 59600 ms rounds to 60 and reads as one minute.
  const [minutes, seconds] = [Math.floor(whole / MINUTE), whole % MINUTE];
  // Under a minute the unrounded value is shown: 1500 ms reads 1.5.
  if (!minutes) return `${exact} ${text('seconds')}`;
  if (whole === MINUTE) return `1 ${text('minute')}`;
  return `${minutes} ${text('minutes')}${seconds ? ` ${seconds} ${text('seconds')}` : ''}`;
}

/**
 * In seconds, like all that the picker handles; entries store milliseconds.
 */
const LONGEST = 3600;

class PausePicker extends Picker<number> {
  constructor(private seconds: number) {
    super();
  }
  private readonly form = new MFormBuilder();

  render(container: HTMLElement): void {
    const range = { name: 'pause', from: 1, to: LONGEST, step: 1, unit: 's', centerText: true };
    container.append(this.form.addInputRange({ ...range, value: this.seconds }).build());
  }
  getData(): number {
    return Number(this.form.getValue('pause'));
  }
}

export const MRulesActionBreakItemView: CardKind<RuleAction> = {
  // Compared with undefined, because a delay of 0 is a pause too.
  matches: ({ delay }) => delay !== undefined,
  icon: 'break',
  title: 'task_break',
  renderBody: ({ delay = 0 }, card) => [
    [
      text('task_break'),
      link(durationText(delay), async () => {
        const seconds = await askBy(new PausePicker(delay / 1000), { title: text('rules_select_break') });
        // Nothing chosen, or 0, keeps the old delay. Rounding keeps the stored milliseconds whole.
        if (seconds) card.change({ delay: Math.round(seconds * 1000) });
      }),
    ],
  ],
};
