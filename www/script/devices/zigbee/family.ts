/** Zigbee: lamps of many makers, behind a stick. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAddZigbeeDeviceView MZigbeeLightDetailView');
