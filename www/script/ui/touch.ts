/** The one recogniser of taps, long presses and swipes. */
import { watchEchoes } from '../core/echo';
import { XC } from '../core/host';

export interface TouchPoint {
  pageX: number;
  pageY: number;
}
type OnFinger = (target: HTMLElement, event: Event, point?: TouchPoint) => void;

interface TouchOptions {
  el: HTMLElement | Iterable<HTMLElement>;
  onStart?: OnFinger;
  onEnd?: OnFinger;
  onCancel?: OnFinger;
  onLongPress?: (target: HTMLElement) => void;
  onSwipeL?: () => void;
  onSwipeR?: () => void;
  noDoubleTap?: boolean;
  preventDefault?: boolean;
  stopPropagation?: boolean;
  /** How far the finger may move and still tap, in pixels on each axis. */
  travel?: number;
}

const TAP_TRAVEL = 32;
const SWIPE_TRAVEL = 125;
const LONG_PRESS = 1000;
const DOUBLE_TAP = 300;
/** Browsers scroll only after some pixels; a finger that trembled less has scrolled nothing. */
const SCROLL_TRAVEL = 4;
/** A list that runs on by itself takes its next step within this time, also on a slow phone, which shows few frames. */
const STEP = 200;

/** What a finger does after it has touched: listened to only meanwhile, since a long list has thousands of controls. */
const FOLLOWED = [XC.MOVE_EVT, XC.END_EVT, ...XC.CANCEL_EVT.split(' ')];

/** When the first and the last step of each element's latest scrolling were. */
const scrolling = new WeakMap<EventTarget, { from: number; to: number }>();

/** Scrolling doesn't bubble, but the window hears of it first. */
function onScroll({ target, timeStamp: to }: Event): void {
  const before = target && scrolling.get(target);
  if (target) scrolling.set(target, { from: before && to - before.to < STEP ? before.from : to, to });
}
window.addEventListener('scroll', onScroll, { capture: true, passive: true });

/** Asks what scrolls an element: all that lies around it. */
function isScrolled(element: HTMLElement, how: (times: { from: number; to: number }) => boolean): boolean {
  for (let node: Node | null = element; node; node = node.parentNode) {
    const times = scrolling.get(node);
    if (times && how(times)) return true;
  }
  return false;
}

/** Whether a finger that moves down (above 0) or up (below) moves something around the element with it. */
function canFollow(element: HTMLElement, down: number): boolean {
  for (let node = element.parentElement; node; node = node.parentElement) {
    const { scrollTop, clientHeight, scrollHeight } = node;
    const hasRoom = down > 0 ? scrollTop > 0 : scrollTop + clientHeight < scrollHeight;
    if (hasRoom && /auto|scroll/.test(getComputedStyle(node).overflowY)) return true;
  }
  return false;
}

/** Whether the element stands on something that scrolls up or down. */
export const canScroll = (element: HTMLElement): boolean => canFollow(element, 1) || canFollow(element, -1);

/** Whether a touch of the element stops a list that was running by itself: it means the list. */
export const stopsScrolling = (element: HTMLElement, { timeStamp }: Event): boolean =>
  isScrolled(element, ({ from, to }) => from < to && from < timeStamp && to > timeStamp - STEP);

export function pointOf(event: Event): TouchPoint | undefined {
  const { touches, pageX } = event as Event & { touches?: ArrayLike<TouchPoint>; pageX?: number };
  return touches ? touches[0] : pageX === undefined ? undefined : (event as unknown as TouchPoint);
}

const fingersOf = (event: Event): number => (event as Partial<TouchEvent>).touches?.length ?? 1;

export function onTouch(options: TouchOptions): void {
  const { travel = TAP_TRAVEL } = options;
  const start = { x: 0, y: 0, time: 0 };
  /** The farthest that the finger has been from its start, on either axis. */
  let travelled = 0;
  let down = 0;
  let pressed = false;
  let swiped = false;
  let cancelled = false;
  let guarded = false;
  let holding: ReturnType<typeof setTimeout> | undefined;

  const read = (event: Event): TouchPoint | undefined => {
    if (options.preventDefault && event.cancelable) event.preventDefault();
    if (options.stopPropagation) event.stopPropagation();
    return pointOf(event);
  };

  /** The finger moves a list, or stops one that was running: it means the list, not what lies under it. */
  const scrolls = (target: HTMLElement): boolean =>
    travelled > SCROLL_TRAVEL && isScrolled(target, ({ to }) => to > start.time);
  /** The browser has taken a quick finger for scrolling, and will say so only with its next frame. */
  const willScroll = (target: HTMLElement, { cancelable }: Event): boolean =>
    !cancelable && travelled > SCROLL_TRAVEL && Math.abs(down) === travelled && canFollow(target, down);

  const begin = (target: HTMLElement, event: Event): void => {
    const point = read(event);
    if (point) Object.assign(start, { x: point.pageX, y: point.pageY });
    start.time = event.timeStamp;
    travelled = down = 0;
    swiped = false;
    // The back key touches without a finger.
    pressed = !point || !stopsScrolling(target, event);
    cancelled = !pressed;
    // The wait of a tap that was short has nothing to do with this touch.
    clearTimeout(holding);
    if (!pressed) return;
    options.onStart?.(target, event, point);
    if (options.onLongPress) holding = setTimeout(() => pressed && options.onLongPress?.(target), LONG_PRESS);
  };

  const move = (target: HTMLElement, event: Event): void => {
    const point = read(event);
    if (!point) return;
    const dx = point.pageX - start.x;
    down = point.pageY - start.y;
    travelled = Math.max(travelled, Math.abs(dx), Math.abs(down));
    // Two fingers zoom, and the one that stays longer still belongs to that.
    if (fingersOf(event) > 1) swiped = true;
    if (!swiped && Math.abs(dx) > SWIPE_TRAVEL && (options.onSwipeL || options.onSwipeR)) {
      swiped = true;
      (dx < 0 ? options.onSwipeL : options.onSwipeR)?.();
    }
    if (travelled > travel || event.type !== XC.MOVE_EVT || scrolls(target)) cancel(target, event, point);
  };

  const cancel: OnFinger = (...touched) => {
    pressed = false;
    if (cancelled) return;
    cancelled = true;
    options.onCancel?.(...touched);
  };

  const end = (target: HTMLElement, event: Event): void => {
    if (pressed && (scrolls(target) || willScroll(target, event))) cancel(target, event, pointOf(event));
    const isTap = pressed && !guarded;
    // Also when the end is ignored: the finger is up, and no long press may follow.
    pressed = false;
    if (!isTap) return;
    if (options.noDoubleTap) {
      guarded = true;
      setTimeout(() => {
        guarded = false;
      }, DOUBLE_TAP);
    }
    const point = read(event);
    options.onEnd?.(target, event, point);
  };

  const passive = { passive: !options.preventDefault };
  for (const element of options.el instanceof HTMLElement ? [options.el] : options.el) {
    const follow = (event: Event): void => {
      if (event.type !== XC.MOVE_EVT) for (const name of FOLLOWED) element.removeEventListener(name, follow);
      if (event.type === XC.END_EVT) end(element, event);
      else move(element, event);
    };
    const listen = (event: Event): void => {
      for (const name of FOLLOWED) element.addEventListener(name, follow, passive);
      begin(element, event);
    };
    element.addEventListener(XC.START_EVT, listen, passive);
  }
}

/** A finger, which the back key has none of, or one of the keys that press a button. */
const isEcho = watchEchoes([XC.START_EVT, XC.END_EVT, 'keydown', 'keyup'], (event) =>
  event instanceof KeyboardEvent ? event.key === 'Enter' || event.key === ' ' : 'touches' in event,
);

interface TapOptions extends Partial<TouchOptions> {
  /** The class that shows the finger; rows whose "active" means selected name another. */
  pressed?: string;
}

/** A button: shows the touch, runs once per tap, and works with the keyboard and with screen readers. */
export function tap<E extends HTMLElement>(element: E, run: (event: Event) => void, options: TapOptions = {}): E {
  const { pressed = 'active', ...touch } = options;
  if (element.tagName !== 'BUTTON') element.setAttribute('role', 'button');
  element.tabIndex = 0;
  const release = () => element.classList.remove(pressed);
  onTouch({
    noDoubleTap: true,
    ...touch,
    el: element,
    onStart: (...touched) => {
      element.classList.add(pressed);
      // A touch that turns into scrolling, or the second one of a double tap, ends without being told.
      for (const name of ['touchend', 'touchcancel']) element.addEventListener(name, release, { once: true });
      touch.onStart?.(...touched);
    },
    onCancel: (...touched) => {
      release();
      touch.onCancel?.(...touched);
    },
    onEnd: (_target, event) => run(event),
  });
  element.addEventListener('keydown', (event) => {
    if (event.target !== element || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    // A key that is held is one tap, as a finger is: commands to devices must not repeat.
    if (!event.repeat) run(event);
  });
  // So the screen readers of phones press it.
  element.addEventListener('click', (event) => {
    if (isEcho(event)) return;
    if (touch.stopPropagation) event.stopPropagation();
    run(event);
  });
  return element;
}

/** What closes the lists that lie open, the latest one last. */
const openLists = new Set<{ holder: HTMLElement; close: () => void }>();

/** Tells the next tap that ends outside an open list, and the back key, so that it closes. The result stops listening. */
export function onTapOutside(holder: HTMLElement, told: () => void): () => void {
  const listening = new AbortController();
  const end = ({ target }: Event): void => {
    if (!holder.contains(target as Node)) told();
  };
  window.addEventListener(XC.END_EVT, end, { capture: true, signal: listening.signal });
  const list = { holder, close: told };
  openLists.add(list);
  return () => {
    listening.abort();
    openLists.delete(list);
  };
}

/** For the back key: whether a list was open, which it has closed. */
export function closeOpenList(): boolean {
  const list = [...openLists].filter(({ holder }) => holder.isConnected).at(-1);
  list?.close();
  return !!list;
}
