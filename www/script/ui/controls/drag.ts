/**
 * A finger that holds a control: told once when it comes down and once when it goes, wherever it is by then.
 *
 * Controls stand on pages that scroll, so a finger that starts up or down may mean the page. It takes a control when it
 * starts sideways, taps, rests on it, or comes down on its grip.
 */
import { XC } from '../../core/host';
import { canScroll, stopsScrolling, type TouchPoint } from '../touch';

interface Drag {
  /** A touch that isn't accepted is left to what lies around the control. */
  accepts?(finger: TouchPoint): boolean;
  /** The control moves sideways only: up and down always mean the page, and a finger that rests doesn't take it. */
  sideways?: boolean;
  /** What is taken at once, whichever way the finger goes. */
  grip?: Element | null;
  start(finger: TouchPoint, target: EventTarget | null): void;
  move(finger: TouchPoint): void;
  end(): void;
}

interface Finger extends TouchPoint {
  identifier?: number;
}
type FingerEvent = Event & { changedTouches?: ArrayLike<Finger>; touches?: ArrayLike<Finger> };

/** After this way, in pixels, it is clear where a finger goes. */
const CLEAR = 4;
/** A finger that has rested for so long, in milliseconds, doesn't scroll. */
const REST = 200;

const fingersOf = ({ changedTouches, touches }: FingerEvent): Finger[] =>
  Array.from(changedTouches?.length ? changedTouches : (touches ?? []));

function consume(event: Event): void {
  if (event.cancelable) event.preventDefault();
  event.stopPropagation();
}

/** Whether the finger may still turn out to mean the page. A mouse never does: the host makes its touches itself. */
function mayScroll(element: HTMLElement, { sideways, grip }: Drag, finger: TouchPoint, event: Event): boolean {
  if (!event.isTrusted) return false;
  return sideways || (!(grip && isOn(grip, finger)) && canScroll(element));
}

export function onDrag(element: HTMLElement, drag: Drag): void {
  let held: AbortController | null = null;

  const follow = (first: Finger, target: EventTarget | null, isClear: boolean): void => {
    held = new AbortController();
    const { signal } = held;
    const release = (): void => {
      held?.abort();
      held = null;
    };
    let isTaken = false;
    const take = (): void => {
      isTaken = true;
      drag.start(first, target);
    };
    /** Takes the control unless the finger goes up or down. Nothing yet while that isn't clear. */
    const decide = (finger: Finger, hasGone = false): void => {
      const [aside, along] = [Math.abs(finger.pageX - first.pageX), Math.abs(finger.pageY - first.pageY)];
      const isTap = Math.max(aside, along) < CLEAR;
      if (isTap ? hasGone : aside > along) take();
      else if (!isTap) release();
    };
    if (isClear) take();
    else if (!drag.sideways) {
      const resting = setTimeout(take, REST);
      signal.addEventListener('abort', () => clearTimeout(resting));
    }

    const on = (name: string, run: (event: Event, finger?: Finger) => void): void =>
      document.addEventListener(
        name,
        (event) => {
          // The screen has gone under the finger: nobody waits for the value any more.
          if (!element.isConnected) return release();
          const fingers = fingersOf(event);
          const finger = fingers.find(({ identifier }) => identifier === first.identifier);
          if (finger || !fingers.length) run(event, finger);
        },
        { signal, capture: true, passive: false },
      );
    on(XC.MOVE_EVT, (event, finger) => {
      if (!isTaken && finger) decide(finger);
      if (!isTaken) return;
      consume(event);
      if (finger) drag.move(finger);
    });
    const end = (event: Event): void => {
      release();
      if (!isTaken) return;
      consume(event);
      drag.end();
    };
    on(XC.END_EVT, (event, finger) => {
      if (!isTaken && finger) decide(finger, true);
      end(event);
    });
    on('touchcancel', end);
  };

  const begin = (event: Event): void => {
    const [finger] = fingersOf(event);
    if (!finger || drag.accepts?.(finger) === false) return;
    const isClear = !mayScroll(element, drag, finger, event);
    if (isClear) consume(event);
    // What lies around the control doesn't take it for a tap of its own.
    else event.stopPropagation();
    // A second finger on the control changes nothing.
    if (held || (!isClear && stopsScrolling(element, event))) return;
    follow(finger, event.target, isClear);
  };
  element.addEventListener(XC.START_EVT, begin, { passive: false });
  // A finger that rests on a picture would open its menu, and lose its hold.
  element.addEventListener('contextmenu', (event) => event.preventDefault());
}

/** Something that slides along a line. Places run from 0 to 1 over its whole travel. */
export interface Slide {
  vertical?: boolean;
  /** What is taken at once where up and down could also mean the page. */
  grip?: Element | null;
  /** How far it can go, in pixels. */
  travel(): number;
  /** Where it stands when it is taken. A finger beside it may bring it there first; keys take it without one. */
  grab(finger?: TouchPoint, target?: EventTarget | null): number;
  move(place: number): void;
  end(): void;
}

/** The finger keeps the spot by which it holds the thing, also after it has been beyond an end. */
export function onSlide(element: HTMLElement, slide: Slide): void {
  const along = (finger: TouchPoint): number => (slide.vertical ? finger.pageY : finger.pageX);
  let travel = 1;
  let origin = 0;
  onDrag(element, {
    sideways: !slide.vertical,
    grip: slide.grip,
    start(finger, target) {
      travel = Math.max(slide.travel(), 1);
      origin = along(finger) - slide.grab(finger, target) * travel;
    },
    move: (finger) => slide.move(withinTrack((along(finger) - origin) / travel)),
    end: slide.end,
  });
}

export const withinTrack = (place: number): number => Math.min(Math.max(place, 0), 1);

/** Where a finger is in an element, in pixels from its top left corner. */
export function pointIn(element: Element, finger: TouchPoint): { x: number; y: number } {
  const { left, top } = element.getBoundingClientRect();
  return { x: finger.pageX - window.scrollX - left, y: finger.pageY - window.scrollY - top };
}

export function isOn(element: Element, finger: TouchPoint): boolean {
  const { width, height } = element.getBoundingClientRect();
  const { x, y } = pointIn(element, finger);
  return x >= 0 && y >= 0 && x <= width && y <= height;
}

/** Where a finger is as seen from an element's middle; the angle runs clockwise from 0 straight below to 360. */
export function aroundCentre(element: Element, finger: TouchPoint) {
  const { width, height } = element.getBoundingClientRect();
  const { x, y } = pointIn(element, finger);
  const [right, down] = [x - width / 2, y - height / 2];
  const angle = (Math.atan2(-right, down) * 180) / Math.PI;
  return { right, down, distance: Math.hypot(right, down), radius: width / 2, angle: (angle + 360) % 360 };
}
