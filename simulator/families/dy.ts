/** The simulated DY and DY2 shading motors: a shutter with a position. */
import type { Family } from '../gateway/family';

export default {
  type: ['DY2', 'DY'],
  devices: [{ name: 'Bedroom shutter', room: 'bedroom', info: { data: 'shutter', address: 'D20041B7' } }],
  learn: ({ deviceType }) => (deviceType ? { data: deviceType === 'UP' ? 'shutter2' : 'shutter' } : {}),
  drives: ['pos'],
} satisfies Family;
