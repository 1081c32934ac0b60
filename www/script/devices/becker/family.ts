/** Becker Centronic: shades and switches of Becker, Roto and MHZ, which only take commands. */
import { views } from '../../core/registry';
import * as rows from './rows';
import './settings';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAddBkDeviceView MBkBlindDetailListItemView');
