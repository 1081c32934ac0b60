/** WR: the WIR actuators, whose state is a code of hexadecimal digits. */
import type { StateMap } from '../../../script/core/records';
import { radioSystem } from './radio';

/** A winder and a clock tell their position in the third and fourth digit; an actuator's code is its state. */
function decode(subtype: string | undefined, coded: string): StateMap {
  if (subtype === 'eAKTOR-S') return { state: coded };
  const position = Number.parseInt(coded.slice(2, 4), 16);
  return (subtype === 'eWICKLER' || subtype === 'eUHR') && !Number.isNaN(position) ? { state: position } : {};
}

export const WR = radioSystem('WR', {
  kinds: {
    shutter: { command: 'moveUp moveDown stop moveTo:0-100', status: 'state:0-100' },
    switch: { command: 'on off' },
  },
  handleState: (info, { state }) => decode(info.subtype, String(state ?? '')),
});
