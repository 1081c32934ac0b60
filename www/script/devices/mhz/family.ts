/** MHZ: sun protection with motors of several makers, and those of its own radio system. */
import { views } from '../../core/registry';

views.registerLazy(() => import('./products'), 'MAddMhzDeviceView');
views.registerLazy(() => import('./teachin'), 'MAddMhzMhzDeviceView');
