/** DY and DY2: shading motors without and with a position. */
import { withoutEnds } from '../kit/addresses';
import { asked } from '../kit/asking';
import { alike, upStopDownWords } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

const BUTTONS = 'moveUp, stop, moveDown';

export const DY = radioSystem('DY', { kinds: alike('shutter blind', { command: BUTTONS }) });

export const DY2 = {
  ...radioSystem('DY2', {
    speech: { storedAddress: withoutEnds(8) },
    kinds: {
      shutter: { command: `${upStopDownWords()}, moveTo:0-100/5%>pos`, status: 'pos:0-100%' },
      shutter2: { command: BUTTONS },
    },
  }),
  ...asked,
};
