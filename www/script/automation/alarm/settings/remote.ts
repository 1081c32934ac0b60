/** Whether the gateways let themselves be armed and disarmed by way of the cloud. */
import { type GatewayError, unlessDone } from '../../../core/gateway';
import type { GatewayRecord } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import { storeInfo } from '../../../services/stored-gateways';
import { FramedScreen } from '../../../settings/gateways/screen';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { firstRefusal, guardedGateways } from '../arming/requests';

/**
 * Loads the gateways, reads the switch from them, and writes a change back to all of them. The
 * switch stands for the whole group and not for the one record it was opened with.
 */
export class MAlarmCloudActivationSettingsView extends FramedScreen {
  /**
   * Filled by `load` before the switch is drawn, and then used for reading as well as for saving.
   */
  private gateways: GatewayRecord[] = [];

  constructor(private readonly record: GatewayRecord) {
    super();
  }

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const gateways = await guardedGateways(this.record);
    if (!gateways) return MNoty.warning(text('errorgettingsysteminfo'));
    this.gateways = gateways;
    // Checked after each wait, so that a screen that was left neither asks the gateways nor draws.
    if (this.scope.ended) return;
    const isOn = await this.wait(() => this.read());
    if (!this.scope.ended) this.drawSwitch(isOn);
  }

  /** Off as soon as one of them has it off, or doesn't tell. */
  private async read(): Promise<boolean> {
    for (const gateway of this.gateways) {
      // `rcs` may come as a number or as text, hence the Number. '1' and 1 both count as on; a
      // missing value gives NaN and counts as off.
      const [error, { rcs }] = await ask(MGateway.getUXA(gateway)!, '/info');
      // The general notice appears only where evalErrorCode returns nothing truthy for the error.
      if (error && !MGateway.evalErrorCode(error)) MNoty.info(text('error_getting_gw_info'));
      if (error || Number(rcs) !== 1) return false;
    }
    return true;
  }

  private drawSwitch(isOn: boolean): void {
    const form = new MFormBuilder()
      .addInfo(text('t_info_activate_alarm_cloud'), undefined, true, true)
      .addDivider()
      .addSwitch({
        name: 'remote-activation',
        value: isOn,
        label: text('remote_activation'),
        callback: (on) => void this.save(on),
      });
    this.content.replaceChildren(form.build());
  }

  private async save(on: boolean): Promise<void> {
    // The gateway keeps the switch as 1 or 0, and the same number serves to check the result and
    // to update the stored record.
    const rcs = on ? 1 : 0;
    const write = async (record: GatewayRecord): Promise<GatewayError | null> => {
      const gateway = MGateway.getUXA(record)!;
      const [error] = await ask(gateway, '/config', { rcs });
      // An error alone doesn't prove that the write failed, as the answer may have been lost on
      // its way. The gateway is therefore asked for its `rcs`, which is compared with the wanted
      // one.
      return unlessDone(error, async () => Number((await ask(gateway, '/info'))[1].rcs) === rcs);
    };
    // Goes on only without a refusal. Otherwise the stored `_rcs` stays as it was and no success
    // is told.
    const refusal = await this.wait(() => firstRefusal(this.gateways, write));
    if (refusal) {
      if (!MGateway.evalErrorCode(refusal.error)) MNoty.warning(text('error_general'));
      return;
    }
    // Stored for the record this screen was opened with, not for each gateway of the group.
    storeInfo(this.record, { _rcs: rcs });
    MNoty.success(text('t_success_change_alarm'));
  }
}
