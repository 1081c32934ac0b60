/**
 * Knows when what is seen may be old. Gateways tell their news once: who slept, had no network or couldn't listen has
 * missed them.
 */
import { MRemoteHandler } from '../core/modes';
import type { Scope } from '../core/scope';
import { MEvents } from '../ui/events';
import { MHeartbeat } from './heartbeat';
import { MUpdateHandler } from './updates';

/** No news come by way of the cloud, so its users see them at the next look. */
const LOOK = 30_000;

/** After a pause, a gateway's return, or a change between home and cloud. */
export function onMissedNews(scope: Scope, read: () => void): void {
  const { APP_RESUME, HEARTBEAT_OK, HEARTBEAT_FAILED } = MEvents;
  const readIf = (isMissed: boolean): void => {
    if (isMissed) read();
  };
  scope.add(MEvents.on(APP_RESUME, read));
  scope.add(MUpdateHandler.onReopened(read));
  scope.add(MEvents.on(HEARTBEAT_OK, HEARTBEAT_FAILED, () => readIf(MHeartbeat.getReturnedGateways().length > 0)));
  scope.add(MRemoteHandler.onSwitch(read));
  // By way of the cloud no gateway is asked how it is.
  window.addEventListener('online', () => readIf(MRemoteHandler.isChosen()), { signal: scope.signal });
}

/** For the states of what gateways drive: while the cloud is used, and when one of them has fallen silent. */
export function whileUntold(scope: Scope, read: () => void): void {
  scope.every(LOOK, () => MRemoteHandler.isChosen() && read());
  scope.add(MEvents.on(MEvents.HEARTBEAT_FAILED, () => void (MHeartbeat.getLostGateways().length && read())));
}
