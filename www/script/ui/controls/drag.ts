/** A finger that holds a control: told once when it comes down and once when it goes, wherever it is by then. */
import { XC } from '../../core/host';
import type { TouchPoint } from '../touch';

export interface Drag {
  /** A touch that isn't accepted is left to what lies around the control. */
  accepts?(finger: TouchPoint): boolean;
  start(finger: TouchPoint, target: EventTarget | null): void;
  move(finger: TouchPoint): void;
  end(): void;
}

interface Finger extends TouchPoint {
  identifier?: number;
}
type FingerEvent = Event & { changedTouches?: ArrayLike<Finger>; touches?: ArrayLike<Finger> };

const fingersOf = ({ changedTouches, touches }: FingerEvent): Finger[] =>
  Array.from(changedTouches?.length ? changedTouches : (touches ?? []));

export function onDrag(element: HTMLElement, drag: Drag): void {
  let held: AbortController | null = null;

  const consume = (event: Event): void => {
    if (event.cancelable) event.preventDefault();
    event.stopPropagation();
  };

  const follow = (first: Finger): void => {
    held = new AbortController();
    const { signal } = held;
    const release = (): void => {
      held?.abort();
      held = null;
    };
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
    const end = (event: Event): void => {
      consume(event);
      release();
      drag.end();
    };
    on(XC.MOVE_EVT, (event, finger) => {
      consume(event);
      if (finger) drag.move(finger);
    });
    on(XC.END_EVT, end);
    on('touchcancel', end);
  };

  const begin = (event: Event): void => {
    const [finger] = fingersOf(event);
    if (!finger || drag.accepts?.(finger) === false) return;
    consume(event);
    // A second finger on the control changes nothing.
    if (held) return;
    drag.start(finger, event.target);
    follow(finger);
  };
  element.addEventListener(XC.START_EVT, begin, { passive: false });
}

/** Something that slides along a line. Places run from 0 to 1 over its whole travel. */
export interface Slide {
  vertical?: boolean;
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
    start(finger, target) {
      travel = Math.max(slide.travel(), 1);
      origin = along(finger) - slide.grab(finger, target) * travel;
    },
    move: (finger) => slide.move(part((along(finger) - origin) / travel)),
    end: slide.end,
  });
}

export const part = (place: number): number => Math.min(Math.max(place, 0), 1);

/** Where a finger is in an element, in pixels from its top left corner. */
export function pointIn(element: Element, finger: TouchPoint): { x: number; y: number } {
  const { left, top } = element.getBoundingClientRect();
  return { x: finger.pageX - window.scrollX - left, y: finger.pageY - window.scrollY - top };
}

/** Where a finger is as seen from an element's middle; the angle runs clockwise from 0 straight below to 360. */
export function aroundCentre(element: Element, finger: TouchPoint) {
  const { width, height } = element.getBoundingClientRect();
  const { x, y } = pointIn(element, finger);
  const [right, down] = [x - width / 2, y - height / 2];
  const angle = (Math.atan2(-right, down) * 180) / Math.PI;
  return { right, down, distance: Math.hypot(right, down), radius: width / 2, angle: (angle + 360) % 360 };
}
