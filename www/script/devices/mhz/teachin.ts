/** Teaches in what MHZ's own remote control drives. Older ones are of the DY system. */
import { MHZ } from '../../../modules/gateway/systems/mhz';
import type { GatewayObject, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { LearnFailure, LearnScreen, learned, learnedDevice, learnWith } from '../kit/learn';

/**
 * Names the select in the form, and is also the key under which its choice is read back.
 */
const TYPE = 'type-select';

export class MAddMhzMhzDeviceView extends LearnScreen {
  protected readonly system = 'MHZ';
  protected override readonly instruction = 'select_devicetype';
  protected override readonly choices = [
    [TYPE, 'devicetypes', { double_roller: 'double_roller', roller: 'roller' }, this.item.target ?? 'roller'],
  ] as const;

  /**
   * Used for the name and for _target, so both follow the user's choice. "shutter" stands in while
   * nothing is chosen.
   */
  protected override get kind(): string {
    return this.chosen(TYPE) || 'shutter';
  }
  protected override get defaultName(): string {
    return `MHZ ${text(this.kind)}`;
  }
  protected override extendForm(form: MFormBuilder): void {
    super.extendForm(form);
    form.addInfo(text('t_learnRemoteControl_mhz'), undefined, true);
  }

  /** The gateway first hears the remote control, which tells the address of its shade. */
  protected override async request(gateway: GatewayObject): Promise<Reply> {
    // A failure becomes an empty reply, which here means that nothing was heard and the older
    // system gets its turn.
    const heard = await this.wait(() => learned((done) => MHZ.learn(gateway, { type: 'blind' }, done))).catch(
      (): Reply => ({}),
    );
    // Empty and incomplete replies differ: with nothing heard, DY is tried, but a reply without an
    // address ends in an error.
    if (!Object.keys(heard).length) return this.learnOlder(gateway);
    const { adr: address } = heard;
    if (!address) throw new LearnFailure('t_learn_error');
    await this.ask(text('t_learn_mhz_success'), 'teachin_now');
    // The second call names the address just heard, so it teaches in that shade instead of
    // listening again.
    const parameters = { type: 'blind', address };
    const taught = await this.wait(() =>
      learnedDevice('MHZ', gateway, (done) => MHZ.learn(gateway, parameters, done), { textKey: 't_learn_error' }),
    );
    if (!this.isDevice(taught)) throw new LearnFailure('t_learn_error');
    // The reply is spread last, so a type of its own would win over "MHZ". The DY branch works the
    // same way.
    return { type: 'MHZ', ...taught };
  }
  private async learnOlder(gateway: GatewayObject): Promise<Reply> {
    await this.ask(text('t_learn_mhz_remote_dy'), 'start');
    return { type: 'DY', ...(await this.wait(() => learnWith('DY', gateway, {}))) };
  }

  protected override about({ type, data }: Reply): Partial<DeviceInfo> {
    // A reply without data counts as a shutter. The chosen kind is stored as _target just when the
    // catalog item has a target: a roller picked as double_roller is stored as double_roller.
    return { type, data: data || 'shutter', ...(this.item.target && { _target: this.kind }) };
  }
}
