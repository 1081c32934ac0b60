/** B4: Brennenstuhl's sockets. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
// The dynamic import leaves the teach-in's code unloaded until needed.
views.registerLazy(() => import('./teachin'), 'MAddB4DeviceView');
