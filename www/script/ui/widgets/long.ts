/**
 * Rows of a list that may be long: those that can be seen are drawn at once, the others in portions, as the user comes
 * near them. What is seen stays where it is, also when the list is drawn anew.
 */
import { guarded, type Scope } from '../../core/scope';
import { el } from '../dom';
import { MUI } from '../mui';

/** Rows that are drawn in one go. They fill their lines in one, two, three or four columns. */
const PORTION = 12;
/** So many portions before and after those that are seen are drawn as well. */
const AHEAD = 3;
/** Rows out of sight that are drawn in one frame: more would keep a slow phone from answering a finger meanwhile. */
const PIECE = 3;
/** Rows that fill the screen. To measure it would cost as much as to draw some more. */
const SCREENFUL = { phone: PORTION, tablet: 3 * PORTION };

/** Puts one row into its place, or nothing. */
export type DrawRow = (place: HTMLElement) => void;

interface Position {
  scroller: Element;
  row: number;
  top: number;
  /** Of each portion. */
  heights: number[];
}

const portionOf = (row: number): number => Math.floor(row / PORTION);
const topOf = (element: Element): number => element.getBoundingClientRect().top;
const bottomOf = (element: Element): number => element.getBoundingClientRect().bottom;

/** What the user has scrolled down, if anything. */
function scrolledAround(element: Element): Element | null {
  let around = element.parentElement;
  while (around && !around.scrollTop) around = around.parentElement;
  return around;
}

export class LongList {
  private rows: readonly DrawRow[] = [];
  private portions: HTMLElement[] = [];
  /** What each row has drawn. */
  private drawn: (Element | undefined)[] = [];
  /** The first row of each portion that is still to be drawn. */
  private next: number[] = [];
  private readonly seen = new Set<number>();
  private watch?: IntersectionObserver;
  private frame = 0;

  constructor(
    private readonly place: HTMLElement,
    scope: Scope,
  ) {
    scope.onEnd(() => this.stop());
  }

  /** Takes the place of all that was there. */
  show(rows: readonly DrawRow[]): void {
    const position = this.position();
    this.stop();
    this.rows = rows;
    this.drawn = new Array(rows.length);
    this.portions = Array.from({ length: Math.ceil(rows.length / PORTION) }, () => el('div', { class: 'portion' }));
    this.next = this.portions.map((_portion, index) => index * PORTION);
    for (const [index, height] of position?.heights.entries() ?? []) {
      this.portions[index]?.style.setProperty('--portion', `${height}px`);
    }
    this.place.replaceChildren(...this.portions);
    this.drawFrom(position?.row ?? 0);
    if (position) this.returnTo(position);
    this.follow();
  }

  /** Draws the row if need be, and what stands around it. */
  scrollTo(row: number): void {
    this.drawFrom(row - SCREENFUL[MUI.device] / 2);
    this.elementOf(row)?.scrollIntoView({ block: 'center' });
  }

  private stop(): void {
    this.watch?.disconnect();
    cancelAnimationFrame(this.frame);
    this.frame = 0;
    this.seen.clear();
  }

  // Drawing

  private drawFrom(row: number): void {
    const last = window.IntersectionObserver ? row + SCREENFUL[MUI.device] - 1 : this.rows.length;
    for (let index = portionOf(Math.max(0, row)); index <= portionOf(last); index++) this.draw(index);
  }

  private isDrawn = (portion: number): boolean => !!this.portions[portion]?.classList.contains('drawn');

  /** The next rows of a portion. */
  private draw(index: number, count = PORTION): void {
    const portion = this.portions[index];
    if (!portion || this.isDrawn(index)) return;
    const end = Math.min((index + 1) * PORTION, this.rows.length);
    const first = this.next[index]!;
    const next = Math.min(first + count, end);
    for (const [place, drawRow] of this.rows.slice(first, next).entries()) {
      guarded(() => drawRow(portion));
      this.drawn[first + place] = portion.lastElementChild ?? portion;
    }
    this.next[index] = next;
    portion.classList.toggle('drawn', next === end);
  }

  private follow(): void {
    if (!window.IntersectionObserver || this.portions.every((_portion, index) => this.isDrawn(index))) return;
    this.watch = new IntersectionObserver((changes) => {
      for (const { target, isIntersecting, boundingClientRect } of changes) {
        const index = this.portions.indexOf(target as HTMLElement);
        const { height } = boundingClientRect;
        if (isIntersecting) this.seen.add(index);
        else if (this.seen.delete(index)) this.rest(index, height);
        if (isIntersecting && this.isDrawn(index)) this.estimate(height);
      }
      if (!this.frame) this.drawNext();
    });
    for (const portion of this.portions) this.watch.observe(portion);
  }

  /** Out of sight, it keeps its height without being laid out or painted. */
  private rest(index: number, height: number): void {
    if (!this.isDrawn(index)) return;
    this.portions[index]!.style.setProperty('--portion', `${height}px`);
    this.portions[index]!.classList.add('resting');
  }

  /** The other portions will be about as high as the first one that is seen. */
  private estimate(height: number): void {
    const { style } = this.place;
    if (!style.getPropertyValue('--portion')) style.setProperty('--portion', `${height}px`);
  }

  private drawNext(): void {
    const index = this.nearest();
    this.frame = index === undefined ? 0 : requestAnimationFrame(() => this.drawNext());
    if (index !== undefined) this.drawStill(index);
  }

  /** To what is seen, of the portions that are still to be drawn. */
  private nearest(): number | undefined {
    for (let step = 0; step <= AHEAD; step++) {
      for (const index of this.seen) {
        const found = [index + step, index - step].find((near) => this.portions[near] && !this.isDrawn(near));
        if (found !== undefined) return found;
      }
    }
    return undefined;
  }

  /** Not all browsers keep what is seen in its place when something above it grows. */
  private drawStill(index: number): void {
    const portion = this.portions[index]!;
    const count = this.seen.has(index) ? PORTION : PIECE;
    const scroller = CSS.supports('overflow-anchor', 'auto') ? null : scrolledAround(portion);
    if (!scroller || topOf(portion) >= topOf(scroller)) return this.draw(index, count);
    const bottom = bottomOf(portion);
    this.draw(index, count);
    const moved = bottomOf(portion) - bottom;
    if (moved) scroller.scrollTop += moved;
  }

  // The user's place

  private elementOf = (row: number): Element | undefined => this.drawn[row] ?? this.portions[portionOf(row)];

  /** The row at the upper edge; none at the beginning of the list. */
  private position(): Position | undefined {
    const scroller = this.portions.length && scrolledAround(this.place);
    if (!scroller) return undefined;
    const isSeen = (element?: Element): boolean => !!element && bottomOf(element) > topOf(scroller);
    // To ask for rows that are out of sight would lay them out.
    const first = this.portions.findIndex(isSeen) * PORTION;
    if (first < 0) return undefined;
    const row = this.rows.findIndex((_row, index) => index >= first && isSeen(this.elementOf(index)));
    const heights = this.portions.map(({ offsetHeight }) => offsetHeight);
    return { scroller, row, top: topOf(this.elementOf(row)!), heights };
  }
  private returnTo({ scroller, row, top }: Position): void {
    const element = this.elementOf(Math.min(row, this.rows.length - 1));
    if (element) scroller.scrollTop += topOf(element) - top;
  }
}
