/** Settles which gateway a device is taught into, and that it can take one now. */
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { ask, closedBy, MGateway, uxaGateways } from '../../services/gateway';
import { MSelectDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';

/** The page has faded in by then. */
const DIALOG_DELAY = 500;

/** Null when the user picks none. The question waits while another page covers the screen that asks it, and goes with it. */
export async function chosenGateway(owner: Scope, isOnTop: () => boolean): Promise<GatewayRecord | null> {
  const gateways = uxaGateways();
  if (gateways.length < 2) return gateways[0] ?? null;
  return new Promise((resolve) => {
    const question = (): void => {
      if (!isOnTop()) return void owner.after(DIALOG_DELAY, question);
      const dialog = new MSelectDlg(gateways.map((gateway) => ({ text: gateway.name, value: gateway })))
        .setTitle(text('select_gateway'))
        .setCallback(resolve)
        .setOverlayCallback(() => resolve(null))
        .show();
      owner.onEnd(() => dialog.hide());
    };
    owner.after(DIALOG_DELAY, question);
  });
}

/** Key of the text that says why the gateway can't teach a device in; nothing when it can. */
export async function refusalOf(record: GatewayRecord): Promise<string | undefined> {
  const gateway = MGateway.getUXA(record);
  const [error, reply] = gateway ? await busy(null, () => ask(gateway, '/info')) : [];
  if (MGateway.evalErrorCode(error, record)) return closedBy(error);
  if (error || !reply) return 't_error_getting_gw_info';
  return reply.locked === true ? 't_info_gateway_locked' : undefined;
}
