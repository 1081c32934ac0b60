/** Whether the gateways let themselves be armed and disarmed by way of the cloud. */
import type { GatewayError } from '../../../core/gateway';
import type { GatewayRecord } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import { storeInfo } from '../../../services/stored-gateways';
import { reasonOf } from '../../../settings/gateways/pin';
import { FramedScreen, noticeFor } from '../../../settings/gateways/screen';
import { MFormBuilder } from '../../../ui/forms';
import { join, text } from '../../../ui/markup';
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

  /** What the gateway with the alarm does: another one that is away or locked changes nothing about that. */
  private async read(): Promise<boolean> {
    const [error, { rcs }] = await ask(MGateway.getUXA(this.record)!, '/info');
    if (error) {
      MNoty.info(text('error_getting_gw_info'));
      MGateway.evalErrorCode(error);
    }
    return !error && Number(rcs) === 1;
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
    // Its own gateway comes first, and has taken it when another one refuses.
    const isKept = refusal?.gateway === this.record;
    if (!isKept) storeInfo(this.record, { _rcs: rcs });
    if (!refusal) return MNoty.success(text('t_success_change_alarm'));
    const reason = await reasonOf(refusal.gateway, refusal.error);
    MNoty.warning(join(refusal.gateway.name, ': ', text(reason ?? noticeFor(refusal.error, 'error_general'))));
    if (isKept) this.drawSwitch(!on);
  }
}
