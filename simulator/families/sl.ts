/** The simulated SL shades: an awning. */
import type { Family } from '../gateway/family';

export default {
  type: 'SL',
  devices: [{ name: 'Balcony awning', room: 'garden', info: { data: 'awning', address: '51A00C01' } }],
  learn: () => ({ data: 'shutter' }),
  // What kind of shade it is, only the app's user knows: this one obeys the words of all of them.
  reaction:
    () =>
    ({ value }, { pos }) => {
      const now = Number(pos) || 0;
      const next = { up: 0, moveUp: 0, down: 100, moveDown: 100, stepUp: now - 10, stepDown: now + 10 }[value] ?? now;
      return { pos: Math.min(100, Math.max(0, next)) };
    },
} satisfies Family;
