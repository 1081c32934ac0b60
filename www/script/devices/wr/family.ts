/** WR: the actuators of WIR Elektronik, each of whose channels is a device of its own. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAddWrDeviceView MWrBlindDetailView MWrDeviceSettingsView');
