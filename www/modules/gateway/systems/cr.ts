/** CR: Conrad's switches, and its sensors of doors, windows and motion. */
import { radioSystem } from '../kit/radio';

export const CR = radioSystem('CR', {
  kinds: {
    switch: { command: 'on, off' },
    contact: { status: 'state=open|closed' },
    motion: { status: 'state=motion|ok' },
  },
});
