/** A line of text that can be tapped. */
import { type Child, el, fill } from '../dom';
import { tap } from '../touch';

/**
 * Wraps one element that exists from the start, so its text and visibility can change before or
 * after render. The callback is looked up at each tap and receives that element, which lets it
 * alter the line itself.
 */
export class MLinkView {
  private readonly view = el('div', { class: 'link-view' });
  private callback?: (view: HTMLElement) => void;

  setText(text: Child): this {
    fill(this.view, text);
    return this;
  }
  setCallback(callback: (view: HTMLElement) => void): this {
    this.callback = callback;
    return this;
  }
  show(): this {
    this.view.hidden = false;
    return this;
  }
  hide(): this {
    this.view.hidden = true;
    return this;
  }
  render(container: HTMLElement): this {
    container.append(tap(this.view, () => this.callback?.(this.view), { travel: 8 }));
    return this;
  }
}
