/** Siegenia: window drives, fans and door locks on the Wi-Fi. */
import { lanSystem } from '../kit/lan';

export const Siegenia = lanSystem('siegenia');
