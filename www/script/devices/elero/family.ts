/** Elero: shades, switches, dimmers and heaters on the gateway's own radio, and a motor behind an EnOcean module. */
import { views } from '../../core/registry';
import * as rows from './rows';

views.register(rows);
views.registerLazy(() => import('./detail'), 'MErBlindDetailView');
views.registerLazy(() => import('./settings'), 'MErDeviceSettingsView');
views.registerLazy(() => import('./teachin'), 'MAddErDeviceView');
