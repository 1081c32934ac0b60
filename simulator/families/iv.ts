/** The simulated IV shading motors. */
import type { Family } from '../gateway/family';

export default { type: 'IV' } satisfies Family;
