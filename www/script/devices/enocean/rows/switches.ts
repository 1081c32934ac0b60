/** EnOcean relays, plugs and impulse switches. */
import { onOffLook, SwitchRow, type ValueLine } from '../../kit/rows';
import { consumer } from '../targets';

export class EnOceanSwitchRow extends SwitchRow {
  protected readonly look = onOffLook('state', consumer);

  /** Some go off by themselves after a while that the user has set. No seconds are no such time. */
  protected override turn(on: boolean): void {
    const time = this._device.info._onForTime as string | undefined;
    if (Number(time) > 0) this.send(on ? 'onFor' : 'off', time);
    else this.send('toggle');
  }
}

/** Measures what flows through it as well. */
export class EnergySwitchRow extends EnOceanSwitchRow {
  protected override readonly look = onOffLook('switchState', 'energymeter');
  protected override readonly state = 'switchState';
  protected override readonly values: readonly ValueLine[] = [['power', 'W']];
}
