/** Internorm: blinds and fans within windows (IN), and the handles of windows (IW). */
import type { Done, GatewayObject, Params } from '../../../script/core/gateway';
import { asked } from '../kit/asking';
import { alike } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { decodeStates } from '../wire';

/** A fan's modes; each is a command too. */
const MODES = ['level1', 'level2', 'level3', 'auto', 'turbo', 'standby'];

/** Blinds and fans have short addresses of their own: "0a". In telegrams the name of a state follows. */
const addressIn = (telegram: string): string => /^[\da-f]*/i.exec(telegram)?.[0] ?? '';
const SEARCH_TIMEOUT = 30_000;

const system = radioSystem('IN', {
  addresses: { areCounted: true },
  speech: { storedAddress: (address) => address.slice(0, 2).toLowerCase() },
  kinds: {
    blind: {
      command:
        'moveUp>positionState=0, stop, moveDown>positionState=100, position:0-100%>positionState, ' +
        'lamella:1-16>lamellaState, gotoP=1',
      status: 'positionState:0-100%, lamellaState:1-16',
    },
    ...alike('fan fanV2 fanV2-40', {
      command: MODES.map((mode) => `${mode}>mode`).join(', '),
      status: `mode=${MODES.join('|')}`,
      words: { turbo: 'turbo_1' },
    }),
  },
  resolveAddress: addressIn,
  telegrams: {
    write: (value, { address, data }) => `${address}${data === 'blind' ? 'positionState' : 'mode'}=${value}`,
    read: (telegram) => decodeStates(telegram.slice(addressIn(telegram).length)),
  },
});

export const IN = {
  ...system,
  ...asked,
  /** Lists the devices that are in reach, each with `id` and `data`. */
  search(gateway: GatewayObject, _parameters: Params | null, done: Done): void {
    gateway._executeRequest('inSearch', null, { timeout: SEARCH_TIMEOUT }, done);
  },
  /** Of the addresses that `devices` doesn't name, as numbers. */
  getFreeAddresses(gateway: GatewayObject, parameters: { devices: number[] }, done: Done): void {
    gateway._executeRequest('inFreeAddresses', parameters, null, done);
  },
};

export const IW = radioSystem('IW', {
  speech: { tellsStates: 'coded', testsStatesInRules: true, isNamedInAlarm: true },
  kinds: alike('DKR DKL', { status: 'windowState=open|tilted|closed' }),
  learn: { timeout: 15_000 },
});
