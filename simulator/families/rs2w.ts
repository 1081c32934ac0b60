/** The simulated RS2W devices: a dimmer. Sensors and buttons are registered once they are taught in. */
import type { Family } from '../gateway/family';

export default {
  type: 'R2',
  devices: [
    { name: 'Bedside lamp', room: 'bedroom', info: { data: 'dimmer', address: '16A0E201' }, states: { state: 30 } },
  ],
  functions: {
    registerr2: (gateway, { adr }) => {
      gateway.deviceBy(({ about }) => about.type === 'R2' && about.address === adr);
      return {};
    },
  },
} satisfies Family;
