/** JUNG HOME: the hub and its devices. */
import { lanSystem } from '../kit/lan';

export const JUNGHOME = lanSystem('junghome');
