/** Becker Centronic: shades and switches that learn the address which the app makes up for them. */
import type { GatewayError, GatewayObject } from '../../../script/core/gateway';
import type { DeviceRecord } from '../../../script/core/records';
import { freshAddress } from '../kit/addresses';
import { radioSystem } from '../kit/radio';

export const BK = {
  ...radioSystem('BK', {
    kinds: {
      blind: { command: 'moveUp, stop, moveDown, pos1, pos2' },
      // A tap turns the slats; held for three seconds, the same buttons move the whole blind.
      'blind/blind': { command: 'moveUp3s, stop, moveDown3s, moveUp~, moveDown~, pos1, pos2' },
      switch: { command: 'moveUp "on", moveDown "off"' },
    },
    kindBy: ['data', '_target'],
  }),
  /** Keeps clear of the app's devices, and of those that another phone has taught in at the gateway. */
  generateAddress(
    gateway: GatewayObject,
    devices: readonly DeviceRecord[],
    done: (error: GatewayError | null, address?: string) => void,
  ): void {
    gateway._executeRequest('getStates', null, null, (error, entries) => {
      if (error) return done(error);
      const known = (entries as { adr?: string }[] | undefined)?.map(({ adr }) => adr) ?? [];
      done(null, freshAddress([...known, ...devices.map(({ info }) => info.address)]));
    });
  },
};
