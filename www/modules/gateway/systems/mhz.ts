/** MHZ: shades with a position, driven by the motors of the motion blinds. */
import type { Done, GatewayObject, Params } from '../../../script/core/gateway';
import { shadeSystem, shades } from './motionblinds';

const LISTENING = 30_000;
const system = shadeSystem('MHZ', {
  speech: { takesRecords: true, testsStates: 'not in rules' },
  kinds: { ...shades, shutter: shades.blind },
});

export const MHZ = {
  ...system,
  /** Without an address the gateway only listens for the remote control, and tells as `adr` which shade it drives. */
  learn(gateway: GatewayObject, parameters: Params, done: Done): void {
    if (parameters.address) system.learn?.(gateway, parameters, done);
    else gateway._executeRequest('listenSC', { type: 'MHZ' }, { timeout: LISTENING }, done);
  },
};
