/** Hautau: window drives, fans and sensors behind a hub. */
import { lanSystem } from '../kit/lan';

export const Hautau = lanSystem('hautau');
