/** The row of thermostats and of everything that heats. */

import { own } from '../../core/own';
import { isKnown } from '../../core/records';
import { el } from '../../ui/dom';
import { MUI } from '../../ui/mui';
import { drawModes, modeLines } from '../kit/buttons';
import { ControlRow, plainLook, type ValueLine, type WarningLine } from '../kit/rows';
import type { ReadPlan } from '../reads';
import { isTrue } from '../state-control';
import { batteryWarning, failureOf, originOf, stateNamesOf, timeoutWarning } from './names';

const CLASSIC = ['wallthermostat', 'thermostat', 'thermocontrol'];
const RADIATORS = ['thermocontrol', 'ip_heater'];
const WITHOUT_HUMIDITY = [...RADIATORS, 'thermostat'];

/** The command of each mode. */
const CLASSIC_MODES: Record<string, string> = { auto: 'setAuto', manu: 'setManu', boost: 'setBoost' };
const IP_MODES: Record<string, string> = { manu: 'manu', boost: 'boostOn' };

/** Behind the cloud a change of mode takes its time. */
const AFTER_A_MODE: ReadPlan = { waits: [5000] };

export class MHmThermoListItemView extends ControlRow {
  protected override readonly failure = failureOf(this._device.info);
  protected override readonly untold = 'device_offline';
  private readonly names = stateNamesOf(this._device.info);
  private readonly kind = this._device.info.data ?? '';
  private readonly isClassic = CLASSIC.includes(this.kind);
  private readonly canHeat = this._hasCloudCommand('temperature');

  protected readonly look = RADIATORS.includes(this.kind) ? plainLook('heater', 'heater') : plainLook('temp');
  protected override readonly warnings: readonly WarningLine[] = [
    timeoutWarning(this.names.timeout),
    // Older gateways tell both in one state, which speaks of the radio link here.
    ...(originOf(this._device.info) === 'older' ? [] : [batteryWarning(this.names.battery)]),
  ];
  protected override readonly values: readonly ValueLine[] = [
    ...(this._hasCloudState('temperature') ? [[this.names.measured, '°C'] as const] : []),
    // Where nobody can set the wanted temperature, there is no slider that would show it.
    ...(!this.canHeat && this._hasCloudState('state') ? [[this.names.target, '°C'] as const] : []),
    ...(this.hasHumidity() ? [['hum', '%'] as const] : []),
  ];
  private hasHumidity(): boolean {
    return this._isCloudDevice ? this._hasCloudState('humidity') : !WITHOUT_HUMIDITY.includes(this.kind);
  }

  protected override _renderRightItem(container: HTMLElement): void {
    if (MUI.device === 'tablet') this.addHeatingModes(container);
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    const { target: state } = this.names;
    if (this.canHeat) {
      const scale = { state, range: [5, 30], step: 0.5, unit: '°C' } as const;
      // 4.5 and 30.5 °C stand for off and on.
      const placeOf = (degrees: number): number => Math.min(Math.max(degrees, 5), 30);
      this.addLevel(this.addLine(container), scale, (degrees) => this.heatTo(degrees), placeOf);
    }
    if (MUI.device === 'phone') this.addHeatingModes(this.addLine(container));
  }
  private addLine(container: HTMLElement): HTMLElement {
    const line = el('div', { class: 'heating-line' });
    container.append(line);
    return line;
  }

  private heatTo(degrees: number): void {
    this.send(this._isCloudDevice ? 'temperature' : 'tempTo', Math.ceil(degrees * 2) / 2);
  }

  private addHeatingModes(container: HTMLElement): void {
    if (!this._hasCloudCommand('mode')) return;
    const modes = Object.keys(this.isClassic ? CLASSIC_MODES : IP_MODES);
    const lines = modeLines('icons/heater', modes, { ending: '_on' });
    const show = drawModes(container, lines, (mode) => this.setMode(mode));
    // A boost passes, and what it has interrupted goes on.
    this.followAll(['boost', 'mode'], (boost = false, mode = '') =>
      show(isTrue(boost) ? 'boost' : isKnown(mode) ? mode : 'manu'),
    );
  }
  private setMode(mode: string): void {
    const command = own(this.isClassic ? CLASSIC_MODES : IP_MODES, mode) ?? mode;
    if (this._isCloudDevice) this.send('mode', this.isClassic ? command : mode);
    // Until it is over, a boost goes before every other mode.
    else if (command === 'manu') this._states.exec({ value: 'boostOff' }, () => this.send(command));
    else this.send(command);
  }
  protected override readsAfter(command: string): ReadPlan | undefined {
    return this._isCloudDevice && command === 'mode' ? AFTER_A_MODE : super.readsAfter(command);
  }
}
