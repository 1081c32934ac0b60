/** The simulated F3 devices: a wall light. */
import type { Family } from '../gateway/family';

/** Contacts are taught in as what they watch. */
const CONTACTS = ['window', 'door'];

export default {
  type: 'F3',
  devices: [{ name: 'Wall light', room: 'office', info: { data: 'switch', _target: 'light', address: '83B1C201' } }],
  learn: ({ data, channel }) => ({
    typeID: `F3${channel ?? 0}`,
    data: CONTACTS.includes(String(data)) ? 'contact' : String(data),
  }),
} satisfies Family;
