/** Z-Wave: sensors, plugs, dimmers, shutters and thermostats in the network of a stick. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./detail'), 'MZwaveShutterDetailView');
views.registerLazy(() => import('./teachin'), 'MAddZwaveDeviceView');
