/** PE: PCA's sockets, which measure energy. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddPEDeviceView');
