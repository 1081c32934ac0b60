/** The one way to draw a record as a row, tile or tab; the element keeps its record. */
import { type Child, el, fill } from '../dom';
import { MUI } from '../mui';
import { stateWord } from '../spoken';

/** What lists show. Callers add fields of their own and get the whole record back when it is tapped. */
export interface Item {
  text?: Child;
  subtext?: Child;
  icon?: string;
  // biome-ignore lint/suspicious/noExplicitAny: the fields are the caller's own.
  [field: string]: any;
}

const records = new WeakMap<Element, Item>();

export const itemOf = <T extends Item>(row: Element): T => records.get(row) as T;

/** A picture by its path in the theme's folder; a full address stays as it is. */
export const pictureOf = (path: string): string => (/^(\.?\/|images\/|[a-z]+:)/i.test(path) ? path : MUI.icon(path));

export const picture = (path: string, className = 'picture'): HTMLImageElement =>
  el('img', { class: className, src: pictureOf(path), alt: '' });

interface RowLook {
  class: string;
  tag?: 'li' | 'div';
  /** What follows the texts: an arrow, a state, a button. */
  after?: Child[];
}

export function drawRow(item: Item, look: RowLook): HTMLElement {
  const texts = el('span', { class: 'texts' });
  const row = el(look.tag ?? 'li', { class: look.class }, texts);
  if (item.icon) setPicture(row, item.icon);
  drawTexts(texts, item);
  for (const child of look.after ?? []) if (child instanceof Node) row.append(child);
  records.set(row, item);
  return row;
}

function drawTexts(place: HTMLElement, { text, subtext }: Item): void {
  fill(place, el('span', { class: 'text' }, text), subtext !== undefined && el('span', { class: 'subtext' }, subtext));
}

/** Changes what a row shows and keeps; the element stays. */
export function updateRow(row: HTMLElement, change: Item): void {
  const item = { ...itemOf(row), ...change };
  records.set(row, item);
  const texts = row.querySelector<HTMLElement>('.texts');
  if (texts && ('text' in change || 'subtext' in change)) drawTexts(texts, item);
  if (change.icon !== undefined) setPicture(row, change.icon);
}

export function setPicture(row: HTMLElement, path: string, spinning = false): void {
  let image = row.querySelector<HTMLImageElement>('img.picture');
  if (!image) {
    image = picture(path);
    row.prepend(image);
  }
  image.src = pictureOf(path);
  image.alt = stateWord(path);
  image.classList.toggle('spin', spinning);
}

/** Marks the one that is chosen among several, also for who can't see its look. */
export function markChosen(row: HTMLElement, look: string, isChosen: boolean): void {
  row.classList.toggle(look, isChosen);
  row.ariaCurrent = isChosen ? 'true' : null;
}

/** Values from attributes, texts and records meet here: 3 and "3" are the same choice. */
export const sameValue = (a: unknown, b: unknown): boolean => String(a ?? '') === String(b ?? '') && a !== undefined;
