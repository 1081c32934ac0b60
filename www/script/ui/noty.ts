/**
 * Notices at the edge of the screen. Each takes the place of the one before, and goes when the user goes on: see
 * `outlived`. One that waits for its tap keeps its place, and what comes after stands below it.
 */
import { XC } from '../core/host';
import { append, type Child, el } from './dom';
import { MEvents } from './events';
import { FADE, fadeIn, fadeOut } from './fade';
import { leaveButtonsFree } from './free-place';
import { text } from './markup';
import { MUI } from './mui';
import { tap } from './touch';
import { picture } from './widgets/rows';

type Kind = 'info' | 'error' | 'warning' | 'success';

const DISPLAY = 11_000;

interface Notice {
  element: HTMLElement;
  /** The notice waits for its tap. */
  stays: boolean;
  /** The user has done something since it came. */
  isSeen: boolean;
  /** The page on which it came has been left or covered. */
  isElsewhere: boolean;
}

class Notices {
  private place = el('div', { class: 'notices' });
  private shown: Notice[] = [];
  /** How often the user was told that something has gone well. */
  successes = 0;

  constructor() {
    const see = (): void => {
      for (const notice of this.shown) notice.isSeen = true;
    };
    for (const name of [XC.START_EVT, 'keydown']) window.addEventListener(name, see, { capture: true, passive: true });
    MEvents.on(MEvents.BACK_PRESSED, see);
    // These events show and hide buttons in the dashboard's head, where the notices lie.
    const { HEARTBEAT_OK, HEARTBEAT_FAILED, HEARTBEAT_LOCKED_TRUE, HEARTBEAT_LOCKED_FALSE } = MEvents;
    MEvents.on(HEARTBEAT_OK, HEARTBEAT_FAILED, HEARTBEAT_LOCKED_TRUE, HEARTBEAT_LOCKED_FALSE, () => {
      if (this.shown.length) this.arrange();
    });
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
    this.successes++;
    this.show('success', content, stay, onClose);
  }
  /** A success that is told as an information. */
  saved(content: Child): void {
    this.successes++;
    this.info(content);
  }
  warnings(list: Child[], stay?: unknown, onClose?: () => void): void {
    if (!Array.isArray(list)) throw new Error('Must be array');
    this.warning(el('ul', null, ...list.map((entry) => el('li', null, entry))), stay, onClose);
  }

  /** Takes off what was said about a screen that the user has left. */
  clear(): void {
    this.hide(this.shown);
  }

  /** Takes off what no longer holds, by the content that it was given. */
  takeOff(contents: Element[]): void {
    this.hide(this.shown.filter(({ element }) => contents.some((content) => element.contains(content))));
  }

  /**
   * A page is left: the notice speaks of what was before. One that came after the user's last touch tells why the page
   * goes, and stays, as does one that waits for its tap.
   */
  outlived(): void {
    this.hide(this.shown.filter(({ isSeen, stays }) => isSeen && !stays));
    for (const notice of this.shown) notice.isElsewhere = true;
    if (this.shown.length) this.arrange();
  }
  /** A request begins. On the same page it is a new try, and even what waits for its tap is no longer true. */
  retried(): void {
    this.hide(this.shown.filter(({ isSeen, stays, isElsewhere }) => isSeen && !(stays && isElsewhere)));
  }

  private hide(notices: Notice[]): void {
    this.shown = this.shown.filter((notice) => !notices.includes(notice));
    for (const { element } of notices) void fadeOut(element).then(() => element.remove());
  }

  /** `false` and 0 keep the notice until it is tapped; any other value leaves the one display time. */
  private show(kind: Kind, content: Child, stay: unknown, onClose?: () => void): void {
    const stays = stay === false || stay === 0;
    const close = stays && el('div', { class: 'noty-close', 'aria-label': text('close').toString() }, 'X');
    const element = el('div', {
      class: `noty ${kind}${stays ? ' stays' : ''}`,
      role: kind === 'info' || kind === 'success' ? 'status' : 'alert',
    });
    append(element, close, el('div', { class: 'noty-text' }, content), picture(`notices/${kind}.png`));
    if (!onClose && this.isBeingTold(element, stays)) return;
    const notice = { element, stays, isSeen: false, isElsewhere: false };
    this.put(notice);
    tap(element, () => {
      this.hide([notice]);
      onClose?.();
    });
    fadeIn(element);
    if (!stays) setTimeout(() => this.shown.includes(notice) && this.hide([notice]), FADE + DISPLAY);
  }

  /** One cause may be found in two places: what the user is just reading doesn't come anew. */
  private isBeingTold({ textContent }: HTMLElement, stays: boolean): boolean {
    return this.shown.some(
      (one) =>
        !one.isSeen &&
        !one.isElsewhere &&
        one.stays === stays &&
        one.element.isConnected &&
        one.element.textContent === textContent,
    );
  }

  /** By the next frame the page is there that the user has just opened. */
  private arrange(): void {
    requestAnimationFrame(() => leaveButtonsFree(this.place));
  }

  private put(notice: Notice): void {
    if (this.place.parentNode !== MUI.main) {
      this.place = el('div', { class: 'notices' });
      this.shown = [];
      MUI.main.append(this.place);
    }
    const isReplaced = ({ element, stays }: Notice): boolean =>
      !stays || element.textContent === notice.element.textContent;
    for (const { element } of this.shown.filter(isReplaced)) element.remove();
    this.shown = [...this.shown.filter((one) => !isReplaced(one)), notice];
    this.place.append(notice.element);
    this.arrange();
  }
}

export const MNoty = new Notices();
