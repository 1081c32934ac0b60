/** Teaches classic Homematic devices in. Each channel of a device is a device of its own here. */
import type { Reply } from '../../core/gateway';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { spread } from '../choice';
import { LearnScreen, type NewDevice } from '../kit/learn';
import { channelNumber, chosenTargetOf, versionOf } from './channels';

/** What the user has to do, before and while the gateway listens. */
const SENSOR = ['t_learn_hm_sensor', 't_search_hm_sensor'] as const;
/**
 * Also for any kind that texts doesn't name, so a new kind of sensor has to be added there to get
 * the right instruction.
 */
const ACTUATOR = ['t_learn_hm_actuator', 't_search_hm_actuator'] as const;
const texts = spread<readonly [TextKey, TextKey]>({
  'contact weather weather2 temp smoke water rain motion co2 window door sensor brightness': SENSOR,
  'weatherstation weather_station': SENSOR,
  shutter: ['t_learn_hm_shading', 't_search_hm_shading'],
});

/**
 * The kind picks a pair of texts: the first tells what to do before the search, the second what to
 * do while the gateway listens. The gateway's reply then becomes one new device.
 */
export class MAddHmDeviceView extends LearnScreen {
  /**
   * The name of the system depends on the gateway that was chosen, not on the device.
   */
  protected readonly system = MGateway.isKx(this.gateway) ? 'HM' : 'HM_X';
  protected override readonly instruction = (texts.get(this.kind) ?? ACTUATOR)[0];
  protected override readonly waiting = (texts.get(this.kind) ?? ACTUATOR)[1];
  protected override readonly failure = ['warning', 't_learn_error'] as const;
  protected override readonly radio = { mode868: '0D' };

  protected override get helpVendor(): string {
    return 'homematic';
  }
  protected override get defaultName(): string {
    // A catalog item without a text of its own is named after its kind.
    return this.item.text ? super.defaultName : this.kindName;
  }
  /** Gateways hear themselves what it is. */
  protected override parameters(): null {
    return null;
  }

  /**
   * Turns the reply into a list with a single record, whose channel is told apart by its name.
   */
  protected override records(result: Reply): NewDevice[] {
    const { snr, data, address, typecode, sid } = result;
    const channel = channelNumber(address);
    const _target = chosenTargetOf(data, this.kind);
    // The version fields come after the reply's own and win where both have the same key. sid and
    // _target are left out when empty, so that the record has no keys without a value.
    const info = {
      sys: 'uxa',
      type: 'HM',
      ...{ snr, data, address, typecode },
      gateway: this.gateway.index,
      ...versionOf(result, this.gateway),
      ...(sid && { sid }),
      ...(_target && { _target }),
    };
    // With the name "Switch", channel 2 becomes "Switch 2". No channel, or channel 0, leaves the
    // name without a number.
    return [{ name: channel ? `${this.defaultName} ${channel}` : this.defaultName, room: this._roomId, info }];
  }
}
