/** The simulated Siegenia devices. */
import type { Family } from '../gateway/family';

export default { type: 'siegenia' } satisfies Family;
