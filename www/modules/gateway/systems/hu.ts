/** HU: shutters and blinds that never tell where they are. */
import { wholeAddress } from '../kit/addresses';
import { radioSystem } from '../kit/radio';

export const HU = radioSystem('HU', {
  speech: { takesRecords: true, testsStates: true, storedAddress: wholeAddress },
  kinds: {
    shutter: { command: 'moveUp, stop, moveDown' },
    blind: { command: 'moveUp, stop, moveDown, StepUp~, stepDown~' },
  },
});
