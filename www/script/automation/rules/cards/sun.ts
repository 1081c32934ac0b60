/** The card for sunrise, sunset and twilight, with the minutes before or after, and the earliest or latest time. */
import { el, fill } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { askBy, Picker } from '../../editor/ask';
import { type CardKind, link } from '../../editor/card';
import { timeWheels } from '../../editor/times';
import { getDelay, type RuleEntry, writeAstro } from '../../model/rules';
import type { RulesHome, TodaysSunTimes } from '../home';
import { clock, daysLink } from './times';

/**
 * The names under elements serve both as the events stored in an entry and as the keys of their
 * texts.
 */
export const MTriggerAstroConfig = {
  elements: ['dawn', 'sunrise', 'sunset', 'dusk'],
  earliest: [
    { text: 'no_cutoff', value: 'not_set' },
    { text: 'earliest', value: 'earliest' },
    { text: 'latest', value: 'latest' },
  ],
} as const;

/**
 * Today's time is added in brackets when it is known; until then the name stands alone.
 */
const nameOf = (event: string, times?: TodaysSunTimes): string =>
  times?.[event] ? `${MUI.text(event)} (${times[event]})` : MUI.text(event);

/** Minutes before or after the sun's event. */
const FARTHEST = 120;
/**
 * Every minute from -120 to 120, 241 values in all: index 0 gives -120, index 120 gives 0 and
 * index 240 gives 120.
 */
const OFFSETS = Array.from({ length: 2 * FARTHEST + 1 }, (_, index) => index - FARTHEST);

/**
 * Takes the stored text apart with getDelay() for two dropdowns, and getData() joins their values
 * again with writeAstro(). The fields exist only after render(), so getData() has to come later.
 */
class MTriggerAstroEventPickerView extends Picker<string> {
  private readonly form = new MFormBuilder();

  constructor(
    private readonly astro: string,
    private readonly times?: TodaysSunTimes,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const { event, delay } = getDelay(this.astro);
    const events = MTriggerAstroConfig.elements.map((value) => ({ value, text: nameOf(value, this.times) }));
    const offsets = OFFSETS.map((value) => ({ value, text: String(value) }));
    this.form
      .addDropdown('trigger_astro', text('trigger_astro'), events, event)
      .addDropdown('sunoffset', text('sunoffset'), offsets, delay);
    container.append(this.form.build());
  }
  getData(): string {
    return writeAstro(this.form.getValue('trigger_astro'), Number(this.form.getValue('sunoffset')));
  }
}

type CutOff = Pick<RuleEntry, 'earliest' | 'latest'>;
type CutOffKind = keyof CutOff | 'not_set';
/**
 * If both times are set, the earliest goes first. With only latest: '21:00' the result is
 * 'latest'.
 */
const kindOfCutOff = ({ earliest, latest }: CutOff): CutOffKind =>
  earliest ? 'earliest' : latest ? 'latest' : 'not_set';

/**
 * Edits the kind of limit and its time, held in two fields until getData() builds the result. The
 * wheels are drawn anew whenever the kind changes, while the time outlasts this: switching from
 * earliest to latest keeps it.
 */
class MTriggerAstroEarliestPickerView extends Picker<CutOff> {
  private kind: CutOffKind;
  private time: string;
  private readonly wheels = el('div', { class: 'times' });

  constructor(cutOff: CutOff) {
    super();
    this.kind = kindOfCutOff(cutOff);
    // Noon is merely where the wheels start when the entry has no limit; getData() leaves it out
    // as long as the kind is 'not_set'.
    this.time = cutOff.earliest ?? cutOff.latest ?? '12:00';
  }

  render(container: HTMLElement): void {
    const kinds = MTriggerAstroConfig.earliest.map(({ text: key, value }) => ({ value, text: text(key) }));
    const form = new MFormBuilder().addDropdown('breaking_time', text('type'), kinds, this.kind, (kind) => {
      this.kind = kind as CutOffKind;
      this.draw();
    });
    container.append(form.addCustom(this.wheels).build());
    this.draw();
  }
  getData(): CutOff {
    // Both fields are named even when undefined, so that a change of the entry also clears the one
    // no longer used. Choosing latest at 21:00 gives earliest: undefined and latest: '21:00'.
    const none: Record<keyof CutOff, undefined> = { earliest: undefined, latest: undefined };
    return this.kind === 'not_set' ? (none as CutOff) : { ...none, [this.kind]: this.time };
  }

  private draw(): void {
    const told = (time: string): void => {
      this.time = time;
    };
    // Without a limit the wheels are left out, but their element stays in the form for the next
    // change of kind.
    fill(this.wheels, this.kind !== 'not_set' && timeWheels(this.time, told));
  }
}

export const MRulesTriggerAstroItemView = (home: RulesHome): CardKind<RuleEntry> => {
  // Kept outside the cards, so that once today's times are found, later drawings use them without
  // asking.
  let times: TodaysSunTimes | undefined;
  return {
    matches: ({ astro }) => !!astro,
    icon: 'astro',
    title: 'astro',
    renderBody(entry, card) {
      // After a lost answer, the next change asks again.
      if (!times) {
        void home.sunTimes().then((found) => {
          times = found;
          // Only a found answer may redraw. Redrawing without times would run renderBody() again,
          // which would ask again, and so on without end.
          if (found) card.redraw();
        });
      }
      const { astro = '', days } = entry;
      const { event, delay } = getDelay(astro);
      const change = async (): Promise<void> => {
        const picked = await askBy(new MTriggerAstroEventPickerView(astro, times), {
          title: text('rules_select_astroastroselection'),
        });
        if (picked) card.change({ astro: picked });
      };
      const cutOff = async (): Promise<void> =>
        card.change(await askBy(new MTriggerAstroEarliestPickerView(entry), { title: text('cutoff') }));
      const kind = kindOfCutOff(entry);
      const isOpen = kind === 'not_set';
      return [
        [link(nameOf(event, times), change)],
        [`${text('delay')}:`, link(`${delay > 0 ? '+' : ''}${delay} ${text('mins')}`, change)],
        [link(text(isOpen ? 'no_cutoff' : kind), cutOff), !isOpen && link(clock(entry[kind]!), cutOff)],
        [text('on_days'), daysLink(days, (picked) => card.change({ days: picked }))],
      ];
    },
  };
};
