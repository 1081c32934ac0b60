/** Sonos: speakers. */
import { lanSystem } from '../kit/lan';

export const Sonos = lanSystem('sonos');
