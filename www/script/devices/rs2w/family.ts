/** RS2W: switches, dimmers, blinds and sensors. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddR2DeviceView');
