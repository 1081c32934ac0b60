/** Notices at the edge of the screen, one at a time. */
import type { Scope } from '../core/scope';
import { append, type Child, el } from './dom';
import { FADE, fadeIn, fadeOut } from './fade';
import { leaveButtonsFree } from './free-place';
import { text } from './markup';
import { MUI } from './mui';
import { tap } from './touch';
import { picture } from './widgets/rows';

type Kind = 'info' | 'error' | 'warning' | 'success';

const DISPLAY = 11_000;

class Notices {
  private current: HTMLElement | null = null;
  /** What the user has to know even when something else was told meanwhile, until he taps it away. */
  private unread: HTMLElement[] = [];
  /** What each notice tells of, and what the next one will. */
  private readonly things = new WeakMap<HTMLElement, unknown>();
  private next?: unknown;
  /** That of the screen with which the next one goes. */
  private scope?: Scope;

  info(content: Child, stay?: unknown, onClose?: () => void): void {
    this.show('info', content, stay, onClose);
  }
  error(content: Child, stay?: unknown, onClose?: () => void): void {
    this.show('error', content, stay, onClose);
  }
  warning(content: Child, stay?: unknown, onClose?: () => void): void {
    this.show('warning', content, stay, onClose);
  }
  success(content: Child, stay?: unknown, onClose?: () => void): void {
    this.show('success', content, stay, onClose);
  }
  warnings(list: Child[], stay?: unknown, onClose?: () => void): void {
    if (!Array.isArray(list)) throw new Error('Must be array');
    this.warning(el('ul', null, ...list.map((entry) => el('li', null, entry))), stay, onClose);
  }
  /** A warning that comes back once the notice that has taken its place is gone. */
  lasting(content: Child): void {
    this.unread.push(this.show('warning', content, false));
  }

  /** The next notice tells that this has failed, such as a screen's try or a device: `MNoty.about(this).warning(…)`. */
  about(thing: unknown): this {
    this.next = thing;
    return this;
  }
  /** The next notice tells what the form on this screen lacks, and goes with the screen. A dialog has none. */
  within(screen?: { scope: Scope }): this {
    this.scope = screen?.scope;
    return this.about(screen);
  }
  /** Whoever has tried again reads no more of the last failure of the same thing. */
  succeeded(thing: unknown): void {
    if (this.current && this.things.get(this.current) === thing) this.hide(this.current);
  }

  /** Takes off what was said about something that the user has left or tries again. What has been done stays so. */
  clear(): void {
    const { current } = this;
    if (current && !current.matches('.success') && !this.unread.includes(current)) this.hide(current);
  }
  /** Takes off what no longer holds, by the content that it was given. */
  takeOff(contents: Element[]): void {
    const isOver = (notice: HTMLElement): boolean => contents.some((content) => notice.contains(content));
    this.unread = this.unread.filter((notice) => !isOver(notice));
    if (this.current && isOver(this.current)) this.hide(this.current);
  }
  /** Another page is on top, whose buttons stand elsewhere. By the next frame it is there. */
  arrange(): void {
    const { current } = this;
    if (current) requestAnimationFrame(() => leaveButtonsFree(current));
  }

  /** `false` and 0 keep the notice until it is tapped; any other value leaves the one display time. */
  private show(kind: Kind, content: Child, stay: unknown, onClose?: () => void): HTMLElement {
    const stays = stay === false || stay === 0;
    const close = stays && el('div', { class: 'noty-close', 'aria-label': text('close').toString() }, 'X');
    const role = kind === 'info' || kind === 'success' ? 'status' : 'alert';
    const notice = el('div', { class: `noty ${kind}` });
    this.things.set(notice, this.next);
    this.next = undefined;
    this.scope?.onEnd(() => this.hide(notice));
    this.scope = undefined;
    append(notice, close, el('div', { class: 'noty-text' }, content), picture(`notices/${kind}.png`));
    tap(notice, () => {
      this.unread = this.unread.filter((one) => one !== notice);
      this.hide(notice);
      onClose?.();
    });
    // Screen readers read it out by themselves, which they do with no button.
    notice.setAttribute('role', role);
    this.put(notice);
    if (!stays) setTimeout(() => this.hide(notice), FADE + DISPLAY);
    return notice;
  }
  private put(notice: HTMLElement): void {
    this.current?.remove();
    this.current = notice;
    MUI.main.append(notice);
    this.arrange();
    void fadeIn(notice);
  }
  private hide(notice: HTMLElement): void {
    if (!notice.isConnected) return;
    void fadeOut(notice).then(() => {
      if (this.current !== notice) return;
      notice.remove();
      this.current = null;
      const next = this.unread.at(-1);
      if (next) this.put(next);
    });
  }
}

export const MNoty = new Notices();
