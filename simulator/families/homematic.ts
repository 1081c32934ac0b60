/** The simulated Homematic devices: those of Homematic IP at the main gateway, a classic one in the workshop. */
import type { StateMap } from '../../www/script/core/records';
import type { Family, Sample } from '../gateway/family';
import type { RoomKey } from '../household';

const ipAddress = (model: string, number: number): string => `HmIP-${model}.HmIP-RF.000A58A99F${number}000`;

function ip(name: string, room: RoomKey, data: string, address: string, states?: StateMap, _target?: string): Sample {
  return { name, room, info: { sys: 'hm', _ver: 'k2+', data, address, ...(_target && { _target }) }, states };
}

export default {
  type: 'HM',
  devices: [
    ip('Thermostat', 'living', 'ip_wallthermo', ipAddress('WTH-2', 0), {
      state: 21,
      temp: 20.5,
      hum: 48,
      mode: 'manu',
    }),
    ip('Kitchen window', 'kitchen', 'ip_contact', ipAddress('SWDO', 1), {}, 'window'),
    ip('Coffee machine', 'kitchen', 'ip_powerswitch', ipAddress('PSM', 2), {
      switchState: 'on',
      meterPower: 3,
      meterCurrent: 14,
      meterEnergyCounter: 15200,
    }),
    ip('Smoke detector', 'kitchen', 'ip_smoke', ipAddress('SWSD', 3)),
    ip('Bedroom blind', 'bedroom', 'ip_blind', ipAddress('BROLL', 4), { blindLevel: 100 }),
    ip('Radiator', 'bedroom', 'ip_heater', ipAddress('eTRV-2', 5), { state: 18, temp: 18.5, mode: 'manu' }),
    ip('Motion sensor', 'garden', 'ip_motion', ipAddress('SMO', 6), { illumination: 420 }, 'motion'),
    {
      name: 'Workbench',
      room: 'garden',
      at: 'workshop',
      info: { sys: 'hm', _ver: 'k2+', data: 'switch', address: 'HM-LC-Sw1.BidCos-RF.KEQ0012345' },
    },
  ],
  listedAddress: (adr) => (adr.length === 16 ? `${adr.slice(8, 14)}00${adr.slice(0, 8)}` : adr),
} satisfies Family;
