/** B4: Brennenstuhl's sockets, some of which answer the teach-in as ELRO. They tell nothing. */
import type { GatewaySystem } from '../../../script/core/gateway';
import { radioSystem } from '../kit/radio';

const row = { kinds: { switch: { command: 'on, off' } } };

export const B4: GatewaySystem = { ...radioSystem('B4', row), listedAs: ['B4', 'ELRO'] };
export const ELRO = radioSystem('ELRO', row);
