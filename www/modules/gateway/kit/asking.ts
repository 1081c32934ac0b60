/** For radio systems whose devices don't report by themselves: the app asks one device for its state. */
import type { Done, GatewayObject, StateMessage } from '../../../script/core/gateway';
import { listOf, optional } from '../../../script/core/readers';
import type { DeviceInfo } from '../../../script/core/records';
import { stateMessage } from '../replies';

export const asked = {
  /** The answer is read by the system's `_handleState`. */
  _getCurrentState(gateway: GatewayObject, { type, address }: DeviceInfo, done: Done<StateMessage>): void {
    gateway._executeRequest('getStates', { adr: address }, null, (error, entries) => {
      // A refusal has a reply, too.
      const told = error ? undefined : optional(listOf(stateMessage))(entries);
      done(
        error,
        told?.find((entry) => entry.type === type),
      );
    });
  },
};
