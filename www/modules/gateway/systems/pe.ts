/** PE: PCA's sockets, which measure the energy that went through them. */
import { radioSystem } from '../kit/radio';

export const PE = radioSystem('PE', { kinds: { switch: { command: 'on, off', status: 'consumption:kWh' } } });
