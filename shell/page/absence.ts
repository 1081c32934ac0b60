/** Tells the app of a pause, as a phone does, after the computer has slept or the window was hidden for long. */

const LOOK = 5000;
/** No look comes so late while the computer is awake, but in a window that has been hidden for long. */
const ASLEEP = 10_000;
/** Browsers slow down what a hidden page does; a short look elsewhere does no harm. */
const LONG = 60_000;

/**
 * The pause is told afterwards, together with its end: a hidden window still has to hear the gateways, for an alarm or
 * for a firmware update that is under way.
 */
export function watchAbsence(): void {
  let lastLook = Date.now();
  let lastSeen = lastLook;
  let hasSlept = false;
  const look = (): void => {
    const now = Date.now();
    hasSlept ||= now - lastLook > ASLEEP;
    lastLook = now;
    if (document.visibilityState === 'hidden') return;
    const wasAbsent = hasSlept || now - lastSeen > LONG;
    lastSeen = now;
    hasSlept = false;
    if (wasAbsent) window.XC?.applicationPause(() => window.XC?.applicationResume());
  };
  setInterval(look, LOOK);
  document.addEventListener('visibilitychange', look);
}
