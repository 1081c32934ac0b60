/** The simulated WIR actuators: a shutter that tells its position as a code. Each channel has an address of its own. */
import { newDevice } from '../gateway/device';
import type { Family } from '../gateway/family';
import { randomHex } from '../gateway/random';

/**
 * Turns the amount of a shutter into its code and gives an actuator with several channels one
 * device per channel. The channels share the first six characters of their address, by which they
 * are deleted together.
 */
const hex = (value: number): string => value.toString(16).toUpperCase().padStart(2, '0');

const kinds: Record<string, string> = { 'eAKTOR-S': 'switch', switch4: 'switch', 'fb-9': 'button' };
const channels: Record<string, number> = { 'eAKTOR-S': 2, switch4: 4, shutter2: 2 };

export default {
  type: 'WR',
  devices: [
    { name: 'Terrace shutter', room: 'living', info: { data: 'blind', subtype: 'eWICKLER', address: '0012AB01' } },
  ],
  learn({ data }, gateway) {
    const subtype = String(data);
    const kind = { data: kinds[subtype] ?? 'blind', subtype };
    const actuator = randomHex(6);
    // An eAKTOR-S has two channels: 02 is added here, and 01 is what learn returns. A subtype that
    // is not listed has one, so the loop does nothing.
    for (let channel = 2; channel <= (channels[subtype] ?? 1); channel++) {
      const address = `${actuator}0${channel}`;
      gateway.devices.push(newDevice({ type: 'WR', address, sid: gateway.nextSid(), ...kind }));
    }
    return { address: `${actuator}01`, ...kind };
  },
  goesWith: (channel, deleted) => channel.address.slice(0, 6) === deleted.address.slice(0, 6),
  // A state of 60 becomes 0A3C00; a missing one counts as 0.
  encode: ({ state }) => `0A${hex(Number(state) || 0)}00`,
} satisfies Family;
