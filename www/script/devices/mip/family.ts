/** MIP: window sensors that feel the handle too. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddMipDeviceView');
