/** A mouse works as a finger: its button sends touch events, as all controls of the app expect them. */
import { watchEchoes } from '../../www/script/core/echo';

/** A finger that has moved further than this, in pixels, gives no click. */
const CLICK_TRAVEL = 16;

/** The presses of a double click come closer together, in milliseconds. */
const DOUBLE_CLICK = 300;

/** A finger keeps its number from the start to the end of its touch. Real ones count from 0. */
const MOUSE = 1_000_000;

type TouchName = 'touchstart' | 'touchmove' | 'touchend' | 'touchcancel';

export function useMouseAsFinger(): void {
  let target: EventTarget | null = null;
  let start = { x: 0, y: 0 };
  let swallowClick = false;
  let afterClick: ReturnType<typeof setTimeout> | undefined;
  /** What the first press of a double click has hit, and whether the app has opened or closed something since. */
  let first: EventTarget | null = null;
  let hasChanged = false;
  let lastPress = 0;
  window.addEventListener('settle', () => {
    hasChanged = true;
  });
  /** Of a real finger. */
  const isEcho = watchEchoes(['touchstart', 'touchend', 'touchcancel'], ({ isTrusted }) => isTrusted);

  /** As with a finger, all events of one touch go to the element on which it began. */
  const send = (name: TouchName, mouse: MouseEvent): boolean => {
    const went = target?.dispatchEvent(touchEvent(name, mouse, target)) ?? true;
    if (name === 'touchend' || name === 'touchcancel') target = null;
    return went;
  };

  const on = (name: 'mousedown' | 'mousemove' | 'mouseup', handler: (event: MouseEvent) => void): void =>
    window.addEventListener(name, handler, { capture: true });

  on('mousedown', (event) => {
    if (event.button !== 0 || isEcho(event)) return;
    clearTimeout(afterClick);
    if (event.detail < 2) {
      first = event.target;
      hasChanged = false;
    }
    const isQuick = event.timeStamp - lastPress < DOUBLE_CLICK;
    lastPress = event.timeStamp;
    // Each page has an arrow back of its own, which the last click may still have left under the shield.
    const next = isArrowBack(first) && !isQuick ? belowShield(event) : event.target;
    // The second press was not meant for what has come under it.
    swallowClick = hasChanged && next !== first && !(isArrowBack(first) && isArrowBack(next));
    if (swallowClick) return event.preventDefault();
    target = next;
    start = { x: event.clientX, y: event.clientY };
    swallowClick = !send('touchstart', event);
    if (swallowClick) event.preventDefault();
  });
  on('mousemove', (event) => {
    // Without the button the mouse was released where the page couldn't see it.
    if (target) send(event.buttons & 1 ? 'touchmove' : 'touchcancel', event);
  });
  on('mouseup', (event) => {
    if (event.button !== 0) return;
    const travel = Math.hypot(event.clientX - start.x, event.clientY - start.y);
    if (target && (!send('touchend', event) || travel > CLICK_TRAVEL)) swallowClick = true;
    afterClick = setTimeout(() => {
      swallowClick = false;
    });
  });

  /** A touch whose default is prevented gives no click. */
  const guardClick = (event: MouseEvent): void => {
    if (!swallowClick) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  window.addEventListener('click', guardClick, { capture: true });
  /** Dragging a picture out of the page would end the touch. */
  window.addEventListener('dragstart', (event) => event.preventDefault(), { capture: true });
}

/** What has just appeared lies under a clear shield for a moment. */
const belowShield = ({ target, clientX, clientY }: MouseEvent): EventTarget | null =>
  target instanceof Element && target.matches('.settling') ? document.elementsFromPoint(clientX, clientY)[1]! : target;

/** A cross in its place closes more than one step. */
const isArrowBack = (hit: EventTarget | null): boolean =>
  hit instanceof Element && !!hit.closest('header .nav.left')?.querySelector('[src$="/back.png"]');

/** An event of our own kind: some browsers know no touch, and others refuse to make one. */
function touchEvent(name: TouchName, mouse: MouseEvent, target: EventTarget): Event {
  const { clientX, clientY, pageX, pageY, screenX, screenY } = mouse;
  const point = { identifier: MOUSE, target, clientX, clientY, pageX, pageY, screenX, screenY };
  const touches = { touches: [point], changedTouches: [point], targetTouches: [] };
  return Object.assign(new Event(name, { bubbles: true, cancelable: true, composed: true }), touches);
}
