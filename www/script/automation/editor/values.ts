/**
 * The one control for a value of a command or state. What it looks like says the descriptor: colours, one of several
 * values, or a range with its step.
 */
import type { DeviceInfo } from '../../core/records';
import { MColorPaletteView, MSliderView } from '../../ui/controls';
import { type Child, el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import type { Offer } from '../model/offers';
import { type MSensorTexts, wordOf } from '../model/texts';
import { coloursOf, including, optionsOf, type Range, rangeOf, stepOf } from '../model/values';

/** The device whose values they are, and how this editor names them. */
export interface Naming {
  info: DeviceInfo;
  texts: typeof MSensorTexts;
}

interface ValueField extends Naming {
  label: Child;
  value: unknown;
  told: (value: unknown) => void;
}

/** Drives have one stored position. */
const valueIsSet = ({ ref }: Offer): boolean => ref.value === 'gotoP';

/** Nothing for a command without a value. */
export function valueField(offer: Offer, field: ValueField): HTMLElement | null {
  if (valueIsSet(offer)) return null;
  const colours = coloursOf(offer.ref.value, offer.ref.options);
  if (colours) return palette(colours, field);
  const options = optionsOf(offer);
  if (options) return choice(offer, options, field);
  const range = rangeOf(offer.ref.extMeta);
  return range && labelled(field.label, slider(offer, range, field));
}

function palette({ colours, isHex }: NonNullable<ReturnType<typeof coloursOf>>, field: ValueField): HTMLElement {
  const place = el('div', { class: 'value-colours' });
  new MColorPaletteView()
    .colorList(colours.map((colour) => (isHex ? `#${colour}` : colour)))
    .hexFormat(isHex)
    .setColor(String(field.value ?? ''))
    .onCallback((colour) => field.told(colour.replace('#', '')))
    .render(place);
  return place;
}

function choice(
  offer: Offer,
  options: readonly unknown[],
  { info, texts, label, value, told }: ValueField,
): HTMLElement {
  const list = options.map((option) => ({ value: String(option), text: texts.event(offer, option, info) }));
  return new MFormBuilder().addDropdown('event_option', label, list, String(value ?? ''), told).build();
}

/** Larger ranges are also typed: a finger can't hit each of their steps. */
const TYPED_FROM = 200;

function slider(offer: Offer, offered: Range, { info, texts, label, value, told }: ValueField): HTMLElement {
  const place = el('div', { class: 'value-slider' });
  const unit = texts.unit(offer, value);
  const { min, max } = including(offered, value);
  const control = new MSliderView().setRange(min, max).setStep(stepOf(offer)).setValue(Number(value));
  if (max - min < TYPED_FROM) control.showValue(unit);
  else control.showInputValue(unit);
  const off = wordOf(info, offer.ref.value, 0);
  if (off) control.setTextValueMapping({ 0: off });
  control.setLabel(String(label ?? text('value')));
  control.setCallback(told, told).render(place);
  return place;
}

const labelled = (label: Child, content: HTMLElement): HTMLElement =>
  el('div', { class: 'field' }, label && el('label', null, label), content);
