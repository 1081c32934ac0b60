/** Devices behind outside clouds, which the maker's cloud reaches for the user's account. */
import { views } from '../../core/registry';
import { MCamListItemView, MDoorBirdListItemView } from './cameras';
import * as enet from './enet';
import { MGardenaIrrigationListItem, MGardenaMowerListItem } from './garden';
import * as lights from './lights';
import * as locks from './locks';
import * as nest from './nest';
import { MNestThermostatListItemView } from './nest-thermostat';
import { MEnetShadingListItemView, MNovofermListItemView, MSomfyListItemView } from './shades';
import * as weather from './weather';

// Spreading a module namespace hands over each of its exports under its export name, so a helper
// exported from one of these five modules would be registered as a view too. If two modules export
// the same name, the later spread wins.
views.register({ ...enet, ...lights, ...locks, ...nest, ...weather });
// Views are picked by name here, because a module may export more than views: `./garden` also
// exports helpers such as `drawMowerControls`.
views.register({
  MCamListItemView,
  MDoorBirdListItemView,
  MEnetShadingListItemView,
  MGardenaIrrigationListItem,
  MGardenaMowerListItem,
  MNestThermostatListItemView,
  MNovofermListItemView,
  MSomfyListItemView,
});
// The arrow function delays `import()` until it is called, so registering does not load the
// screen's module. Several names for one module stand in a single string, separated by spaces.
views.registerLazy(() => import('./camera-screens'), 'MCamDetailView');
views.registerLazy(() => import('./garden-screens'), 'MGardenaIrrigationDetailView MGardenaMowerDetailView');
views.registerLazy(() => import('./light-screens'), 'MHueDetailView MOsDetailView');
views.registerLazy(() => import('./nest-screen'), 'MNestThermostatDetailView');
views.registerLazy(() => import('./shade-screens'), 'MEnetShadingDetailView MSomfyShadingDetailView');
views.registerLazy(() => import('./weather-screens'), 'MNetatmoDetailView MOpenWeatherMapDetailView MuHooDetailView');
views.registerLazy(() => import('./adding'), 'MCloudserviceAddDeviceView MCloudserviceEnetAddDeviceView');
views.registerLazy(() => import('./adding-homematic'), 'MCloudserviceHmAddDeviceView');
views.registerLazy(() => import('./ivideon'), 'MIvideonInfoView');
