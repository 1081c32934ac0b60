/** The ventilation fan. */
import { lanSystem } from '../kit/lan';

export const Gealan = lanSystem('gealan');
