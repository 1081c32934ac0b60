/** MIP: window sensors that feel the handle too. */
import { wholeAddress } from '../kit/addresses';
import { radioSystem } from '../kit/radio';

/**
 * Takes no commands. Window and handle are separate states, and only the handle can tell `tilted`.
 */
export const MIP = radioSystem('MIP', {
  speech: { takesRecords: true, testsStates: true, tellsStates: true, storedAddress: wholeAddress },
  kinds: {
    window: {
      status: 'window=open|closed, handle=open|tilted|closed, timeout=true|false, lowbat=true|false, alarm=true|false',
    },
  },
});
