/** The picker for what a device reports or does: one event, state or command, with its value. */
import { el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import type { Chosen as Command } from '../model/command-values';
import type { Offer, Use } from '../model/offers';
import type { Watch } from '../model/rule-triggers';
import { hasHysteresis } from '../model/task-triggers';
import { commandParts, getCommandExt, optionsOf, type Part, type Range, rangeOf } from '../model/values';
import { askBy, Picker, type Question } from './ask';
import { type HysteresisField, hysteresisField, type Threshold } from './hysteresis';
import { type Naming, valueField } from './values';

/** What is picked. Commands have no operator. */
interface Picked extends Partial<Watch> {
  priority?: boolean;
}

interface Choosing extends Naming {
  offers: readonly Offer[];
  /** The comparison with which a threshold begins. */
  operator?: Threshold['operator'];
  /** The hysteresis with which a trigger begins that gets one; without it there is no such choice. */
  hysteresis?: number;
  /** Whether the device has commands that go before others. */
  hasPriority?: boolean;
}

const OPERATORS = ['>=', '<='] as const;

export class MEventPicker extends Picker<Picked> {
  private readonly picked: Picked;
  private readonly area = el('div', { class: 'value-area' });
  private hysteresis: HysteresisField | null = null;

  constructor(
    picked: Picked,
    private readonly use: Use,
    private readonly choosing: Choosing,
  ) {
    super();
    this.picked = structuredClone(picked);
  }

  render(container: HTMLElement): void {
    const { picked, choosing, use } = this;
    const list = choosing.offers.map((offer) => ({ value: offer.ref.value, text: this.nameOf(offer) }));
    const form = new MFormBuilder();
    form.addDropdown('trigger_event', text(use), list, picked.event, (event) => this.choose(event));
    if (choosing.hasPriority) {
      const callback = (on: boolean): void => {
        picked.priority = on;
      };
      form.addSwitch({ name: 'priority', label: text('priority'), value: picked.priority, callback });
    }
    container.append(form.addCustom(this.area).build());
    this.draw();
  }
  getData(): Picked {
    return structuredClone(this.picked);
  }

  private nameOf(offer: Offer): string {
    const { texts, info } = this.choosing;
    return this.use === 'action' ? texts.action(offer, undefined, info, true) : texts.channel(offer, true, info);
  }

  /** What was stored stays until something else is chosen, which then begins with a value of its own. */
  private choose(event: string): void {
    const { picked } = this;
    picked.event = event;
    delete picked.value;
    delete picked.operator;
    delete picked.hyst;
    this.draw();
  }

  private get offer(): Offer | undefined {
    return this.choosing.offers.find(({ ref }) => String(ref.value) === String(this.picked.event));
  }
  /** States with a range are compared; others are what they are. */
  private rangeToCompare(offer: Offer): Range | null {
    return this.use === 'action' || optionsOf(offer) ? null : rangeOf(offer.ref.extMeta);
  }
  private threshold(): Threshold {
    const { operator, value } = this.picked;
    const compared = OPERATORS.find((known) => known === operator);
    return { operator: compared ?? this.choosing.operator ?? '>=', value: Number(value) };
  }

  private draw(): void {
    const { offer, picked, area } = this;
    fill(area);
    if (!offer) return;
    picked.value ??= getCommandExt(offer);
    const range = this.rangeToCompare(offer);
    if (this.use !== 'action') picked.operator = range ? this.threshold().operator : '=';
    this.hysteresis = range && this.hysteresisFor(offer, range);
    fill(area, range && this.operator(), ...this.values(offer), this.hysteresis?.element);
  }

  private operator(): HTMLElement {
    const list = OPERATORS.map((value) => ({ value, text: text(value) }));
    const told = (operator: Threshold['operator']): void => {
      this.picked.operator = operator;
      this.hysteresis?.follow();
    };
    return new MFormBuilder().addDropdown('event_operator', text('operator'), list, this.picked.operator, told).build();
  }

  private values(offer: Offer): (HTMLElement | null)[] {
    const { picked, choosing } = this;
    const parts = commandParts(offer) as Offer[];
    if (parts.length) return this.parts(parts);
    const told = (value: unknown): void => {
      // A slider that was only touched tells its value as well.
      if (String(value) === String(picked.value)) return;
      picked.value = value;
      this.hysteresis?.follow();
    };
    // Thresholds are for what is compared; how far a command goes stands right below its name.
    const label = this.use === 'action' && !optionsOf(offer) ? null : text('value');
    return [valueField(offer, { ...choosing, label, value: picked.value, told })];
  }

  /** Each part is kept with its name. */
  private parts(parts: readonly Offer[]): (HTMLElement | null)[] {
    const { picked, choosing } = this;
    const held = Array.isArray(picked.value) ? (picked.value as Part[]) : [];
    const values = parts.map(({ ref }, index): Part => ({ ...held[index], value: ref.value }));
    picked.value = values;
    return parts.map((part, index) => {
      const value = values[index]!;
      value.ext ??= getCommandExt(part);
      const told = (changed: unknown): void => {
        value.ext = changed;
      };
      return valueField(part, { ...choosing, label: text(part.ref.value), value: value.ext, told });
    });
  }

  private hysteresisFor(offer: Offer, range: Range): HysteresisField | null {
    const { picked, choosing, use } = this;
    const { hysteresis: first, texts } = choosing;
    const canGoBack = !offer.cloud && hasHysteresis(offer.ref.value, this.threshold().operator);
    if (use !== 'trigger' || first === undefined || !canGoBack) return null;
    return hysteresisField({
      range,
      first,
      unit: texts.unit(offer, picked.value),
      distance: picked.hyst,
      threshold: () => this.threshold(),
      told: (distance) => {
        picked.hyst = distance;
      },
    });
  }
}

/** What a trigger or condition waits for, as `readWatch` gives it. */
export async function askWatch(
  watch: Watch,
  use: 'trigger' | 'condition',
  { title = text('rules_select_triggerdevicedevice'), ok, ...choosing }: Choosing & Partial<Question>,
): Promise<Watch | undefined> {
  return (await askBy(new MEventPicker(watch, use, choosing), { title, ok })) as Watch | undefined;
}

/** A command with its value, as `readAction` gives it. */
export async function askCommand(
  { value: event, ext: value, priority }: Command,
  { title = text('rules_select_actiontype'), ok = text('apply_state'), ...choosing }: Choosing & Partial<Question>,
): Promise<Command | undefined> {
  const picked = await askBy(new MEventPicker({ event, value, priority }, 'action', choosing), { title, ok });
  return picked && JSON.parse(JSON.stringify({ value: picked.event, ext: picked.value, priority: picked.priority }));
}
