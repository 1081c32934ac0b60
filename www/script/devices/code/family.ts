/** Remote controls whose infrared and radio codes a gateway has learned and sends for the user. */
import { views } from '../../core/registry';
import { MIrCodeListItem } from './row';

views.register({ MIrCodeListItem });
views.registerLazy(() => import('./teachin'), 'MAddIrCodeDeviceView');
views.registerLazy(() => import('./details'), 'MIrCodeDetailView MIrCodeTemplateDetailView');
views.registerLazy(() => import('./settings'), 'MIrCodeSettingsView');
