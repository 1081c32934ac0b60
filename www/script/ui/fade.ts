/** The one motion of pages, notices and overlays. */
export const FADE = 250;

/** Who asked the system for less motion gets none. */
export const duration = (time = FADE): number =>
  window.matchMedia?.('(prefers-reduced-motion: reduce)').matches ? 0 : time;

const fade = (element: HTMLElement, from: number | null, to: number, time: number): Promise<void> => {
  const opacity = from ?? Number(getComputedStyle(element).opacity);
  const lasting = duration(time);
  element.style.opacity = String(to);
  if (element.animate && lasting)
    element.animate({ opacity: [opacity, to] }, { duration: lasting, easing: 'ease-out' });
  // The timer, not the animation, says when it has ended: a page in the background runs no animations.
  return new Promise((resolve) => setTimeout(resolve, lasting));
};

export const fadeIn = (element: HTMLElement, to = 1, time = FADE): Promise<void> => fade(element, 0, to, time);
export const fadeOut = (element: HTMLElement, time = FADE): Promise<void> => fade(element, null, 0, time);
