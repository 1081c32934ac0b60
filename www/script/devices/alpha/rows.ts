/** The row of a heating zone. */
import { CommandHandler } from '../../../modules/commandhandler';
import { isKnown } from '../../core/records';
import { ThermostatRow } from '../kit/lan/thermostat-row';
import { numberIn } from '../state-control';
import { inDegrees, inFifths, isDirect, temperatureNamesOf } from './states';

export class MAlphaThermoListItem extends ThermostatRow {
  private readonly isDirect = isDirect(this._device.info);
  /**
   * Has to stand before measured and target, which read it while the fields are being initialized
   * in order.
   */
  private readonly names = temperatureNamesOf(this._device.info);
  protected override readonly measured = this.names.measured;
  /**
   * The step is one fifth of a degree, the unit of direct zones, so each step is a whole number
   * there.
   */
  protected override readonly target = { state: this.names.target, range: [5, 30], step: 0.2 } as const;

  protected override _hasDetailView(): boolean {
    return true;
  }
  protected override _onRendered(): void {
    super._onRendered();
    // Lists ask the gateways for all states, but no gateway knows the zones that the phone drives itself.
    if (this.isDirect && !isKnown(this._states.get(this.names.target))) CommandHandler.getStatesForDevice(this._device);
  }
  protected override followTarget(show: (degrees: number) => void): void {
    if (!this.isDirect) return;
    this.follow(this.names.target, (value) => {
      // Values without a number are skipped, and the shown temperature stays.
      const fifths = numberIn(value);
      if (fifths !== null) show(inDegrees(fifths));
    });
  }
  /**
   * A direct zone gets fifths both as its new state and as the command: 21.4 degrees become 107,
   * sent as the text 107.
   */
  protected override heatTo(degrees: number): void {
    const fifths = inFifths(degrees);
    if (this.isDirect) this.set(fifths, String(fifths));
    else super.heatTo(degrees);
  }
}
