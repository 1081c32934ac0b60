/** What users bring from elsewhere: a device list of the PCT14 software in their account, and a ZireRidi to move from. */
import type { Home } from '../../home';
import { addToLan } from '../../lan';

/** As PCT14 writes it, with what the app reads. */
const actuator = (address: number, type: number, name: string, channels: readonly string[], version = 66): string => `
  <device>
    <header><address>${address}</address><devicetype>${type}</devicetype><versionofsoftware>${version}</versionofsoftware></header>
    <name>${name}</name>
    <description>${name}</description>
    <channels>${channels.map((channel) => `<channel description="${channel}"/>`).join('')}</channels>
    <data><rangeofid numberofentries="0"/></data>
  </device>`;

/**
 * The base address stands in four decimal bytes: 255, 138, 126 and 0 are FF8A7E00 in hexadecimal.
 * The first actuator has a fourth channel with an empty description.
 */
const LIST = `<?xml version="1.0" encoding="UTF-8"?>
<exchange>
  <rootdevice>
    <rootdevicedata><baseid><b0>255</b0><b1>138</b1><b2>126</b2><b3>0</b3></baseid></rootdevicedata>
  </rootdevice>${actuator(1, 1, 'Ground floor lights', ['Hall', 'Kitchen', 'Stairs', ''])}${actuator(5, 6, 'Blinds', ['South', 'West'])}${actuator(7, 15, 'Floor heating', ['Bathroom', 'Hall'])}
</exchange>`;

const IP = '10.23.42.58';
/**
 * Without a location the key is missing altogether, not present as undefined, since spreading
 * undefined adds nothing.
 */
const moved = (name: string, address: string, data: string, location?: string) => ({
  name,
  address,
  data,
  vendor: 'eltako',
  ...(location && { location }),
});

export function furnish(home: Home): void {
  // Without an account the list is put nowhere, and the rest is still furnished.
  home.services.accounts[0]?.files.set('pct14/0/config_in.xml', LIST);
  const devices = [
    moved('Porch light', '05B1C301', 'eltako_switch', 'Hall'),
    moved('Attic light', '05B1C302', 'eltako_dimmer'),
  ];
  // The entries are made once, outside the operation, so each question is answered with the same
  // two.
  addToLan(home, 'zireridi', {
    name: 'ZireRidi',
    ip: IP,
    operations: { devices: () => ({ baseAddress: 'FF8A7E80', devices }) },
  });
}
