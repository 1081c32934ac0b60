/** A part of an automation, such as "if" or "then": its entries as cards, and a way to add more. */
import { XC } from '../../core/host';
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { type Child, el } from '../../ui/dom';
import { duration } from '../../ui/fade';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';
import { isReadable } from '../model/readable';
import { askOne } from './ask';
import { type CardHolder, type CardKind, MBaseTaskItemView } from './card';
import type { Entries, Entry } from './entries';

/** Something that can be added. */
export interface ElementKind {
  /** Its name in the settings that offer it. */
  value: string;
  icon: string;
  text: Child;
  /** One or more new entries; nothing when the user has changed their mind, or there is nothing to add. */
  create: () => Created | Promise<Created>;
}
type Created = Entry | Entry[] | null | undefined;

/** Editors list what can be added in tables. The picture is one of the folder "taskmanager". */
export type ElementRow<N extends string> = [
  value: N,
  icon: string,
  label: TextKey | (() => Child),
  create: ElementKind['create'],
];

export const elementsOf = <N extends string>(
  rows: readonly ElementRow<N>[],
  isOffered: (value: N) => unknown,
): ElementKind[] =>
  rows
    .filter(([value]) => isOffered(value))
    .map(([value, icon, label, create]) => ({
      value,
      icon: `taskmanager/${icon}.png`,
      text: typeof label === 'string' ? text(label) : label(),
      create,
    }));

export interface ContainerConfig {
  /** Names the picture and the text: "if", "and", "then", "condition", "then-always" … */
  kind: string;
  title?: Child;
  entries: Entries;
  cards: readonly CardKind[];
  elements: () => readonly ElementKind[];
  /** Asks which element to add. */
  question: TextKey;
  /** Names the entries where there are none: "You have no … yet". */
  empty?: TextKey;
  /** What a button below the entries says, which adds more. */
  addText?: TextKey;
  isSortable?: boolean;
  /** Stands between two cards: a word, or a link that changes it. Called with the place of the second one. */
  between?: (index: number) => Child;
}

/** Entries that no kind of the editor matches stay as they are. */
const MUnknownTaskItemView: CardKind = {
  icon: 'unknown',
  title: 'unknown_element',
  renderBody: () => [[text('unknown_element_text')]],
};

/** A header with its picture, and the place for what belongs below it. */
export function frame(kind: string, title: Child = text(kind), ...buttons: Child[]): [HTMLElement, HTMLElement] {
  const header = el('header', null, picture(`taskmanager/${kind}.png`), el('h2', null, title), ...buttons);
  const body = el('div', { class: 'task-container-body' });
  return [el('section', { class: 'task-container', 'data-kind': kind }, header, body), body];
}

export class Container extends View implements CardHolder {
  private body!: HTMLElement;
  private cards: MBaseTaskItemView[] = [];

  constructor(readonly config: ContainerConfig) {
    super();
  }
  get isSortable(): boolean {
    return !!this.config.isSortable;
  }

  render(place: HTMLElement): void {
    const { kind, title, elements, addText } = this.config;
    const add = el('div', { class: 'add', 'aria-label': String(text('add')) }, picture('taskmanager/add.png'));
    const [section, body] = frame(kind, title, elements().length > 0 && tap(add, () => void this.addElement()));
    this.body = body;
    if (addText) {
      const button = new MFormBuilder().addButton(`add-${kind}`, text(addText), null, () => void this.addElement());
      section.append(button.build());
    }
    place.append(section);
    this.scope.onEnd(() => {
      for (const card of this.cards) card.scope.end();
    });
    this.loadElements();
  }

  /** Shows the entries as they are now. A card whose entry is the same stays, with all that it has loaded. */
  loadElements(): void {
    const known = [...this.cards];
    this.cards = this.config.entries.all().map((entry) => {
      const same = JSON.stringify(entry);
      const index = known.findIndex((card) => JSON.stringify(card.entry) === same);
      return index < 0 ? this.cardFor(entry) : known.splice(index, 1)[0]!;
    });
    this.draw(known);
  }

  problems(): string[] {
    return this.cards.flatMap((card) => card.validate());
  }

  /** Lets the user choose what to add, and shows it. */
  async addElement(): Promise<void> {
    const { question, entries } = this.config;
    const elements = this.config.elements();
    const isOne = elements.length === 1;
    const chosen = isOne ? elements[0]!.value : await askOne([...elements], { title: text(question), search: false });
    const created = await elements.find(({ value }) => value === chosen)?.create();
    if (this.scope.ended || !created) return;
    for (const entry of [created].flat()) entries.put(entry);
    this.loadElements();
    this.scrollToEndOfContainer();
  }
  private scrollToEndOfContainer(): void {
    this.cards.at(-1)?.element.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  }

  // Called by the cards, also by one that was removed while a picker of its was open: then nothing happens.

  change(card: MBaseTaskItemView, entry: Entry): void {
    const index = this.cards.indexOf(card);
    if (index >= 0) this.config.entries.put(entry, index);
  }
  replace(card: MBaseTaskItemView, entry: Entry): void {
    this.change(card, entry);
    this.loadElements();
  }
  remove(card: MBaseTaskItemView): void {
    const index = this.cards.indexOf(card);
    if (index < 0) return;
    this.config.entries.remove(index);
    this.loadElements();
  }
  move(card: MBaseTaskItemView, by: 1 | -1): void {
    this.config.entries.move(this.cards.indexOf(card), by);
    this.loadElements();
  }

  private cardFor(entry: Entry): MBaseTaskItemView {
    if (!isReadable(entry)) return new MBaseTaskItemView(this, MUnknownTaskItemView, entry);
    try {
      const kind = this.config.cards.find(({ matches }) => !matches || matches(entry));
      return new MBaseTaskItemView(this, kind ?? MUnknownTaskItemView, entry);
    } catch (error) {
      // Another writer has left out what the card needs: the rest can be edited all the same.
      XC.debugf(`An entry can't be shown: ${error}`, 'warn');
      return new MBaseTaskItemView(this, MUnknownTaskItemView, entry);
    }
  }

  private draw(gone: MBaseTaskItemView[]): void {
    const { body, cards } = this;
    const before = new Map(cards.map(({ element }) => [element, placeOf(element)]));
    const shown = cards.flatMap(({ element }, index) => [...this.wordBefore(index), element]);
    for (const card of gone) card.leave();
    const focused = document.activeElement;
    const { empty } = this.config;
    const rest = cards.length || !empty ? [] : [this.invitation(empty)];
    body.replaceChildren(...shown, ...rest, ...gone.map(({ element }) => element));
    if (focused instanceof HTMLElement && body.contains(focused)) focused.focus({ preventScroll: true });
    for (const [element, place] of before) glide(element, place);
  }

  private wordBefore(index: number): HTMLElement[] {
    const { between } = this.config;
    return between && index > 0 ? [el('p', { class: 'task-or' }, between(index))] : [];
  }

  /** An empty part says what it is for, and a tap on it begins. */
  private invitation(empty: TextKey): HTMLElement {
    const { elements } = this.config;
    const info = el('p', { class: 'task-empty' }, text('t_info_no_rule_element', text(empty)));
    return elements().length ? tap(info, () => void this.addElement()) : info;
  }
}

const placeOf = (element: Element): number | null => (element.isConnected ? element.getBoundingClientRect().top : null);

/** A card that has moved is seen to move. */
function glide(element: HTMLElement, from: number | null): void {
  const way = from === null ? 0 : from - element.getBoundingClientRect().top;
  const lasting = duration();
  if (!way || !lasting || !element.animate) return;
  element.animate({ transform: [`translateY(${way}px)`, 'none'] }, { duration: lasting, easing: 'ease-out' });
}

type Place = readonly [place: { addElement(): Promise<void> }, icon: string, label: TextKey];
/** Asks where to add something, and then what. The pictures are those of the folder "taskmanager". */
export async function addTo(places: readonly Place[], title: Child = ''): Promise<void> {
  const list = places.map(([value, icon, label]) => ({ value, icon: `taskmanager/${icon}.png`, text: text(label) }));
  await (await askOne(list, { title }))?.addElement();
}
