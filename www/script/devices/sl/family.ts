/** SL: Siral's shutters, blinds and awnings. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./teachin'), 'MAddSLDeviceView');
