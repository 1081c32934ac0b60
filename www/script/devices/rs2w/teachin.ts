/** Teaches RS2W devices in. Sensors and buttons are registered at the gateway before they are stored. */
import { R2 } from '../../../modules/gateway/systems/rs2w';
import type { GatewayObject, Params, Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { LearnScreen, learnWith, nameOfKind, registered, resultsIn } from '../kit/learn';

/** What the devices of a category are to the radio system. */
const kinds: Record<string, string> = { light: 'dimmer', shading: 'blind', window: 'contact', door: 'contact' };
/**
 * Compared with the translated kind, not with the catalog's subtype. Windows and doors are covered
 * because both have become "contact" by then.
 */
const REGISTERED = ['motion', 'contact', 'button'];

export class MAddR2DeviceView extends LearnScreen {
  protected readonly system = 'R2';
  protected override readonly radio = { mode868: '16' };
  /**
   * Field initialisers run after the base constructor, so the getter below can already read the
   * item here.
   */
  protected override readonly instruction = this.kind === 'blind' ? 't_learn_r2_blind' : 't_learn_generic';
  protected override readonly waiting = 't_learn_generic_press_learnbtn';
  protected override readonly refusesKnown = false;

  protected override get kind(): string {
    const { subtype = '' } = this.item;
    // A subtype without an entry is its own kind: "door" becomes "contact", "motion" stays
    // "motion".
    return kinds[subtype] ?? subtype;
  }
  protected override get kindName(): string {
    return nameOfKind(this.item.subtype);
  }
  protected override get helpVendor(): string {
    return 'IT';
  }

  protected override parameters(): Params {
    return { type: this.kind };
  }
  protected override request(gateway: GatewayObject): Promise<Reply> {
    return this.wait(async () => {
      const [device] = resultsIn(await learnWith('R2', gateway, this.parameters()), (reply) => this.isDevice(reply));
      // Awaited before the device is returned: if the registration rejects, the whole request
      // does, and no device is handed on to be stored.
      if (REGISTERED.includes(this.kind)) await registered((done) => R2.addSensorR2(gateway, device!.address, done));
      return device!;
    });
  }
  protected override about(): Partial<DeviceInfo> {
    // An item without a target is stored with its kind, so a door would get "contact".
    return { _target: this.item.target ?? this.kind };
  }
}
