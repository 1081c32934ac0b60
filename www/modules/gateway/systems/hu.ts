/** HU: shutters and blinds that never tell where they are. */
import { radioSystem } from '../kit/radio';

export const HU = radioSystem('HU', {
  kinds: {
    shutter: { command: 'moveUp, stop, moveDown' },
    blind: { command: 'moveUp, stop, moveDown, StepUp~, stepDown~' },
  },
});
