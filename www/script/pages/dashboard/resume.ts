/** Brings the states up to date after the app was in the background. What is seen is read by its page. */
import { CommandHandler } from '../../../modules/commandhandler';
import { devicemanager } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { type GatewayError, NO_ANSWER, type StateMessage } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { readUntilTold } from '../../devices/reads';
import { MGateway } from '../../services/gateway';
import { MEvents } from '../../ui/events';

/** The devices of some radio systems don't report by themselves: each is asked for its state. */
const isAsked = ({ info }: DeviceRecord): boolean => !!devicemanager.getSystem(info)?._getCurrentState;

export function refreshAfterPauses(scope: Scope): void {
  let latest = scope.child();
  const refresh = (): void => {
    latest.end();
    latest = scope.child();
    readStates(latest);
  };
  scope.add(MEvents.on(MEvents.APP_RESUME, refresh));
}

function readStates(scope: Scope): void {
  if (MDemoHandler.isDemo()) return;
  const devices = SystemData.getDevices();
  void readUntilTold(devices.filter(isAsked), scope, undefined, (left) => askDevices(left, scope));
  const read = new Set(devices.filter(({ index }) => CommandHandler.isSeen(index)).map(({ info }) => info.gateway));
  CommandHandler.getStatesForDevices(devices.filter(({ info }) => !read.has(info.gateway)));
}

/** One after another: they share the radio. Gives those whose gateway doesn't answer. */
async function askDevices(devices: DeviceRecord[], scope: Scope): Promise<DeviceRecord[]> {
  const silent = new Set<unknown>();
  for (const device of devices) {
    const gateway = MGateway.getUXAByDevice(device);
    const system = devicemanager.getSystem(device.info);
    if (!gateway || !system?._getCurrentState || silent.has(device.info.gateway)) continue;
    const asked = CommandHandler.beginRead();
    const [error, state] = await new Promise<[GatewayError | null, StateMessage?]>((resolve) =>
      system._getCurrentState(gateway, device.info, (...answer: [GatewayError | null, StateMessage?]) =>
        resolve(answer),
      ),
    );
    if (scope.ended) return [];
    if (error?.code === NO_ANSWER) silent.add(device.info.gateway);
    if (!error && state) CommandHandler.takeStates(device, system._handleState?.(device.info, state) ?? {}, asked);
  }
  return devices.filter(({ info }) => silent.has(info.gateway));
}
