/** WA: Warema's shading receivers, which only take commands. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAddWaDeviceView MWaBlindDetailListItemView');
