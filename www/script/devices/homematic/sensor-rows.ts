/** The rows of sensors for rain, air, light and motion. */
import { isKnown, type StateValue } from '../../core/records';
import { type Look, MSensorListItemView, plainLook, StateRow, type ValueLine } from '../kit/rows';
import { isTrue } from '../state-control';
import { batteryWarning, stateNamesOf, timeoutWarning } from './names';

/** Homematic IP says yes or no, classic sensors say what it is like. */
function rainPicture({ data }: { data?: string }, rain: StateValue): string {
  // A classic rain sensor with an empty or zero state has not reported yet, and gets the same
  // picture as an unknown one.
  if (!isKnown(rain) || (data === 'rain' && !rain)) return 'icons/undefined.png';
  // Classic sensors report words, and any word but dry counts as rain. The IP sensor's value is
  // read as yes or no instead.
  const isRaining = data === 'ip_rain' ? isTrue(rain) : rain !== 'dry';
  return `icons/rain/${isRaining ? 'raining' : 'dry'}.png`;
}

export class MHmRainListItemView extends StateRow {
  /**
   * Must stay above look and warnings: fields are set in the order they are written, and both read
   * it.
   */
  private readonly names = stateNamesOf(this._device.info);
  protected readonly look: Look = {
    states: [this.names.rain],
    picture: (info, rain) => rainPicture(info, rain ?? '?'),
  };
  protected override readonly warnings = [timeoutWarning(this.names.timeout), batteryWarning(this.names.battery)];

  /** For the heater that dries it. */
  protected override _hasDetailView(): boolean {
    return this._device.info.data === 'rain';
  }
}

/** From here on the air is used up, in parts of a million. */
const USED = 1000;
const STALE = 1400;

export class MHmCo2ListItemView extends StateRow {
  protected readonly look: Look = {
    states: ['co2'],
    picture: (_info, value) => {
      const co2 = isKnown(value) ? Number(value) : Number.NaN;
      // 1000 is still low, 1001 to 1399 are middle, and 1400 is already high.
      return `icons/co2/${co2 <= USED ? 'low' : co2 < STALE ? 'middle' : 'high'}.png`;
    },
  };
  protected override readonly values: readonly ValueLine[] = [
    ['co2', 'ppm'],
    ['temperature', '°C'],
    ['humidity', '%', undefined, ''],
  ];

  protected override _hasDetailView(): boolean {
    return true;
  }
}

export class MHmBrightnessListItemView extends StateRow {
  /**
   * Stands before values, which reads it while the object is being built. It decides where the
   * brightness is found, illu or state, and whether the row opens a detail view.
   */
  private readonly isIp = this._device.info.data === 'ip_lux';
  protected readonly look = plainLook('sun', 'sun-8');
  protected override readonly warnings = [timeoutWarning('timeout'), batteryWarning('lowbat')];
  protected override readonly values: readonly ValueLine[] = [[this.isIp ? 'illu' : 'state', 'lx']];

  protected override _hasDetailView(): boolean {
    return this.isIp;
  }
}

/**
 * Replaces only the warnings, the value line and the detail view; the picture is left to the
 * parent class.
 */
export class MHmMotionListItemView extends MSensorListItemView {
  protected override readonly warnings = [
    timeoutWarning('timeout'),
    batteryWarning('lowbat'),
    ['sabotage', 'icons/warning.png', 'sabotage'] as const,
  ];
  protected override readonly values: readonly ValueLine[] = [['illumination', 'lx']];

  protected override _hasDetailView(): boolean {
    return false;
  }
}
