/** One notice at a time at the edge of the screen. */
import { type Child, el } from './dom';
import { FADE, fadeIn, fadeOut } from './fade';
import { text } from './markup';
import { MUI } from './mui';
import { tap } from './touch';

type Kind = 'info' | 'error' | 'warning' | 'success';

const DISPLAY = 11_000;

class Notices {
  private current: HTMLElement | null = null;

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

  /** Takes off what was said about a screen that the user has left. */
  clear(): void {
    const notice = this.current;
    this.current = null;
    if (notice) void fadeOut(notice).then(() => notice.remove());
  }

  /** `false` and 0 keep the notice until it is tapped; any other value leaves the one display time. */
  private show(kind: Kind, content: Child, stay: unknown, onClose?: () => void): void {
    const stays = stay === false || stay === 0;
    const close = stays && el('div', { class: 'noty-close', 'aria-label': text('close').toString() }, 'X');
    const notice = el('div', {
      class: `noty ${kind}`,
      role: kind === 'info' || kind === 'success' ? 'status' : 'alert',
    });
    notice.append(...[close, el('div', { class: 'noty-text' }, content)].filter((part) => part !== false));
    this.current?.remove();
    this.current = notice;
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
