/** The rows of switches, dimmers and plugs that meter. */
import { isKnown, type StateValue } from '../../core/records';
import { el, fill } from '../../ui/dom';
import { DimmerRow, onOffLook, SwitchRow } from '../kit/rows';
import { numberIn } from '../state-control';
import { chosenTarget, failureOf, isIp, stateNamesOf, timeoutWarning } from './names';

/**
 * Its states have different names depending on the device, so all fields take them from names.
 * That field has to stand above state, look and warnings, which read it while the row is being
 * made.
 */
export class MHmSwitchListItemView extends SwitchRow {
  protected override readonly failure = failureOf(this._device.info);
  protected override readonly untold = 'device_offline';
  protected readonly names = stateNamesOf(this._device.info);
  protected override readonly state = this.names.power;
  protected readonly look = onOffLook(this.names.power, (info) => chosenTarget(info) ?? 'switch');
  protected override readonly warnings = [timeoutWarning(this.names.timeout)];

  protected override turn(): void {
    // One command for both directions: the device turns from the state it is in, whatever the row
    // shows.
    this.send('toggle');
  }
  /** For the colours of its lights. */
  protected override _hasDetailView(): boolean {
    return this._device.info.data === 'ip_bsl';
  }
}

/**
 * One row for three ways of dimming: by the cloud, by Homematic IP at a gateway and by classic
 * devices. Each has its own command for the level, and the second also its own for switching on.
 */
export class MHmDimmerSwitchListItem extends DimmerRow {
  protected override readonly failure = failureOf(this._device.info);
  protected override readonly untold = 'device_offline';
  private readonly names = stateNamesOf(this._device.info);
  protected override readonly level = this.names.level;
  protected readonly look = onOffLook(this.names.level, 'dimmer');
  protected override readonly warnings = [timeoutWarning(this.names.timeout)];

  protected override dimTo(level: number): void {
    // The cloud is asked first, because an IP device behind it takes "brightness" and not "dimTo".
    this.send(this._isCloudDevice ? 'brightness' : isIp(this._device.info) ? 'dimTo' : 'onTo', level);
  }
  /** A Homematic IP dimmer goes back to the level at which it was switched off, and then tells it. */
  protected override turn(on: boolean): void {
    // Only switching on at a gateway restores the old level. Switching off, classic dimmers and
    // the cloud go the usual way of the base class.
    if (on && !this._isCloudDevice && isIp(this._device.info)) this.send('restore');
    else super.turn(on);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    // Some IP dimmers tell their level in the state that others have for "on" and "off".
    if (isIp(this._device.info) && !this._isCloudDevice) this.follow('state', (value) => this.takeLevel(value));
  }
  /**
   * Copies a number from "state" into the level, from which the row draws itself. Words such as
   * "on" are no number and leave the level as it was.
   */
  private takeLevel(value: StateValue): void {
    const level = numberIn(value);
    if (isKnown(value) && level !== null) this._states.set(this.names.level, level);
  }

  protected override _hasDetailView(): boolean {
    return this._isCloudDevice && this._device.info.model === 'HmIP-BSL';
  }
}

/** Gateways count watt-hours, the cloud kilowatt-hours. */
const WH = 1000;

/**
 * A switch whose bottom row shows its meters. It replaces the look of the plain switch and never
 * opens a detail screen, whatever the device's data says.
 */
export class MHmPowerSwitchListItemView extends MHmSwitchListItemView {
  protected override readonly look = onOffLook(this.names.power, 'energymeter');

  protected override _hasDetailView(): boolean {
    return false;
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    const { watts, current, energy } = this.names;
    this.addMeter(container, watts, 'W');
    this.addMeter(container, current, 'mA');
    // 1234 from a gateway is divided by 1000 and reads "1.234kWh"; the cloud's 1.234 is divided by
    // 1 and reads the same.
    this.addMeter(container, energy, 'kWh', (value) => (Number(value) / (this._isCloudDevice ? 1 : WH)).toFixed(3));
  }
  /** The cloud knows only some meters. */
  private addMeter(
    container: HTMLElement,
    state: string,
    unit: string,
    write: (value: StateValue) => string = String,
  ): void {
    const place = el('span', { class: 'device-row-value' });
    container.append(place);
    this.follow(state, (value) => {
      // Behind the cloud a meter stays hidden until its value is known. At a gateway it shows as
      // "?W" meanwhile.
      place.hidden = this._isCloudDevice && !isKnown(value);
      // Checked before writing, or a value that is no number would read "NaNkWh".
      fill(place, `${numberIn(value) === null ? '?' : write(value)}${unit}`);
    });
  }
}
