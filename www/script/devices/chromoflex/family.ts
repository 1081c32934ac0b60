/** Chromoflex: controllers of coloured light strips. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./detail'), 'MCfDetailView');
views.registerLazy(() => import('./teachin'), 'MAddCfDeviceView');
