/** EnOcean dimmers. Their kinds call the same two states by different names. */
import { DimmerRow, onOffLook } from '../../kit/rows';
import { COLOUR_LIGHTS, statesOf } from '../lights';

export class EnOceanDimmerRow extends DimmerRow {
  private readonly states = statesOf(this._device.info);
  protected readonly look = onOffLook(this.states.power, 'dimmer');
  protected override readonly level = this.states.level;
  protected override readonly reads = { waits: [0] };

  protected override turn(on: boolean): void {
    if (!on) this.showLevel?.(0);
    this.send(on ? 'on' : 'off');
  }
  /** The bridge's slider says enough. */
  protected override _renderDimmingState(container: HTMLElement): void {
    if (this._device.info.data !== 'opus_bridge_dimmer') super._renderDimmingState(container);
  }
  protected override _hasDetailView(): boolean {
    return COLOUR_LIGHTS.includes(this._device.info.data ?? '');
  }
}
