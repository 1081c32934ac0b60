/** Teaches Becker Centronic receivers in, and drives a shade with its stored positions and steps. */
import { Systems } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { text } from '../../ui/markup';
import { ButtonScreen } from '../kit/details';
import { LearnFailure, LearnScreen, learned, learnWith } from '../kit/learn';
import { isBlind } from '../kit/looks';
import { motorLook, movesOf, POSITIONS, STEPS } from './motors';

export class MBkBlindDetailListItemView extends ButtonScreen {
  protected override readonly look = motorLook;
  protected readonly commands = movesOf(this._device.info);
  /**
   * Only venetian blinds get the short up and down steps; other shades have just the stored
   * positions.
   */
  protected override readonly steps = isBlind(this._device.info) ? [...POSITIONS, ...STEPS] : POSITIONS;
}

export class MAddBkDeviceView extends LearnScreen {
  protected readonly system = 'BK';
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly refusesKnown = false;

  protected override get kind(): string {
    return this.item.subtype ?? '';
  }
  protected override get helpVendor(): string {
    return this.item.manufacturer ?? this.item.vendor ?? '';
  }
  /**
   * Whatever is not a switch gets the help for shutters.
   */
  protected override get helpModel(): string {
    return this.kind === 'switch' ? this.kind : 'shutter';
  }
  /**
   * Products of MHZ are named after the vendor, others after the catalog entry; the kind follows
   * in both cases.
   */
  protected override get defaultName(): string {
    const isMhz = this.item.vendor?.toLowerCase() === 'mhz';
    return `${isMhz ? 'MHZ' : this.item.text} ${this.kindName}`;
  }
  protected override _getLearnText() {
    const device = text(this.kind === 'switch' ? 'switch' : 'drive');
    return text('t_learn_bk', device, device, device);
  }

  /** The receiver takes the new address, and the second time confirms it. */
  protected override request(gateway: GatewayObject): Promise<Reply> {
    return this.wait(async () => {
      // The Becker devices stored so far are handed to the generator of addresses along with the
      // gateway.
      const devices = SystemData.getDevices(({ info }) => info.type === 'BK');
      const address = await learned(
        (done) => Systems.BK?.generateAddress(gateway, devices, done),
        't_error_becker_generate_address',
      );
      const taken = await learnWith('BK', gateway, { address });
      if (!this.isDevice(taken)) throw new LearnFailure();
      // Sends the same address again, which asks for the confirmation. A new address here would
      // confirm nothing.
      const confirmed = await learned(
        (done) => Systems.BK?.learn?.(gateway, { address }, done),
        't_error_becker_confirm',
      );
      // Only the confirmed reply is returned. A receiver that took the address but didn't confirm
      // it ends in this failure, and its device is not stored.
      if (!this.isDevice(confirmed)) throw new LearnFailure('t_error_becker_confirm');
      return confirmed;
    });
  }
  /**
   * Without a target in the catalog a switch is stored as switch twice, and anything else as a
   * blind with the target shutter. A target from the catalog wins over both defaults. The vendor
   * is left out when the item has none, instead of being stored as undefined.
   */
  protected override about(): Partial<DeviceInfo> {
    const { target, vendor } = this.item;
    const data = this.kind === 'switch' ? 'switch' : 'blind';
    return { data, _target: target || (data === 'switch' ? data : 'shutter'), ...(vendor && { vendor }) };
  }
}
