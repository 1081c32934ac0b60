/** FRITZ!Box: its switches, thermostats, shutters and lamps. */
import { lanSystem } from '../kit/lan';

export const Fritz = lanSystem('fritz');
