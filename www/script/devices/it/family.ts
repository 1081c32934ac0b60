/** IT: sockets, dimmers, shutter switches, bells, heaters and sensors of the Intertechno family. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddItDeviceView');
