/** Asks for the PIN of an older alarm. The dialog closes once the gateway has taken it. */
import type { GatewayRecord } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { MInputDlg } from '../../../ui/dialogs';
import { MEvents } from '../../../ui/events';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { forgetFailures } from '../arming/told';
import { alarmNotice, disarm, isAlarmPin } from './requests';

/** `send` gives the notice of a refusal. */
export function askAlarmPin(send: (pin: string) => Promise<TextKey | null>, done: () => void): MInputDlg {
  const dialog = new MInputDlg().setLabel(text('enter_pin')).isNumericPassword();
  dialog.setCallback(async (pin) => {
    if (!isAlarmPin(pin)) return;
    const refusal = await busy(null, () => send(pin));
    if (refusal) return MNoty.error(text(refusal));
    dialog.hide();
    done();
  });
  return dialog.show();
}

/** Also where the pad arms another alarm by now, that of the main gateway. */
export function askToDisarm(gateway: GatewayRecord, done?: () => void): void {
  const send = async (pin: string): Promise<TextKey | null> => {
    const [error] = await disarm(gateway, pin);
    return error && alarmNotice(error);
  };
  askAlarmPin(send, () => {
    forgetFailures();
    MNoty.success(join(gateway.name, ': ', text('alarm_deactivated')));
    MEvents.trigger(MEvents.ALARM_UPDATE);
    MEvents.trigger(MEvents.TASK_EDITED);
    done?.();
  });
}
