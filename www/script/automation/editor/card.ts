/**
 * A card shows one entry as a few lines that read like a sentence; its words in colour are what can be changed. Editors
 * describe their cards in a table of kinds.
 */
import { ellipsize } from '../../core/format';
import { Scope } from '../../core/scope';
import type { TextKey } from '../../texts/keys';
import { type Child, el, fill } from '../../ui/dom';
import { fadeOut } from '../../ui/fade';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { tap } from '../../ui/touch';
import { picture, pictureOf } from '../../ui/widgets';
import { hexColour } from '../model/values';
import type { Entry } from './entries';

export interface CardKind<E extends Entry = Entry> {
  /** The first kind of a table that matches shows the entry; without it, it matches every one. */
  matches?(entry: E): boolean;
  /** A picture of the folder "taskmanager". */
  icon: string;
  title: TextKey;
  /** Where picture and title depend on the entry. */
  look?(entry: E): { icon?: string; title?: Child };
  /** Each line holds texts and links. Drawn anew after each change. */
  renderBody(entry: E, card: MBaseTaskItemView<E>): Child[][];
  /** Runs once for each card, for what its lines have to ask for. It ends with the card's scope. */
  start?(card: MBaseTaskItemView<E>): void;
  /** What keeps the entry from being saved. */
  validateData?(entry: E, card: MBaseTaskItemView<E>): Child[];
  /** Neither moved nor deleted by its own buttons. */
  isFixed?: boolean;
  /** Only deleted by its own buttons. */
  staysInPlace?: boolean;
}

/** What a card needs of its container. */
export interface CardHolder {
  change(card: MBaseTaskItemView, entry: Entry): void;
  /** The entry may be of another kind now, and gets a new card. */
  replace(card: MBaseTaskItemView, entry: Entry): void;
  remove(card: MBaseTaskItemView): void;
  move(card: MBaseTaskItemView, by: 1 | -1): void;
  readonly isSortable: boolean;
}

type Change<E> = { [field in keyof E]?: E[field] | undefined };

export class MBaseTaskItemView<E extends Entry = Entry> {
  readonly scope = new Scope();
  readonly element = el('article', { class: 'task-item' });
  private readonly icon = picture('taskmanager/unknown.png', 'type');
  private readonly title = el('h3');
  private readonly body = el('div', { class: 'task-item-body' });

  constructor(
    private readonly holder: CardHolder,
    readonly kind: CardKind<E>,
    private current: E,
  ) {
    const header = el('header', null, this.icon, this.title, this.renderButtons(), this.folder());
    this.element.append(header, el('div', { class: 'task-item-fold' }, this.body));
    this.redraw();
    kind.start?.(this);
  }

  get entry(): E {
    return this.current;
  }

  /** Changes some fields; those that become undefined go. Nothing, as a picker gives it when left, changes nothing. */
  change(fields: Change<E> | undefined): void {
    if (!fields) return;
    this.current = JSON.parse(JSON.stringify({ ...this.current, ...fields }));
    this.holder.change(this, this.current);
    this.redraw();
  }
  /** Another entry takes this one's place, such as that of another device. */
  replace(entry: Entry | undefined): void {
    if (entry) this.holder.replace(this, entry);
  }

  redraw(): void {
    if (this.scope.ended) return;
    const { kind, current } = this;
    this.updateType();
    fill(this.body, ...kind.renderBody(current, this).map((line) => el('p', { class: 'preline' }, ...spaced(line))));
    this.updateTitle();
  }
  /** Covers the card while it loads what a picker will offer. */
  busy<T>(work: () => Promise<T>): Promise<T> {
    return busy(null, work, this.element);
  }

  /** "Pause: …" for each problem. */
  validate(): string[] {
    const found = this.kind.validateData?.(this.current, this) ?? [];
    return found.map((problem) => `${plain(this.look.title)}: ${plain(problem)}`);
  }

  private get look(): { icon: string; title?: Child } {
    const { icon, title, look } = this.kind;
    return { icon, title: text(title), ...look?.(this.current) };
  }

  private renderButtons(): HTMLElement {
    const { holder, kind } = this;
    const row = el('div', { class: 'task-item-buttons' });
    if (kind.isFixed) return row;
    if (holder.isSortable && !kind.staysInPlace) {
      row.append(
        button('icons/arrow_down.png', text('move_down'), () => holder.move(this, 1)),
        button('icons/arrow_up.png', text('move_up'), () => holder.move(this, -1)),
      );
    }
    row.append(button('taskmanager/delete.png', text('delete'), () => holder.remove(this)));
    return row;
  }

  private updateType(): void {
    this.icon.src = pictureOf(`taskmanager/${this.look.icon}.png`);
  }
  /** Folded, a card is one line, which still says what it does. */
  private updateTitle(): void {
    fill(this.title, this.body.inert ? this.body.textContent : this.look.title);
  }
  private collapse(isFolded: boolean): void {
    this.body.inert = this.element.classList.toggle('folded', isFolded);
    this.updateTitle();
  }
  private folder(): HTMLElement {
    const button = el('div', { class: 'fold', 'aria-label': String(text('open')), 'aria-expanded': 'true' });
    button.append(picture('taskmanager/up.png'));
    const toggled = (): void => {
      this.collapse(!this.body.inert);
      button.ariaExpanded = String(!this.body.inert);
    };
    return tap(button, toggled, { noDoubleTap: false });
  }

  /** Fades where it was, while the others take its place. The entry has gone already. */
  leave(): void {
    const { element } = this;
    this.scope.end();
    const { offsetTop: top, offsetLeft: left, offsetWidth: width } = element;
    Object.assign(element.style, { position: 'absolute', top: `${top}px`, left: `${left}px`, width: `${width}px` });
    element.inert = true;
    element.classList.add('leaving');
    void fadeOut(element).then(() => element.remove());
  }
}

const button = (icon: string, label: Child, run: () => void): HTMLElement =>
  tap(el('div', { class: 'task-item-button', 'aria-label': String(label) }, picture(icon)), run);

const plain = (content: Child): string =>
  content instanceof Node ? (content.textContent ?? '') : String(content ?? '');

/** Texts and links of a line stand apart, whether or not their texts end with a blank. */
const spaced = (line: Child[]): Child[] => line.flatMap((part) => [part, ' ']);

/** A word that can be changed. Without one it asks for it. */
export function link(shown: Child, open: () => unknown, empty: Child = text('please_choose')): HTMLElement {
  const isEmpty = shown === undefined || shown === null || shown === false || plain(shown).trim() === '';
  const word = el('span', { class: 'link' }, isEmpty ? empty : shown);
  word.classList.toggle('empty', isEmpty);
  return tap(word, () => void open());
}

/** A long text by its beginning. */
export const shortened = (value: unknown, length: number): string => ellipsize(String(value ?? ''), length);

/** A sample of a stored colour; nothing for what is none. */
export function colourSample(value: unknown): HTMLElement | null {
  const colour = hexColour(value);
  if (!colour) return null;
  const sample = el('span', { class: 'color-preview' });
  sample.style.backgroundColor = colour;
  return sample;
}
