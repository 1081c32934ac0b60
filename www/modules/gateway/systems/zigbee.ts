/** Zigbee lights, behind a stick. What a lamp can do is known by the kinds that its endpoints name. */
import type { DeviceInfo } from '../../../script/core/records';
import { wholeAddress } from '../kit/addresses';
import type { Kinds } from '../kit/kinds';
import { radioSystem, senderIn, senderOf } from '../kit/radio';
import { decodeStates } from '../wire';

const SWITCH = 'on>onoff, off>onoff, toggle>onoff=on|off';
const DIMMER = `${SWITCH}, dimTo:0-100%>level&onoff`;
const status = 'onoff=on|off, level:0-100%';

/** By the numbers that Zigbee has for them. */
const kinds: Kinds = {
  '0100': { command: SWITCH, status: 'onoff=on|off' },
  '0101': { command: DIMMER, status },
  '0220': { command: `${DIMMER}, setColorTemp:1000-6000K`, status },
  '0210': { command: `${DIMMER}, setRGB>rgb, setColorTemp:1000-6000K`, status: `${status}, rgb` },
};
const DIMMABLE = '0101';

interface Endpoint {
  device?: string;
}
/**
 * The first endpoint with a known kind wins, not the most capable one: "0100" followed by "0210"
 * gives "0100". Null entries and missing devices become an empty word that matches no kind, and
 * without a match the lamp counts as dimmable.
 */
function kindOf({ endpoints }: Partial<DeviceInfo>): string {
  const named = (Array.isArray(endpoints) ? (endpoints as (Endpoint | null)[]) : []).map((each) => each?.device ?? '');
  return named.find((kind) => Object.hasOwn(kinds, kind)) ?? DIMMABLE;
}

const system = radioSystem('ZIGBEE', {
  kinds,
  speech: { storedAddress: wholeAddress },
  telegrams: {
    write: (value, info) => `${senderOf(info)}onoff=${value}`,
    // The sender has to be cut off first, or `decodeStates` would take it as part of the first
    // state's name.
    read: (telegram) => decodeStates(telegram.slice(senderIn(telegram).length)),
  },
});

export const ZIGBEE: typeof system = {
  ...system,
  listedAs: [],
  DM: {
    ...system.DM,
    // The kind goes in as `data` on a copy, so the caller's record keeps its own.
    getCommandStatusMap: (info: DeviceInfo) => system.DM.getCommandStatusMap({ ...info, data: kindOf(info) }),
    fieldsOf: (kind: string) => ({ endpoints: [{ id: 1, device: kind }] }),
  },
};
