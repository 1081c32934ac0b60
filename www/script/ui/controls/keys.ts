/** Sliders for the keyboard and for screen readers. A key is a small drag: it moves while pressed, then lets go. */
import { XC } from '../../core/host';
import { type Slide, withinTrack } from './drag';
import type { Scale } from './scale';

const BOTH: Record<string, number> = { ArrowRight: 1, ArrowLeft: -1, Home: -Infinity, End: Infinity };
/** Steps along the line: to the right, or downwards. */
const HORIZONTAL: Record<string, number> = { ...BOTH, ArrowUp: 1, ArrowDown: -1, PageUp: 10, PageDown: -10 };
const VERTICAL: Record<string, number> = { ...BOTH, ArrowUp: -1, ArrowDown: 1, PageUp: -10, PageDown: 10 };

/** Milliseconds in which keys go on from what the last one has set. Meanwhile the device confirms earlier commands. */
const SERIES = 3000;

export function onKeys(element: HTMLElement, slide: Omit<Slide, 'travel'>, steps: () => number, label?: string): void {
  element.setAttribute('role', 'slider');
  element.setAttribute('aria-orientation', slide.vertical ? 'vertical' : 'horizontal');
  if (label) element.setAttribute('aria-label', label);
  element.tabIndex = 0;

  let place: number | null = null;
  let last: { place: number; until: number } | null = null;
  const forget = (): void => {
    last = null;
  };
  element.addEventListener('keydown', (event) => {
    const moved = (slide.vertical ? VERTICAL : HORIZONTAL)[event.key];
    if (event.target !== element || moved === undefined) return;
    event.preventDefault();
    if (place === null) {
      const shown = slide.grab();
      place = last && Date.now() < last.until ? last.place : shown;
    }
    place = withinTrack(place + moved / steps());
    slide.move(place);
  });
  const release = (): void => {
    if (place === null) return;
    last = { place, until: Date.now() + SERIES };
    window.addEventListener(XC.START_EVT, forget, { once: true, capture: true, passive: true });
    place = null;
    slide.end();
  };
  element.addEventListener('keyup', release);
  element.addEventListener('blur', () => {
    release();
    forget();
  });
}

/** What a screen reader says of a slider. */
export function announce(element: HTMLElement, { low, high }: Scale, value: number, text = String(value)): void {
  const told = { valuemin: low, valuemax: high, valuenow: value, valuetext: text };
  for (const [name, content] of Object.entries(told)) element.setAttribute(`aria-${name}`, String(content));
}
