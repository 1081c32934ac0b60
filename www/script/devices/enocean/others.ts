/** Registers the devices of Rehau, Roto, Hoppe, Siegenia, Schüco and Winkhaus. */
import { views } from '../../core/registry';
import { MInnoventFanListItemView, MSmartGuardSensorListItemView } from './rehau/rows';
import { MRotoETecListItemView } from './roto/rows';
import * as windows from './windows/rows';

// These rows come with the static imports above and are registered at once. The screens below are
// named by strings, and their modules are imported by the functions passed along.
views.register({ ...windows, MInnoventFanListItemView, MSmartGuardSensorListItemView, MRotoETecListItemView });
// Names are separated by blanks. The first half of this list has to end in one, or its last name
// would run into the first of the second half.
views.registerLazy(
  () => import('./wizards/table'),
  'MAddRotoDeviceView MAddRotoEtecDriveDeviceView MAddSiegeniaEnoceanDeviceView MAddSchuecoDeviceView ' +
    'MAddWinkhausDeviceView MAddErEnOceanDeviceView MAddRehauInnoventDeviceView',
);
views.registerLazy(() => import('./rehau/smartguard'), 'MAddRehauSmartGuardDeviceView');
views.registerLazy(() => import('./windows/handle'), 'MAddHoppeEWindowHandleView');
views.registerLazy(() => import('./roto/screens'), 'MRotoETecDetailView METecDriveSettingsView');
// The string repeats the name of the exported class, so a renaming has to change both.
views.registerLazy(() => import('./rehau/innovent-detail'), 'MInnoventDetailView');
views.registerLazy(() => import('./rehau/settings'), 'MSmartGuardSettingsView MInnoventSettingsView');
views.registerLazy(() => import('./windows/settings'), 'MEFenstergriffSettingsView MSecoSignalSettingsView');
