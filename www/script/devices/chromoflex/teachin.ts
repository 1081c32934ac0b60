/** Teaches a Chromoflex controller in by the group that is set at it. */
import { Systems } from '../../../modules/gateway';
import type { GatewayObject, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import type { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { LearnScreen, registered } from '../kit/learn';

/**
 * Ties what a controller is called, how many channels it offers and which group address its form
 * starts with to the system that registers it. The screen reads all of these from one chosen
 * model, so they can't get mixed.
 */
interface Model {
  system: 'CF3' | 'CF4';
  name: string;
  channels: number;
  address: string;
}
const CF3: Model = { system: 'CF3', name: 'CF3', channels: 3, address: '08' };
const PRO: Model = { system: 'CF4', name: 'PRO', channels: 4, address: '000010' };

export class MAddCfDeviceView extends LearnScreen {
  /**
   * Only the subtype 'cf3' leads to CF3, and any other one ends at PRO. This field has to stand
   * above system, which reads it: class fields are set in the order in which they are written.
   */
  private readonly model = this.item.subtype === 'cf3' ? CF3 : PRO;
  protected readonly system = this.model.system;
  protected override readonly instruction = 't_learnCF';

  protected override get helpVendor(): string {
    return 'CF';
  }
  protected override get defaultName(): string {
    return `Chromoflex ${this.model.name}`;
  }

  protected override extendForm(form: MFormBuilder): void {
    const { address, channels } = this.model;
    // Channels count from 1, and their values are strings: CF3 offers '1', '2' and '3'. The preset
    // below is String(channels), thus the last of them.
    const list = Array.from({ length: channels }, (_, index) => ({
      value: String(index + 1),
      text: join(index + 1, ' ', text('channel')),
    }));
    form
      .addInputText({ name: 'address', label: text('group'), value: address })
      .addSelect({ name: 'channel', label: text('channel'), list, value: String(channels) });
  }

  /**
   * A group of nothing but blanks is trimmed to an empty string and ends here with a warning,
   * before the inherited learning starts.
   */
  override async learn(): Promise<void> {
    if (this.address) return super.learn();
    MNoty.within(this).warning(text('validation_error_value_required'));
  }
  private get address(): string {
    return this.chosen('address').trim();
  }
  protected override async request(gateway: GatewayObject): Promise<Reply> {
    const { address, system } = this;
    await this.wait(() => registered((done) => Systems[system]?.regist(gateway, { address }, done)));
    return { address };
  }
  protected override about(): Partial<DeviceInfo> {
    const data = this.chosen('channel');
    // The channel stays a string in data and is a number only for this comparison: '2' gives a
    // slider, '3' a wheel.
    return { data, _target: Number(data) > 2 ? 'wheel' : 'slider' };
  }
}
