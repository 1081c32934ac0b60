/** Device groups: what the primary gateway switches as one device. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./detail'), 'MGroupShutterDetailView');
