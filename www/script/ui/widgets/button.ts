/** A text button. */
import { type Child, el, fill } from '../dom';
import { tap } from '../touch';

/**
 * Builds a button by chained setters and wires its touch handling in render. The element and its
 * label exist from the start, so text, classes, width and the enabled or hidden state can change
 * before or after drawing. The indicator and the long press are different: render looks at whether
 * they are set, so they have to be chosen before it.
 */
export class MButtonView {
  private readonly view = el('button', { type: 'button', class: 'btn' });
  private readonly label = el('span', { class: 'btn-text' });
  private indicator?: HTMLElement;
  private active = false;
  private callback?: () => void;
  private longPress?: () => void;

  setText(text: Child): this {
    fill(this.label, text);
    return this;
  }
  setId(id: string): this {
    this.view.id = id;
    return this;
  }
  /** One or more style classes, such as "red" for what deletes and "blue" for what a screen is for. */
  setType(type: string): this {
    return this.setCssClass(type);
  }
  setCssClass(names: string): this {
    // Split leaves empty strings for an empty or padded input, and classList.add throws on those.
    this.view.classList.add(...names.split(/\s+/).filter(Boolean));
    return this;
  }
  setWidth(width: string): this {
    this.view.style.width = width;
    return this;
  }
  css(styles: Record<string, string>): this {
    Object.assign(this.view.style, styles);
    return this;
  }
  enable(on: boolean): this {
    this.view.disabled = !on;
    return this;
  }
  show(on: boolean): this {
    this.view.hidden = !on;
    return this;
  }
  hasActiveIndicator(on = true): this {
    // A new indicator starts as off, whatever state was set before it, so setActive comes after
    // this call.
    this.indicator = on ? el('span', { class: 'status-off' }) : undefined;
    return this;
  }
  setActive(on: boolean): this {
    this.active = on;
    if (this.indicator) this.indicator.className = on ? 'status-on' : 'status-off';
    return this;
  }
  getActiveState(): boolean {
    return this.active;
  }
  setCallback(callback: () => void): this {
    this.callback = callback;
    return this;
  }
  /** The lift that ends a long press is a tap as well. */
  setOnLongPress(callback: () => void): this {
    this.longPress = callback;
    return this;
  }

  render(container: HTMLElement): this {
    fill(this.view, this.label, this.indicator);
    this.view.classList.toggle('btn-active-state', !!this.indicator);
    // Both callbacks are looked up at the moment of the touch, so one replaced after drawing takes
    // effect.
    tap(this.view, () => this.callback?.(), this.longPress && { onLongPress: () => this.longPress?.() });
    container.append(this.view);
    return this;
  }
}
