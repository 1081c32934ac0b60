/** Teaches Rehau's SmartGuard in. The second generation is known by the QR code on it. */
import type { Params, Reply } from '../../../core/gateway';
import type { DeviceInfo } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import type { Child } from '../../../ui/dom';
import type { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { readRehauCode } from '../labels';
import { LearnMode } from '../learn-mode';
import { learnENOCEAN } from '../requests';
import { EnOceanScreen } from '../teachin';
import { withPlainFailure } from '../wizards/wizard';
import { addToActivationRules, addToAlarm, alarmGatewayOf } from './alarm';
import { isSecondGeneration } from './generation';

/**
 * In milliseconds; replaces the 20 seconds that learnENOCEAN waits by default.
 */
const TIMEOUT = 35_000;

export class MAddRehauSmartGuardDeviceView extends EnOceanScreen {
  /**
   * Has to stay above mode and qrCodes: fields are set in the order they are written, and both
   * read this one.
   */
  private readonly isSecond = isSecondGeneration(this.item.subtype);
  private readonly mode = new LearnMode(this.scope, this.isSecond ? 0 : 1);
  protected override readonly stick = undefined;
  protected override readonly waiting = 't_learn_rehau_smartguard_search';
  /**
   * Only the second generation offers the code. What is read from it reaches the request through
   * parameters().
   */
  protected override readonly qrCodes = this.isSecond ? { vendor: 'rehau', read: readRehauCode } : undefined;

  protected override get vendor(): string {
    return 'rehau';
  }
  protected override get helpVendor(): string {
    return 'rehau';
  }
  protected override get defaultName(): string {
    return 'Rehau SmartGuard';
  }
  protected override get target(): string {
    return this.item.target ?? 'window';
  }
  protected override _getLearnText(): Child {
    return this.isSecond ? text('t_learn_rehau_smartguard_2') : text('t_learn_rehau_smartguard', text('start'));
  }
  protected override extendForm(form: MFormBuilder): void {
    this.mode.addTo(form);
  }

  /**
   * Key and address come from the label, if one was read. A missing one is left out altogether,
   * not sent as undefined, and one that is there replaces an entry of the same name from the base
   * class.
   */
  protected override parameters(): Params {
    const { key, address } = this.label ?? {};
    return { ...super.parameters(), saLearnMode: this.mode.chosen, ...(key && { key }), ...(address && { address }) };
  }
  /** The sensor joins the alarm before it is stored; it is stored also when that fails. */
  protected override async request(): Promise<Reply> {
    const reply = await withPlainFailure(() => this.wait(() => learnENOCEAN(this.gateway, this.parameters(), TIMEOUT)));
    const gateway = MGateway.getUXA(this.gateway);
    const alarm = alarmGatewayOf(this.gateway);
    const { sid, data } = reply ?? {};
    // Joining needs a connected gateway, an alarm on it and a reply that is a device. If one is
    // missing, the reply goes back unchanged and without a notice.
    if (!gateway || !alarm || !this.isDevice(reply ?? {})) return reply;
    // The commands and the alarm entry name the sensor by its sid. Without one the user is warned,
    // but the sensor is still handed on to be stored.
    if (!sid) {
      MNoty.warning(text('t_err_add_to_alarm'));
      return reply;
    }
    // Nothing is armed yet, so the sensor's own alarms are off.
    const quiet = (cmd: string) => ask(gateway, 'SendGenericCmd', { id: sid, data: { cmd } }, { method: 'POST' });
    // The order matters: the sensor is silenced before it joins the alarm, and the activation
    // rules follow once it has joined. Errors that ask returns aren't looked at, so a refused
    // preAlarmOff doesn't keep alertOff from being sent.
    await this.wait(async () => {
      await quiet('preAlarmOff');
      await quiet('alertOff');
      // Put together by hand from the reply, because there is no stored record of the sensor yet.
      const info = { sys: 'uxa', type: 'ENOCEAN', vendor: 'rehau', data, sid, gateway: this.gateway.index };
      await addToAlarm({ info }, alarm);
      await addToActivationRules(alarm);
    }, null);
    return reply;
  }
  /**
   * The reply spells it hopCount, the record hopcount; the settings row reads the latter.
   */
  protected override about(reply: Reply): Partial<DeviceInfo> {
    const { deviceProtocol, hopCount } = reply;
    return { ...super.about(reply), vendor: 'rehau', deviceProtocol, hopcount: hopCount };
  }
}
