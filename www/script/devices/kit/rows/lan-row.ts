/** The row of a device behind a LAN hub, which the home gateway drives through the vendor's system. */
import { CommandHandler } from '../../../../modules/commandhandler';
import { devicemanager } from '../../../../modules/gateway';
import { isKnown } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import { ControlRow } from './control-row';

export abstract class MIpListItem extends ControlRow {
  protected override readonly failure: TextKey = 'error_ip_device_not_reachable';

  protected override _onRendered(): void {
    super._onRendered();
    if (this.look.states.some((state) => !isKnown(this._states.get(state)))) this._updateStates();
  }
  /** Every view of the device hears of its states. */
  protected _updateStates(): void {
    if (devicemanager.getSystem(this._device.info)) CommandHandler.getStatesForDevice(this._device);
  }
}
