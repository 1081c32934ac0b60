/** Tells the app of a pause, as a phone does, after the computer has slept or the window was hidden for long. */

const LOOK = 10_000;
/** Browsers slow down what a hidden page does; a short look elsewhere does no harm. */
const LONG = 60_000;

/**
 * The pause is told afterwards, together with its end: a hidden window still has to hear the gateways, for an alarm or
 * for a firmware update that is under way.
 */
export function watchAbsence(): void {
  let lastSeen = Date.now();
  const look = (): void => {
    if (document.visibilityState === 'hidden') return;
    const absence = Date.now() - lastSeen;
    lastSeen = Date.now();
    if (absence > LONG) window.XC?.applicationPause(() => window.XC?.applicationResume());
  };
  setInterval(look, LOOK);
  document.addEventListener('visibilitychange', look);
}
