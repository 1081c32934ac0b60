/**
 * The command buttons of device rows and screens, drawn as a picture or as a text. In fade mode a tap is answered by a
 * short highlight, and a touch that follows too soon is ignored, so that no command goes out twice, unless each counts.
 */
import { type Child, el, fill } from './dom';
import { fadeOut } from './fade';
import { MUI } from './mui';
import { buttonWord } from './spoken';
import { tap } from './touch';
import { pictureOf } from './widgets/rows';

const FADE = 400;
const GUARD = 400;
const SHORTEST_FADE = 100;
/** Screens up to this width, in pixels, have narrower gaps between the buttons. */
const SMALL_SCREEN = 390;

const sizeClass = (side: 'h' | 'w', rem: number): string => `${side}-${String(rem).replace('.', '-')}`;

/** Once another button was tapped, as in "up", "stop" and "up", even a quick tap is a command of its own. */
let tappedLast: CommandButton<HTMLElement> | undefined;

class CommandButton<E extends HTMLElement> {
  /** What lies in the row: the button, or in fade mode the wrapper around it. */
  protected outer: HTMLElement;
  private size = { h: 2, w: 2 };
  private enabled = true;
  private fades = false;
  private fadeTime = FADE;
  private guard = GUARD;
  private lastTouch = Date.now();
  private isDoubleTap = false;
  private callback?: () => void;
  private cancelled?: () => void;
  private longPressed?: () => void;
  private css: Record<string, string> = {};
  private data: unknown;

  constructor(
    private readonly kind: 'img' | 'text',
    protected readonly button: E,
  ) {
    this.outer = button;
  }

  setHeight(rem: number): this {
    this.size = { h: rem, w: rem };
    return this;
  }
  setWidth(rem: number): this {
    this.size.w = rem;
    return this;
  }
  setCss(styles: Record<string, string>): this {
    this.css = styles;
    return this;
  }
  setData(data: unknown): this {
    this.data = data;
    return this;
  }
  // biome-ignore lint/suspicious/noExplicitAny: the data is the caller's own.
  getData(): any {
    return this.data;
  }
  setFade(on: boolean): this {
    this.fades = on;
    return this;
  }
  setFadeSpeed(milliseconds: number): this {
    this.fadeTime = Math.max(milliseconds, SHORTEST_FADE);
    this.guard = this.fadeTime - 50;
    return this;
  }
  /** For steps and the keys of remote controls: quick fingers mean each of their taps. */
  countEachTap(): this {
    this.guard = 0;
    return this;
  }
  setCallback(callback: () => void): this {
    this.callback = callback;
    return this;
  }
  /** Not told in fade mode. */
  setOnCancel(callback: () => void): this {
    this.cancelled = callback;
    return this;
  }
  /** Not told in fade mode. The lift that ends the press is a tap as well. */
  setOnLongPress(callback: () => void): this {
    this.longPressed = callback;
    return this;
  }

  enable(): this {
    return this.setEnabled(true);
  }
  disable(): this {
    return this.setEnabled(false);
  }
  private setEnabled(on: boolean): this {
    this.enabled = on;
    this.button.style.opacity = on ? '' : '0.5';
    this.button.ariaDisabled = String(!on);
    return this;
  }
  hide(): this {
    this.button.hidden = true;
    return this;
  }
  show(): this {
    this.button.hidden = false;
    return this;
  }

  render(container: HTMLElement): this {
    const { button, kind, size, fades } = this;
    const classes = [sizeClass('h', size.h), ...(kind === 'img' ? [sizeClass('w', size.w)] : [])];
    button.classList.add(`${kind}-btn`, ...classes);
    if (fades) {
      this.outer = el('div', { class: `${kind}-btn-wrapper ${classes.join(' ')}` }, button);
      this.outer.classList.toggle('small', kind === 'img' && MUI.screenWidth <= SMALL_SCREEN);
    }
    this.outer.style.setProperty('--h', `${size.h}rem`);
    this.outer.style.setProperty('--w', `${size.w}rem`);
    Object.assign(this.outer.style, this.css);
    tap(button, () => this.onTap(), {
      noDoubleTap: false,
      onStart: () => this.onStart(),
      onCancel: () => this.onCancel(),
      ...(this.longPressed && !fades && { onLongPress: () => this.enabled && this.longPressed?.() }),
    });
    container.append(this.outer);
    return this;
  }

  private onStart(): void {
    // Whoever has set the clock back meanwhile taps for the first time as well.
    if (this.enabled) this.isDoubleTap = this.fades && Math.abs(Date.now() - this.lastTouch) < this.guard;
    if (!this.enabled || this.isDoubleTap) this.button.classList.remove('active');
  }

  private onCancel(): void {
    this.lastTouch = Date.now();
    if (this.enabled && !this.fades) this.cancelled?.();
  }

  private onTap(): void {
    if (tappedLast && tappedLast !== this) tappedLast.lastTouch = 0;
    tappedLast = this;
    this.lastTouch = Date.now();
    if (!this.enabled || this.isDoubleTap) return;
    this.callback?.();
    if (this.fades) this.highlight();
  }

  private highlight(): void {
    const layer = el('div', { class: 'feedback-fade' });
    this.button.before(layer);
    void fadeOut(layer, this.fadeTime).then(() => layer.remove());
  }
}

export class MImageBtnView extends CommandButton<HTMLImageElement> {
  constructor() {
    super('img', el('img', { alt: '' }));
  }
  setImg(path: string): this {
    return this.updateImg(path);
  }
  /** The name is read out, where the picture's own says something else. */
  updateImg(path: string, name = buttonWord(path)): this {
    this.button.src = pictureOf(path);
    this.button.alt = name;
    return this;
  }
  /** For one of several buttons of which one is chosen. */
  setPressed(on: boolean): this {
    this.button.ariaPressed = String(on);
    return this;
  }
  addClass(name: string): this {
    this.outer.classList.add(name);
    return this;
  }
  removeClass(name: string): this {
    this.outer.classList.remove(name);
    return this;
  }
}

export class MTextBtnView extends CommandButton<HTMLButtonElement> {
  constructor() {
    super('text', el('button', { type: 'button' }));
  }
  setText(text: Child): this {
    return this.updateText(text);
  }
  updateText(text: Child): this {
    fill(this.button, text);
    return this;
  }
  addClass(name: string): this {
    this.button.classList.add(name);
    return this;
  }
  removeClass(name: string): this {
    this.button.classList.remove(name);
    return this;
  }
}
