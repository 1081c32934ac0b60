/** The simulated Internorm devices: a fan, a blind within a window, and its handle. Others wait to be found. */
import { CODES } from '../../www/modules/gateway/wire';
import { newDevice } from '../gateway/device';
import type { Family } from '../gateway/family';
import { fail } from '../gateway/refusal';
import { teaching } from '../gateway/trouble';

/** Devices within reach that nobody has registered, with the type that they tell when they are. */
const waiting = [
  { id: '11C0A4', data: 'blind', deviceType: '01' },
  { id: '11C0B7', data: 'fan', deviceType: '05' },
  { id: '11C0C2', data: 'fan', deviceType: '07' },
];
/**
 * 32 addresses, counted from 1 to 32.
 */
const ADDRESSES = 0x20;

export default {
  type: ['IN', 'IW'],
  devices: [
    {
      name: 'Window fan',
      room: 'bedroom',
      info: { data: 'fan', address: '01', deviceGroup: 0x66, native: '11C091' },
      states: { mode: 'level1' },
    },
    {
      name: 'Roof blind',
      room: 'bedroom',
      info: { data: 'blind', address: '02', deviceGroup: 0x65, deviceType: '01', native: '11C092' },
      states: { positionState: 40, lamellaState: 8 },
    },
    { name: 'Balcony handle', room: 'bedroom', info: { type: 'IW', data: 'DKR', address: '81A0C2D4', id: 'D4' } },
  ],
  learn: ({ subtype }) => (subtype ? { data: String(subtype) } : {}),
  functions: {
    insearch: teaching((gateway) => {
      // Compares the `native` id that `inlogin` stores, so a device is no longer found once it has
      // been logged in.
      const isRegistered = (id: string): boolean => gateway.devices.some(({ about }) => about.native === id);
      return waiting.filter(({ id }) => !isRegistered(id)).map(({ id, data }) => ({ id, data }));
    }, 'IN'),
    // Goes by the numbers that the caller names as used, not by the gateway's devices: [1, 2]
    // leaves 3 to 32.
    infreeaddresses(_gateway, { devices }) {
      const used = new Set(devices as number[]);
      return {
        devices: Array.from({ length: ADDRESSES }, (_, address) => address + 1).filter((each) => !used.has(each)),
      };
    },
    /** "11C0A4" at "0a" in the group "65". */
    inlogin(gateway, { adr }) {
      // Read from the end: two characters of group, two of address before them, and the rest is
      // the id. "11C0A40a65" gives "11C0A4" and "0a". Text that is too short gives no id, so it is
      // refused like an unknown device.
      const [, id, address = ''] = /^(.+)(..)..$/.exec(String(adr)) ?? [];
      const found = waiting.find((device) => device.id === id) ?? fail(CODES.noAnswer, 'device does not answer');
      const isKnown = gateway.devices.some(({ about }) => about.native === id && about.address === address);
      // Logging in again with the same id and address adds no second device but still gets the
      // type as its answer.
      if (!isKnown)
        gateway.devices.push(newDevice({ type: 'IN', address, sid: gateway.nextSid(), data: found.data, native: id }));
      return { deviceType: found.deviceType };
    },
    // The state goes out through `gateway.report`; the answer itself stays empty.
    ingetstate(gateway, { adr }) {
      gateway.report(gateway.deviceBy(({ about }) => about.type === 'IN' && about.address === adr));
      return {};
    },
  },
} satisfies Family;
