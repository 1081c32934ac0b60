/** One notice at a time at the edge of the screen. It goes when the user goes on: see `outlived`. */
import { XC } from '../core/host';
import { append, type Child, el } from './dom';
import { MEvents } from './events';
import { FADE, fadeIn, fadeOut } from './fade';
import { text } from './markup';
import { MUI } from './mui';
import { tap } from './touch';
import { picture } from './widgets/rows';

type Kind = 'info' | 'error' | 'warning' | 'success';

const DISPLAY = 11_000;

class Notices {
  private current: HTMLElement | null = null;
  /** The user has done something since the notice came. */
  private isSeen = false;
  /** The page on which the notice came has been left or covered. */
  private isElsewhere = false;
  /** When the user was last told that something has gone well. */
  lastSuccess = 0;

  constructor() {
    const see = (): void => {
      this.isSeen = true;
    };
    for (const name of [XC.START_EVT, 'keydown']) window.addEventListener(name, see, { capture: true, passive: true });
    MEvents.on(MEvents.BACK_PRESSED, see);
  }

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
    this.lastSuccess = Date.now();
    this.show('success', content, stay, onClose);
  }
  /** A success that is told as an information. */
  saved(content: Child): void {
    this.lastSuccess = Date.now();
    this.info(content);
  }
  warnings(list: Child[], stay?: unknown, onClose?: () => void): void {
    if (!Array.isArray(list)) throw new Error('Must be array');
    this.warning(el('ul', null, ...list.map((entry) => el('li', null, entry))), stay, onClose);
  }

  /** Takes off what was said about a screen that the user has left. */
  clear(): void {
    const notice = this.current;
    this.current = null;
    if (notice) void fadeOut(notice).then(() => notice.remove());
  }

  /**
   * A page is left: the notice speaks of what was before. One that came after the user's last touch tells why the page
   * goes, and stays, as does one that waits for its tap.
   */
  outlived(): void {
    if (this.isSeen && !this.current?.matches('.stays')) this.clear();
    this.isElsewhere = true;
  }
  /** A request begins. On the same page it is a new try, and even what waits for its tap is no longer true. */
  retried(): void {
    const isOfAnother = this.isElsewhere && this.current?.matches('.stays');
    if (this.isSeen && !isOfAnother) this.clear();
  }

  /** `false` and 0 keep the notice until it is tapped; any other value leaves the one display time. */
  private show(kind: Kind, content: Child, stay: unknown, onClose?: () => void): void {
    const stays = stay === false || stay === 0;
    const close = stays && el('div', { class: 'noty-close', 'aria-label': text('close').toString() }, 'X');
    const notice = el('div', {
      class: `noty ${kind}${stays ? ' stays' : ''}`,
      role: kind === 'info' || kind === 'success' ? 'status' : 'alert',
    });
    append(notice, close, el('div', { class: 'noty-text' }, content), picture(`notices/${kind}.png`));
    this.current?.remove();
    this.current = notice;
    this.isSeen = false;
    this.isElsewhere = false;
    MUI.main.append(notice);
    const hide = (): void => {
      if (this.current === notice) this.clear();
    };
    tap(notice, () => {
      hide();
      onClose?.();
    });
    fadeIn(notice);
    if (!stays) setTimeout(hide, FADE + DISPLAY);
  }
}

export const MNoty = new Notices();
