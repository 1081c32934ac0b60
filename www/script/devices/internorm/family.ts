/** Internorm: blinds and fans within windows, and the handles of windows. */
import { views } from '../../core/registry';
import * as rows from './rows';
import './settings';

views.register(rows);
views.registerLazy(() => import('./details'), 'MInBlindDetailView MInFanDetailView');
views.registerLazy(() => import('./teachin'), 'MAddInDeviceView');
