/** Views below the top page wait with redrawing until the user comes back to them. */
import { MRemoteHandler } from '../../core/modes';
import type { Scope } from '../../core/scope';
import { MHeartbeat } from '../../services/heartbeat';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';

export function isOnTopPage(element: HTMLElement): boolean {
  const page = element.closest('.page');
  return !page || page === MPageHandler.current()?.view;
}

/** What gateways have told while the network was lost was heard by nobody: what is seen now has to be read again. */
export function onReturn(scope: Scope, element: HTMLElement, read: () => void): void {
  const { HEARTBEAT_OK, HEARTBEAT_FAILED } = MEvents;
  const readIf = (isBack: boolean): void => {
    if (isBack && isOnTopPage(element)) read();
  };
  scope.add(MEvents.on(HEARTBEAT_OK, HEARTBEAT_FAILED, () => readIf(MHeartbeat.getReturnedGateways().length > 0)));
  // By way of the cloud no gateway is asked how it is.
  window.addEventListener('online', () => readIf(MRemoteHandler.isRemote()), { signal: scope.signal });
}
