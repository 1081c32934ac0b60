/** EnOcean dimmers. Their kinds call the same two states by different names. */
import { DimmerRow, onOffLook } from '../../kit/rows';
import { COLOUR_LIGHTS, lightStatesOf } from '../lights';

export class EnOceanDimmerRow extends DimmerRow {
  private readonly states = lightStatesOf(this._device.info);
  private readonly isBridge = this._device.info.data === 'opus_bridge_dimmer';
  protected readonly look = onOffLook(this.states.power, 'dimmer');
  protected override readonly level = this.states.level;
  protected override readonly reads = { waits: [0] };

  protected override turn(on: boolean): void {
    if (!on) this.showLevel?.(0);
    this.send(on ? 'on' : 'off');
  }
  /** The bridge's buttons stand above its slider, which says enough without its level as text. */
  protected override _renderBottomRow(container: HTMLElement): void {
    super._renderBottomRow(container);
    if (this.isBridge) container.append(container.querySelector('.device-row-slider')!);
  }
  protected override _renderDimmingState(container: HTMLElement): void {
    if (!this.isBridge) super._renderDimmingState(container);
  }
  protected override _hasDetailView(): boolean {
    return COLOUR_LIGHTS.includes(this._device.info.data ?? '');
  }
}
