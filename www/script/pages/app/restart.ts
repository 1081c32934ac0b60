/** Lets the app begin anew, in another language or with nothing stored. */
import { APP } from '../../core/app';
import { MUpdateHandler } from '../../services/updates';
import { MOverlay } from '../../ui/overlay';

/** By then the host has put away what the app gave it to store. */
const DELAY = 1500;

export function restartApp(): void {
  MOverlay.set({ spin: true, force: true });
  // A phone's shell outlasts the page, and would keep the ports from the next one.
  MUpdateHandler.stopSocket();
  setTimeout(() => APP.restart(), DELAY);
}
