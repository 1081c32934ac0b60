/** For radio systems whose devices don't report by themselves: the app asks one device for its state. */
import type { Done, GatewayObject, StateMessage } from '../../../script/core/gateway';
import type { DeviceInfo } from '../../../script/core/records';

export const asked = {
  /** The answer is read by the system's `_handleState`. */
  _getCurrentState(gateway: GatewayObject, { type, address }: DeviceInfo, done: Done<StateMessage>): void {
    gateway._executeRequest('getStates', { adr: address }, null, (error, entries) => {
      const found = (entries as StateMessage[] | undefined)?.find((entry) => entry.type === type);
      done(error, found);
    });
  },
};
