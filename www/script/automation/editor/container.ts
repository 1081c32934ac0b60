/** A part of an automation, such as "if" or "then": its entries as cards, and a way to add more. */
import { XC } from '../../core/host';
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { type Child, el } from '../../ui/dom';
import { duration } from '../../ui/fade';
import { text } from '../../ui/markup';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';
import { isReadable } from '../model/readable';
import { askOne } from './ask';
import { Card, type CardHolder, type CardKind } from './card';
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
  empty: TextKey;
  isSortable?: boolean;
  /** Stands between two cards: a word, or a link that changes it. Called with the place of the second one. */
  between?: (index: number) => Child;
}

/** Entries that no kind of the editor matches stay as they are. */
const UNKNOWN: CardKind = {
  icon: 'unknown',
  title: 'unknown_element',
  lines: () => [[text('unknown_element_text')]],
};

/** A header with its picture, and the place for what belongs below it. */
export function frame(kind: string, title: Child = text(kind), ...buttons: Child[]): [HTMLElement, HTMLElement] {
  const header = el('header', null, picture(`taskmanager/${kind}.png`), el('h2', null, title), ...buttons);
  const body = el('div', { class: 'task-container-body' });
  return [el('section', { class: 'task-container', 'data-kind': kind }, header, body), body];
}

export class Container extends View implements CardHolder {
  private body!: HTMLElement;
  private cards: Card[] = [];

  constructor(readonly config: ContainerConfig) {
    super();
  }
  get isSortable(): boolean {
    return !!this.config.isSortable;
  }

  render(place: HTMLElement): void {
    const { kind, title, elements } = this.config;
    const add = el('div', { class: 'add', 'aria-label': String(text('add')) }, picture('taskmanager/add.png'));
    const [section, body] = frame(kind, title, elements().length > 0 && tap(add, () => void this.add()));
    this.body = body;
    place.append(section);
    this.scope.onEnd(() => {
      for (const card of this.cards) card.scope.end();
    });
    this.load();
  }

  /** Shows the entries as they are now. A card whose entry is the same stays, with all that it has loaded. */
  load(): void {
    const known = [...this.cards];
    this.cards = this.config.entries.all().map((entry) => {
      const same = JSON.stringify(entry);
      const index = known.findIndex((card) => JSON.stringify(card.entry) === same);
      return index < 0 ? this.cardFor(entry) : known.splice(index, 1)[0]!;
    });
    this.draw(known);
  }

  problems(): string[] {
    return this.cards.flatMap((card) => card.problems());
  }

  /** Lets the user choose what to add, and shows it. */
  async add(): Promise<void> {
    const { question, entries } = this.config;
    const elements = this.config.elements();
    const isOne = elements.length === 1;
    const chosen = isOne ? elements[0]!.value : await askOne([...elements], { title: text(question), search: false });
    const created = await elements.find(({ value }) => value === chosen)?.create();
    if (this.scope.ended || !created) return;
    for (const entry of [created].flat()) entries.put(entry);
    this.load();
    this.cards.at(-1)?.element.scrollIntoView({ behavior: 'smooth', block: 'nearest' });
  }

  // Called by the cards, also by one that was removed while a picker of its was open: then nothing happens.

  change(card: Card, entry: Entry): void {
    const index = this.cards.indexOf(card);
    if (index >= 0) this.config.entries.put(entry, index);
  }
  replace(card: Card, entry: Entry): void {
    this.change(card, entry);
    this.load();
  }
  remove(card: Card): void {
    const index = this.cards.indexOf(card);
    if (index < 0) return;
    this.config.entries.remove(index);
    this.load();
  }
  move(card: Card, by: 1 | -1): void {
    this.config.entries.move(this.cards.indexOf(card), by);
    this.load();
  }

  private cardFor(entry: Entry): Card {
    if (!isReadable(entry)) return new Card(this, UNKNOWN, entry);
    try {
      const kind = this.config.cards.find(({ matches }) => !matches || matches(entry));
      return new Card(this, kind ?? UNKNOWN, entry);
    } catch (error) {
      // Another writer has left out what the card needs: the rest can be edited all the same.
      XC.debugf(`An entry can't be shown: ${error}`, 'warn');
      return new Card(this, UNKNOWN, entry);
    }
  }

  private draw(gone: Card[]): void {
    const { body, cards } = this;
    const before = new Map(cards.map(({ element }) => [element, placeOf(element)]));
    const shown = cards.flatMap(({ element }, index) => [...this.wordBefore(index), element]);
    for (const card of gone) card.leave();
    const focused = document.activeElement;
    const rest = cards.length ? [] : [this.invitation()];
    body.replaceChildren(...shown, ...rest, ...gone.map(({ element }) => element));
    if (focused instanceof HTMLElement && body.contains(focused)) focused.focus({ preventScroll: true });
    for (const [element, place] of before) glide(element, place);
  }

  private wordBefore(index: number): HTMLElement[] {
    const { between } = this.config;
    return between && index > 0 ? [el('p', { class: 'task-or' }, between(index))] : [];
  }

  /** An empty part says what it is for, and a tap on it begins. */
  private invitation(): HTMLElement {
    const { empty, elements } = this.config;
    const info = el('p', { class: 'task-empty' }, text('t_info_no_rule_element', text(empty)));
    return elements().length ? tap(info, () => void this.add()) : info;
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

/** For a page's floating button: asks where to add something, and then what. */
export async function addTo(containers: readonly Container[]): Promise<void> {
  const places = containers.map((container) => {
    const { kind, title = text(kind) } = container.config;
    return { value: container, icon: `taskmanager/${kind}.png`, text: title };
  });
  const chosen = places.length > 1 ? await askOne(places, { title: text('rules_select_condition') }) : containers[0];
  await chosen?.add();
}
