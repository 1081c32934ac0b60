/** WR: the WIR actuators, whose state is a code of hexadecimal digits. */
import type { StateMap } from '../../../script/core/records';
import { firstEight, withoutEnds } from '../kit/addresses';
import { type Kind, upStopDownWords } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

/** A winder and a clock tell their position in the third and fourth digit; an actuator's code is its state. */
function decode(subtype: string | undefined, coded: string): StateMap {
  if (subtype === 'eAKTOR-S') return { state: coded };
  const position = Number.parseInt(coded.slice(2, 4), 16);
  return (subtype === 'eWICKLER' || subtype === 'eUHR') && !Number.isNaN(position) ? { state: position } : {};
}

const shade: Kind = { command: `${upStopDownWords('state')}, moveTo:0-100%>state`, status: 'state:0-100%' };

export const WR = radioSystem('WR', {
  addresses: { endWithChannel: true },
  speech: {
    tellsStates: true,
    storedAddress: (address, { isKx }) => (isKx ? withoutEnds(8) : firstEight)(address),
  },
  kinds: { blind: shade, motor: shade, shutter: shade, switch: { command: 'on, off' } },
  handleState: (info, { state }) => decode(info.subtype, String(state ?? '')),
});
