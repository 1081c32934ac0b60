/** CR: Conrad's switches, and its sensors of doors, windows and motion. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddCrDeviceView');
