/** Eltako's EnOcean devices: their teach-ins, and the siren's settings. */
import { views } from '../../../core/registry';

// Ties view names to the dynamic import of their module, so none of these teach-ins is imported
// statically here. Names in one string are separated by spaces, so each joined piece but the last
// ends in one.
views.registerLazy(() => import('./tap'), 'MAddEltakoTFDeviceView MAddEltakoTFFKSDeviceView');
views.registerLazy(
  () => import('./series'),
  'MAddEltakoBR14DeviceView MAddEltakoFGTZDeviceView MAddEltakoFB55EBDeviceView MAddEltakoFSDG14DeviceView ' +
    'MAddEltakoFHKDeviceView MAddEltakoFTR86BDeviceView MAddEltakoFASSADeviceView MAddEltakoFRGBWDeviceView ' +
    'MAddEltakoFSR14MDeviceView',
);
views.registerLazy(() => import('./siren'), 'MAddEltakoSirenDeviceView MEltakoSirenSettingsView');
views.registerLazy(() => import('./button'), 'MAddEltakoF6TEncDeviceView');
