/** The simulated CM devices. */
import type { Family } from '../gateway/family';

export default { type: 'CM' } satisfies Family;
