/** Brings the states up to date after the app was in the background. */
import { CommandHandler } from '../../../modules/commandhandler';
import { devicemanager } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { StateMessage } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { MGateway } from '../../services/gateway';

/** Radio types whose gateway keeps no state: the device itself is asked. */
const ASKED = ['DY2', 'ER', 'IN', 'CL', 'BL'];

export function refreshAfterPause(scope: Scope): void {
  if (MDemoHandler.isDemo()) return;
  void askDevices(
    SystemData.getDevices(({ info }) => ASKED.includes(info.type ?? '')),
    scope,
  );
  CommandHandler.getStatesForLocations(SystemData.getRooms(), true);
}

/** One after another: they share the radio. */
async function askDevices(devices: DeviceRecord[], scope: Scope): Promise<void> {
  for (const device of devices) {
    const gateway = MGateway.getUXAByDevice(device);
    const system = devicemanager.getSystem(device.info);
    if (!gateway || !system?._getCurrentState) continue;
    const state = await new Promise<StateMessage | null>((resolve) =>
      system._getCurrentState(gateway, device.info, (error: unknown, answer?: StateMessage) =>
        resolve(error ? null : (answer ?? null)),
      ),
    );
    if (scope.ended) return;
    if (state) CommandHandler.setStates(device, system._handleState?.(device.info, state) ?? {});
  }
}
