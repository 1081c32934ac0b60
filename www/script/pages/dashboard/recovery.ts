/** Ends the recovery mode of gateways that were left in it: they restart, and the app waits until they are back. */
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { ask, MGateway } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { MConfirmDlg } from '../../ui/dialogs';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy, MOverlay } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';

/** Seconds for the gateways to come back: less for who looks at the one that is meant, and can read it again himself. */
const [PATIENCE, AT_THE_GATEWAY] = [60, 30];
const GATEWAY_PAGES = ['gateway-detail', 'gateways-list'];
const SECOND = 1000;
/** The good news can be read before the overlay goes. */
const READING_TIME = 2000;

/** Every heartbeat finds the gateways again: while the user is asked or the procedure runs, nothing further is done. */
export function watchRecovery(scope: Scope): void {
  let isBusy = false;
  const callback = (): void => {
    void recover(scope).finally(() => {
      isBusy = false;
    });
  };
  const askUser = (): void => {
    if (isBusy) return;
    isBusy = true;
    new MConfirmDlg({ body: text('t_recovery_mode_active'), noCancel: true, callback }).show();
  };
  scope.add(MEvents.on(MEvents.HEARTBEAT_RECOVERY_TRUE, askUser));
}

async function recover(scope: Scope): Promise<void> {
  const gateways = MHeartbeat.getRecoveryModeGateways();
  if (!gateways.length) return;
  if (!(await busy(null, () => restart(gateways)))) return MNoty.warning(text('request_error'));
  const seconds = GATEWAY_PAGES.includes(MPageHandler.current()?.name ?? '') ? AT_THE_GATEWAY : PATIENCE;
  await busy(countdown(seconds), () => returned(gateways, scope, seconds));
}

/** One after another; the first that refuses ends it. */
async function restart(gateways: GatewayRecord[]): Promise<boolean> {
  for (const record of gateways) {
    const [error] = await ask(MGateway.getUXA(record)!, '/restart', { mode: 1 });
    if (error) return false;
  }
  return true;
}

const countdown = (seconds: number) => text('searching_gateway', seconds);

/** A gateway that restarts doesn't answer, and one that doesn't answer isn't found in recovery mode either. */
function returned(gateways: GatewayRecord[], scope: Scope, seconds: number): Promise<void> {
  const wait = scope.child();
  const isBack = ({ index }: GatewayRecord): boolean =>
    !MHeartbeat.getOfflineGateways().some((offline) => offline.index === index);
  return new Promise((resolve) => {
    wait.onEnd(resolve);
    let left = seconds;
    const stop = wait.every(SECOND, () => {
      left--;
      if (left > 0) MOverlay.updateText(countdown(left));
      else wait.end();
    });
    const found = wait.add(
      MEvents.on(MEvents.HEARTBEAT_RECOVERY_FALSE, () => {
        if (!gateways.every(isBack)) return;
        stop();
        found.off();
        MOverlay.updateText(text('found_gateway'));
        wait.after(READING_TIME, () => {
          wait.end();
          MEvents.trigger(MEvents.HEARTBEAT_OK);
        });
      }),
    );
  });
}
