/** FS20: switches, dimmers, shutters and sensors. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddFS20DeviceView');
