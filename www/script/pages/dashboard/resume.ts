/** Brings the states up to date after the app was in the background. */
import { CommandHandler } from '../../../modules/commandhandler';
import { devicemanager } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import type { StateMessage } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { Scope } from '../../core/scope';
import { MGateway } from '../../services/gateway';

export function refreshAfterPause(scope: Scope): void {
  if (MDemoHandler.isDemo()) return;
  void askDevices(scope);
  CommandHandler.getStatesForLocations(SystemData.getRooms(), true);
}

/** The devices of some radio systems don't report by themselves. They share the radio: one is asked after another. */
async function askDevices(scope: Scope): Promise<void> {
  for (const device of SystemData.getDevices()) {
    const gateway = MGateway.getUXAByDevice(device);
    const system = devicemanager.getSystem(device.info);
    if (!gateway || !system?._getCurrentState) continue;
    const asked = CommandHandler.beginRead();
    const state = await new Promise<StateMessage | null>((resolve) =>
      system._getCurrentState(gateway, device.info, (error: unknown, answer?: StateMessage) =>
        resolve(error ? null : (answer ?? null)),
      ),
    );
    if (scope.ended) return;
    if (state) CommandHandler.takeStates(device, system._handleState?.(device.info, state) ?? {}, asked);
  }
}
