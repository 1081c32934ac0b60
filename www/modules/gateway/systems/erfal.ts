/** Erfal: blinds, and curtains and slats on rails. Positions tell how far a blind is open, or a rail is drawn. */
import { alike, upStopDownWords } from '../kit/kinds';
import { shadeSystem } from './motionblinds';

const MOVE = `${upStopDownWords('position', 100)}, moveTo:0-100%>position`;

export const ERFAL = shadeSystem('ERFAL', {
  kindBy: ['data', '_unidirectional'],
  speech: { takesRecords: true, tellsStates: true },
  kinds: {
    blind: { command: `${MOVE}, stepUp>position+5, stepDown>position-5`, status: 'position:0-100%' },
    venetian: {
      command: `${MOVE}, lamellaTo:0-100%>lamella, stepUp>lamella+10, stepDown>lamella-10`,
      status: 'position:0-100%, lamella:0-100%',
    },
    // Some models only listen.
    ...alike('blind/true venetian/true', { command: 'moveUp, stop, moveDown, stepUp~, stepDown~' }),
  },
});
