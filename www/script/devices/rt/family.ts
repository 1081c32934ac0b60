/** RT: shades, switches and lights of Somfy RTS, Simu, Erfal, JAB, Roto and MHZ, which only take commands. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./details'), 'MRtBlindDetailListItemView MRtErfalBlindDetailListItemView');
views.registerLazy(() => import('./teachin'), 'MAddRtDeviceView MAddMHZRtDeviceView');
views.registerLazy(() => import('./settings'), 'MRtJabSettingsView MRtErfalSettingsView MRtMHZSettingsView');
