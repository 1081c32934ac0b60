/** Winkhaus: door locks. */
import { lanSystem } from '../kit/lan';

export const Winkhaus = lanSystem('winkhaus');
