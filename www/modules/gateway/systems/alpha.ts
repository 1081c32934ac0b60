/** Alpha 2: the heating hub and its zones. */
import { lanSystem } from '../kit/lan';

export const Alpha = lanSystem('alpha');
