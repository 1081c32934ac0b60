/** Homematic and Homematic IP: at gateways of both generations, and behind the cloud of an access point. */
import { views } from '../../core/registry';
import * as climate from './climate-rows';
import * as groups from './group-rows';
import * as openings from './opening-rows';
import * as sensors from './sensor-rows';
import * as shades from './shade-row';
import * as switches from './switch-rows';
import * as weather from './weather-row';

for (const rows of [climate, groups, openings, sensors, shades, switches, weather]) views.register(rows);

views.registerLazy(
  () => import('./actuator-details'),
  'MHmSirenDetailView MHmBslDetailView MHmRainDetailView MHmCo2DetailView',
);
views.registerLazy(() => import('./shade-detail'), 'MHmBlindDetailView');
views.registerLazy(
  () => import('./status-details'),
  'MHmWeatherDetailView MHmBrightnessDetailView MHmApGroupDetailView MHmApGroupHomeDetailView',
);
views.registerLazy(() => import('./direct-links'), 'MDirectLinkSettingsView');
views.registerLazy(
  () => import('./settings'),
  'MHmIPDeviceSettingsView MHmSmokeSettingsView MHmGarageDoorSettingsView',
);
views.registerLazy(() => import('./shade-settings'), 'MHmBlindSettingsView MHmJabBlindSettingsView');
views.registerLazy(() => import('./teachin'), 'MAddHmDeviceView');
views.registerLazy(() => import('./ip-teachin'), 'MAddHmIpDeviceView');
