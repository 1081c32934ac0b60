/** MIP: window sensors that feel the handle too. */
import { radioSystem } from '../kit/radio';

export const MIP = radioSystem('MIP', {
  kinds: {
    window: {
      status: 'window=open|closed, handle=open|tilted|closed, timeout=true|false, lowbat=true|false, alarm=true|false',
    },
  },
});
