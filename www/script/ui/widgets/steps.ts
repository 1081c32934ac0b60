/** A stack of steps that slide in one after another, as in an assistant. */
import type { Scope } from '../../core/scope';
import { destroy, View } from '../../core/view';
import { el } from '../dom';
import { duration } from '../fade';
import { settle } from '../settle';

/** What a step shows. A `View` ends, with all that it started, when its step goes. */
export interface StepView {
  render?(container: HTMLElement): unknown;
  onResume?(): void;
  onDestroy?(): void;
  /** Asked by whoever goes back. False when the step has gone back within itself. */
  canBack?(): boolean;
}
/** A step's element; a step made from a view carries it. */
type StepSection = HTMLElement & { view?: StepView };

export interface StepChange {
  index: number;
  action: 'add' | 'next' | 'prev' | 'set';
  hasPrev: boolean;
  hasNext: boolean;
}

export class MStepsView {
  private readonly view = el('div', { class: 'steps-view' });
  private sections: StepSection[] = [];
  private index = 0;
  private callback?: (change: StepChange) => void;

  /** The steps that are left end with the scope of the view that shows them. Only the current one is told. */
  constructor(private readonly owner: Scope) {
    owner.onEnd(() => {
      const current = this.getCurrent();
      for (const section of this.sections.splice(0).reverse()) end(section, section === current);
    });
  }

  setCallback(callback: (change: StepChange) => void): this {
    this.callback = callback;
    return this;
  }
  getStep(): number {
    return this.index;
  }
  hasNext(): boolean {
    return this.index < this.sections.length - 1;
  }
  hasPrev(): boolean {
    return this.index !== 0;
  }
  getCurrent(): StepSection | undefined {
    return this.sections[this.index];
  }
  hide(): this {
    this.view.hidden = true;
    return this;
  }
  show(): this {
    this.view.hidden = false;
    return this;
  }
  render(container: HTMLElement): this {
    container.append(this.view);
    return this;
  }

  /** Appends a step; all but the first wait out of sight until `next`. */
  add(step: StepView | HTMLElement): this {
    const section: StepSection = el('section', { class: 'step' });
    const isFirst = !this.sections.length;
    this.sections.push(section);
    place(section, isFirst ? 0 : 1);
    this.view.append(section);
    if (isFirst) settle(section);
    if (step instanceof HTMLElement) section.append(step);
    else {
      section.view = step;
      step.render?.(section);
    }
    this.tell('add');
    return this;
  }

  /** `dropHistory` takes out the steps before the new one; `skip` passes over so many steps. */
  next(done?: (() => void) | null, dropHistory = false, skip = 0): this | undefined {
    const leaving = this.getCurrent();
    const target = Math.min(this.index + 1 + skip, this.sections.length - 1);
    const entering = this.sections[target];
    if (!this.hasNext() || !leaving || !entering) return undefined;
    this.index = target;
    slide(leaving, 0, -1);
    slide(entering, 1, 0);
    this.owner.after(duration(), () => {
      if (dropHistory) this.dropHistory();
      this.tell('next', dropHistory ? this.index : target);
      done?.();
    });
    return this;
  }

  prev(): this | undefined {
    return this.hasPrev() ? this.backTo(this.index - 1, 'prev') : undefined;
  }

  /** Back to an earlier step; those after it go. */
  setStep(index: number): this | undefined {
    return index >= 0 && index < this.index ? this.backTo(index, 'set') : undefined;
  }

  /** Takes a step out; the current one stays, unless it is the one. */
  remove(index: number): this | undefined {
    if (index === this.index) return this.prev();
    if (index < 0 || index > this.index) return undefined;
    for (const section of this.sections.splice(index, 1)) remove(section, true);
    this.index--;
    return this;
  }

  /** All steps after the entered one go, also those that nobody has seen yet. */
  private backTo(index: number, action: 'prev' | 'set'): this {
    const leaving = this.getCurrent();
    const entering = this.sections[index];
    const dropped = this.sections.splice(index + 1).filter((section) => section !== leaving);
    this.index = index;
    if (leaving) end(leaving);
    entering?.view?.onResume?.();
    for (const section of dropped) remove(section, false);
    if (leaving) slide(leaving, 0, 1);
    if (entering) slide(entering, -1, 0);
    this.owner.after(duration(), () => {
      leaving?.remove();
      this.tell(action, index);
    });
    return this;
  }

  private dropHistory(): void {
    for (const section of this.sections.splice(0, this.index)) remove(section, false);
    this.index = 0;
  }

  private tell(action: StepChange['action'], index = this.index): void {
    this.callback?.({ index, action, hasPrev: index !== 0, hasNext: index < this.sections.length - 1 });
  }
}

/** Ends a step's view, and tells it unless it was dropped from behind. */
function end({ view }: StepSection, told = true): void {
  if (!(view instanceof View)) {
    if (told) view?.onDestroy?.();
  } else if (told) destroy(view);
  else view.scope.end();
}

function remove(section: StepSection, told: boolean): void {
  end(section, told);
  section.remove();
}

/** Places are counted in step widths: 0 is in sight, -1 and 1 are beside it. */
function place(section: HTMLElement, to: number): void {
  section.style.transform = `translateX(${to * 100}%)`;
  section.inert = to !== 0;
}

function slide(section: HTMLElement, from: number, to: number): void {
  settle(to === 0 ? section : undefined);
  place(section, to);
  const transform = [from, to].map((position) => `translateX(${position * 100}%)`);
  if (duration()) section.animate?.({ transform }, { duration: duration(), easing: 'cubic-bezier(0.2, 0, 0, 1)' });
}
