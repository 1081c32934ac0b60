/** A progress bar over the element that it stands for. */
import { type Child, el, fill } from '../dom';

/**
 * Shows a text, a percentage and a bar, together with an overlay placed beside them in the same
 * parent. The constructor builds the elements, `render` attaches them and starts at 0,
 * `setProgress` moves bar and number together, and `destroy` takes both parts out again. The
 * optional hooks run at the end of an update and of the removal.
 */
interface ProgressOptions {
  text?: Child;
  device?: string;
  onUpdate?: () => void;
  onDestroy?: () => void;
}

export class MProgressBar {
  private readonly text = el('div', { class: 'mprogressbar--text' });
  private readonly percent = el('div', { class: 'mprogressbar--progress' });
  private readonly bar = el('div', { class: 'mprogressbar--progressbar progress-bar' });
  private readonly overlay = el('div', { class: 'mprogressbar--overlay' });
  private readonly view: HTMLElement;

  constructor(private readonly options: ProgressOptions = {}) {
    const track = el('div', { class: 'mprogressbar--bar progress' }, this.bar);
    const holder = el('div', { class: 'mprogressbar--bar--container' }, this.percent, track);
    this.view = el('div', { class: `mprogressbar ${options.device ?? 'phone'}` }, this.text, holder);
    this.setText(options.text);
  }

  render(parent: HTMLElement = document.body): this {
    parent.append(this.view, this.overlay);
    // Progress set before rendering is lost here, and `onUpdate` already runs once for this 0.
    return this.setProgress(0);
  }
  setProgress(value: number): this {
    // Cuts the fraction off instead of rounding: 42.9 gives a width of 42% and the text "42 %".
    const percent = Math.trunc(value);
    this.bar.style.width = `${percent}%`;
    this.percent.textContent = `${percent} %`;
    this.options.onUpdate?.();
    return this;
  }
  setText(text: Child): this {
    fill(this.text, text);
    return this;
  }
  destroy(): void {
    this.view.remove();
    this.overlay.remove();
    this.options.onDestroy?.();
  }
}
