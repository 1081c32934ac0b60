/** The row of a thermostat behind a hub: the measured temperature, and the wanted one on a slider. */
import type { StateValue } from '../../../core/records';
import { el } from '../../../ui/dom';
import { MUI } from '../../../ui/mui';
import { HEATING, NO_READS, type ReadPlan } from '../../reads';
import { commandOf } from '../../state-control';
import type { Level } from '../level';
import { plainLook } from '../looks';
import { ControlRow } from '../rows/control-row';
import { setAndSend } from '../send';

export abstract class ThermostatRow extends ControlRow {
  protected readonly look = plainLook('heater', 'heater');
  /** The state that tells how warm it is; null for a device that doesn't measure. */
  protected readonly measured: string | null = 'temperature';
  protected readonly target: Level = { state: 'state', range: [5, 30], step: 0.5 };

  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (this.measured) this.addMeasured(container, this.measured);
    const show = this.addLevel(container, { unit: '°C', ...this.target }, (degrees) => this.heatTo(degrees));
    this.followTarget(show);
  }
  /** Above the wanted one, with a thermometer that tells them apart. */
  private addMeasured(container: HTMLElement, state: string): void {
    const sign = el('img', { src: MUI.icon('icons/temp/stateless.png'), alt: MUI.text('temperature') });
    const line = el('div', { class: 'device-row-measured' }, sign);
    container.append(line);
    this.addValues(line, [[state, '°C']]);
  }
  /** For states that tell more than degrees. What is drawn here stands over what the slider made of them. */
  protected followTarget(_show: (degrees: number) => void): void {}

  /** A new temperature is shown at once. What a scene has set comes later. */
  protected override readsAfter(command: string): ReadPlan {
    return this.reads ?? (command ? NO_READS : HEATING);
  }
  protected heatTo(degrees: number): void {
    this.set(degrees, 'temperature', degrees);
  }
  /** It is shown at once, and taken back when the command fails. */
  protected set(shown: StateValue, command: string, ext?: number | string): void {
    setAndSend(
      this._device,
      this.target.state,
      shown,
      commandOf(command, ext),
      () => this._commandFailed(),
      this.showWaiting,
    );
  }
}
