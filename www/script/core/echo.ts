/** Tells what the user does apart from what the browser adds to it. */

/** Mouse events and a click follow a finger, and a click some keys. They come within this time, in milliseconds. */
const ECHO = 1000;

/** The result tells whether an event only follows one of those named here. */
export function watchEchoes(names: string[], counts: (event: Event) => boolean): (event: Event) => boolean {
  let last = Number.NEGATIVE_INFINITY;
  const remember = (event: Event): void => {
    if (!counts(event)) return;
    last = event.timeStamp;
    // An element that goes meanwhile hears alone of the finger's end.
    if (event.type === 'touchstart') {
      event.target?.addEventListener('touchend', remember, { once: true, passive: true });
    }
  };
  for (const name of names) window.addEventListener(name, remember, { capture: true, passive: true });
  return ({ timeStamp }) => timeStamp - last < ECHO;
}
