/** EnOcean: devices of many makers, which the gateway hears by its own radio or by a stick. */
import { views } from '../../core/registry';
import './imports/register';
import './others';
import * as rows from './rows';
import './eltako/register';

views.registerLazy(() => import('./general'), 'MAddEnOceanGeneralDeviceView');

// Rows, details and settings that the makers share, and Becker's motors.
views.register(rows);
views.registerLazy(
  () => import('./details'),
  'MEltakoAlarmDetailView MEltakoFhkDetailView MEltakoFTR86BDetailView MEltakoThermoFksDetailView ' +
    'MEltakoRGBDetailView MEltakoPowerMeterDetailView ' +
    'MBkEnOceanShadingDetailView MEltakoBlindDetailView MOpusBlindDetailView',
);
views.registerLazy(
  () => import('./settings/screens'),
  'MEltakoSettingsView MEltakoBlindSettingsView MEltakoDimmerSettingsView MEltakoTfFksSettingsView',
);
views.registerLazy(() => import('./becker/teachin'), 'MAddBkEnOceanDeviceView');
