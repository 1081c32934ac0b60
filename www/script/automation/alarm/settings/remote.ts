/** Whether the gateways let themselves be armed and disarmed by way of the cloud. */
import { SystemData } from '../../../../modules/systemdata';
import type { GatewayError } from '../../../core/gateway';
import type { GatewayRecord } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import { FramedScreen } from '../../../settings/gateways/screen';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { firstRefusal, guardedGateways } from '../arming/requests';

export class MAlarmCloudActivationSettingsView extends FramedScreen {
  private gateways: GatewayRecord[] = [];

  constructor(private readonly record: GatewayRecord) {
    super();
  }

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    this.gateways = (await guardedGateways(this.record)) ?? [];
    if (!this.gateways.length || this.scope.ended) return;
    const isOn = await this.wait(() => this.read());
    if (!this.scope.ended) this.drawSwitch(isOn);
  }

  /** On when all say so. */
  private async read(): Promise<boolean> {
    for (const gateway of this.gateways) {
      const [error, { rcs }] = await ask(MGateway.getUXA(gateway)!, '/info');
      if (error) {
        MNoty.info(text('error_getting_gw_info'));
        MGateway.evalErrorCode(error);
      }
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
    const rcs = on ? 1 : 0;
    const write = async (gateway: GatewayRecord): Promise<GatewayError | null> =>
      (await ask(MGateway.getUXA(gateway)!, '/config', { rcs }))[0];
    const refusal = await this.wait(() => firstRefusal(this.gateways, write));
    if (refusal) {
      MNoty.warning(text('error_general'));
      MGateway.evalErrorCode(refusal.error);
      // Not all have taken it: what was there before still holds.
      return this.drawSwitch(!on);
    }
    this.record.info._rcs = rcs;
    SystemData.saveGateway(this.record);
    MNoty.success(text('t_success_change_alarm'));
  }
}
