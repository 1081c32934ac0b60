/** The row of a device behind a LAN hub, which the home gateway drives through the vendor's system. */
import { devicemanager } from '../../../modules/gateway';
import type { GatewayObject, GatewaySystem } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceCommand, StateMap } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MListItem } from './list-item';

export class MIpListItem extends MListItem {
  /** None when the record of the device's home gateway is gone. */
  protected get _uxa(): GatewayObject | null {
    return MGateway.getUXAByDevice(this._device);
  }
  protected get _sys(): GatewaySystem | undefined {
    return devicemanager.getSystem(String(this._device.info.mod));
  }

  /** Reads the device's states into the command handler, which tells every view of the device. */
  protected _updateStates(): void {
    this._getStates((states) => this._setStates(states));
  }
  protected _getStates(callback: (states?: StateMap) => void): void {
    const { _uxa, _sys } = this;
    if (!_uxa || MDemoHandler.isDemo()) return;
    _sys?.getStatesCravlon?.(_uxa, this._device.info, (_error, states) => callback(states));
  }
  protected _setStates(states: StateMap = {}): void {
    for (const [name, value] of Object.entries(states)) this._states.set(name, value);
  }

  /** Sends a command by the vendor's system; `done` is called after a success. */
  protected _execute(command: DeviceCommand, done?: () => void): void {
    const { _uxa, _sys } = this;
    if (MDemoHandler.isDemo()) return;
    if (!_uxa || !_sys?.executeCommandCravlon) return this._commandFailed();
    const { info } = this._device;
    _sys.executeCommandCravlon(_uxa, info, { id: info.id, ...command }, (error) => {
      if (error) this._commandFailed();
      else done?.();
    });
  }
  protected override _commandFailed(): void {
    if (!this.scope.ended) MNoty.warning(text('error_ip_device_not_reachable'));
  }
}
