/** The Gealan ventilation fan: behind the home gateway, or driven by the phone itself. */
import { views } from '../../core/registry';
import './driver';
import { MGealanFanListItemView } from './row';

views.register({ MGealanFanListItemView });
views.registerLazy(() => import('./detail'), 'MGealanFanDetailView');
views.registerLazy(() => import('./setup'), 'MAddGealanFanDeviceView');
views.registerLazy(() => import('./settings'), 'GealanFanSettingsView');
