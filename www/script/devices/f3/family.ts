/** F3: the switches, lights, contacts, blinds and buttons of Brix Quenlit 3. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./screens'), 'MAddF3DeviceView MF3BlindDetailListItemView');
