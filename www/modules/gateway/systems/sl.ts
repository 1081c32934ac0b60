/** SL: Siral's shutters, blinds and awnings. Each kind has words of its own for up and down. */
import { alike } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

const status = 'pos:0-100%';

export const SL = radioSystem('SL', {
  kinds: {
    ...alike('shutter awning', { command: 'up>pos=0, down>pos=100', status }),
    shutter12: { command: 'moveUp>pos=0, moveDown>pos=100', status },
    blind: { command: 'stepUp>pos-10, stepDown>pos+10', status },
  },
});
