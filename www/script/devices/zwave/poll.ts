/** Nodes tell little by themselves: the stick has to ask them before their states are read. */
import { CommandHandler } from '../../../modules/commandhandler';
import { ZWAVE2 } from '../../../modules/gateway/systems/zwave';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { MGateway } from '../../services/gateway';

export function pollNode(device: DeviceRecord, scope: Scope): void {
  const gateway = MDemoHandler.isDemo() ? null : MGateway.getUXAByDevice(device);
  if (!gateway) return;
  const read = scope.guard(() => CommandHandler.getStatesForDevice(device));
  ZWAVE2.forcePollDevices(gateway, [device.info.address], read);
}
