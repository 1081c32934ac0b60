/** FX3: receivers that are driven by the learned codes of their remote control. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddFx3DeviceView');
