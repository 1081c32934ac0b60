/** NY: Nobily's receivers for lamps and sockets. Its shading motors are the DY family's. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddNyDeviceView');
