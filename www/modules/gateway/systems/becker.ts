/** Becker Centronic: shades and switches that learn the address which the app makes up for them. */
import type { GatewayError, GatewayObject } from '../../../script/core/gateway';
import type { DeviceRecord } from '../../../script/core/records';
import { freshAddress, listedDevices, withoutEnds } from '../kit/addresses';
import { shadeAsSwitch } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

export const BK = {
  ...radioSystem('BK', {
    kinds: {
      blind: { command: 'moveUp, stop, moveDown, pos1, pos2' },
      // A tap turns the slats; held for three seconds, the same buttons move the whole blind.
      'blind/blind': { command: 'moveUp3s, stop, moveDown3s, moveUp~, moveDown~, pos1, pos2' },
      switch: shadeAsSwitch,
    },
    kindBy: ['data', '_target'],
    speech: { storedAddress: withoutEnds(8) },
  }),
  /** Keeps clear of the app's devices, and of those that another phone has taught in at the gateway. */
  generateAddress(
    gateway: GatewayObject,
    devices: readonly DeviceRecord[],
    done: (error: GatewayError | null, address?: string) => void,
  ): void {
    listedDevices(gateway, (error, entries) => {
      if (error) return done(error);
      done(null, freshAddress([...entries.map(({ adr }) => adr), ...devices.map(({ info }) => info.address)]));
    });
  },
};
