/** Sets the readings of a meter back. */
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { spread } from '../../choice';
import { type ButtonLine, ControlScreen } from '../../kit/details';

const RESET_ENERGY: ButtonLine = ['reset_meter', 'resetEnergy'];
/**
 * Looked up by the device's `data`. A model without an entry falls back to the single energy
 * button.
 */
const resets = spread<readonly ButtonLine[]>({
  eltako_dsz14drsz: [RESET_ENERGY, ['reset_meter_delivery', 'resetEnergyDelivery']],
  eltako_f3z14d_gc: [['reset_meter', 'resetGas']],
  eltako_f3z14d_wc: [['reset_meter', 'resetWater']],
});

export class MEltakoPowerMeterDetailView extends ControlScreen {
  protected renderControls(root: HTMLElement): void {
    // Every line gets its own call, so 'eltako_dsz14drsz' has two calls with one button each.
    for (const line of resets.get(this._device.info.data ?? '') ?? [RESET_ENERGY]) this.addButtons(root, [line]);
  }
  /**
   * Replaces the usual sending, so that a reset is confirmed by a message.
   */
  protected override send(value: string): void {
    this._states.exec(
      { value },
      this.scope.guard(() => MNoty.success(text('t_reset_meter_success'))),
    );
  }
}
