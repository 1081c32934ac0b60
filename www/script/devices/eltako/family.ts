/** Eltako's series 64: switches on the Wi-Fi, which the home gateway drives. Its radio devices belong to EnOcean. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./search'), 'MAddBR64DeviceView');
