/** Motion blinds of Brel, Coulisse and MHZ: rollers, slats, honeycombs, and cloths between two rails. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./detail'), 'MMotionBlindsDetailView');
views.registerLazy(() => import('./teachin'), 'MAddMotionBlindsDeviceView');
