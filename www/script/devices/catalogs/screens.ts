/** Which learn screen teaches a catalog item, by name in the registry of views. */
import { MGateway } from '../../services/gateway';
import { by, choose, spread, type ViewChoice } from '../choice';
import type { CatalogItem } from './items';

/** Eltako's actuators for rails and flush boxes. */
const series = by<CatalogItem>(
  'subtype',
  { 'eltako_fhk eltako_fhk_old': 'MAddEltakoFHKDeviceView', eltako_fsdg14: 'MAddEltakoFSDG14DeviceView' },
  'MAddEltakoBR14DeviceView',
);
/** Eltako's devices that learn a tap on a button. */
const tapRadio = by<CatalogItem>(
  'subtype',
  {
    afriso_water_eco: 'MAddEnOceanGeneralDeviceView',
    'a5-20-04': 'MAddEltakoTFFKSDeviceView',
    eltako_siren: 'MAddEltakoSirenDeviceView',
    eltako_sec_button6: 'MAddEltakoF6TEncDeviceView',
    eltako_fgtz: 'MAddEltakoFGTZDeviceView',
    eltako_fb55b_v2: 'MAddEltakoFB55EBDeviceView',
    ot_rtronic_rt_b: 'MAddEltakoFTR86BDeviceView',
    eltako_fassa: 'MAddEltakoFASSADeviceView',
    eltako_fsr14m: 'MAddEltakoFSR14MDeviceView',
    eltako_frgbw14: 'MAddEltakoFRGBWDeviceView',
  },
  'MAddEltakoTFDeviceView',
);
/**
 * The two subtypes count even without a `br`; otherwise the `br` decides. A field that is not set
 * becomes an empty string, which is in neither list, so FTR65DS (`eltako_thermo`, no `br`) gives
 * false.
 */
const isOfSeries = ({ subtype = '', br = '' }: CatalogItem): boolean =>
  ['eltako_fabh130', 'eltako_f3z14d'].includes(subtype) || ['14', '61', 'plug', '71', 'pl', 'futh'].includes(br);

/** EnOcean devices that several vendors sell. */
const shared = by<CatalogItem>('manufacturer', {
  hoppe: by('subtype', { 'd2-06-40': 'MAddHoppeEWindowHandleView' }, 'MAddEnOceanGeneralDeviceView'),
  'opus maco afriso eimsig': 'MAddEnOceanGeneralDeviceView',
  schueco: 'MAddSchuecoDeviceView',
  winkhaus: 'MAddWinkhausDeviceView',
});
/**
 * The vendor is what a row has after the slash. `learnScreen` puts only the value in lower case,
 * so 'Siegenia' must be spelled here as in the tables. A model's own vendor never gets here, as
 * `modelItem` copies the entry's: Hoppe's si_autolock arrives as 'general' and finds its screen
 * through its manufacturer.
 */
const enOcean = by<CatalogItem>('vendor', {
  becker: 'MAddBkEnOceanDeviceView',
  // A function, because the test looks at two fields and its result is a further choice. FHK14 has
  // `eltako_fhk` and br=14, so `series` gives it the FHK screen; `tapRadio` does not know that
  // subtype and would fall back to the TF screen.
  eltako: (item) => (isOfSeries(item) ? series : tapRadio),
  elero: 'MAddErEnOceanDeviceView',
  winkhaus: 'MAddWinkhausDeviceView',
  roto: by('subtype', { 'd2-06-20': 'MAddRotoEtecDriveDeviceView' }, 'MAddRotoDeviceView'),
  rehau: by('subtype', { 'd2-20-00': 'MAddRehauInnoventDeviceView' }, 'MAddRehauSmartGuardDeviceView'),
  Siegenia: 'MAddSiegeniaEnoceanDeviceView',
  'opus afriso schueco general': shared,
});

/** MHZ sells products with the motors of several makers: the remote control tells which. */
const orMhz = (screen: string): ViewChoice<CatalogItem> => by('vendor', { mhz: 'MAddMhzDeviceView' }, screen);

/** By the item's value in lower case. */
export const screens = spread<ViewChoice<CatalogItem>>({
  bk: orMhz('MAddBkDeviceView'),
  b4: 'MAddB4DeviceView',
  br64: 'MAddBR64DeviceView',
  'bl cl': 'MAddMotionBlindsDeviceView',
  erfal: 'MAddEfBlindsDeviceView',
  cr: 'MAddCrDeviceView',
  dy: orMhz('MAddDyDeviceView'),
  ny: by('subtype', { shading: 'MAddDyDeviceView' }, 'MAddNyDeviceView'),
  dy2: 'MAddDy2DeviceView',
  enocean: enOcean,
  er: orMhz('MAddErDeviceView'),
  f3: 'MAddF3DeviceView',
  fs20: 'MAddFS20DeviceView',
  fx3: 'MAddFx3DeviceView',
  hm: 'MAddHmDeviceView',
  hmip: 'MAddHmIpDeviceView',
  hmcloud: 'MCloudserviceHmAddDeviceView',
  hu: 'MAddHuDeviceView',
  'in iw': 'MAddInDeviceView',
  it: 'MAddItDeviceView',
  'ir_remote rf_remote': 'MAddIrCodeDeviceView',
  kn: by('freq', { 434: 'MAddKnGaposaDeviceView' }, 'MAddKnDeviceView'),
  mip: 'MAddMipDeviceView',
  pe: 'MAddPEDeviceView',
  r2: 'MAddR2DeviceView',
  rt: orMhz('MAddRtDeviceView'),
  wa: 'MAddWaDeviceView',
  wr: 'MAddWrDeviceView',
  zwave2: 'MAddZwaveDeviceView',
  sl: 'MAddSLDeviceView',
  barthelme: 'MAddCfDeviceView',
  zigbee: 'MAddZigbeeDeviceView',
  mhz: 'MAddMhzDeviceView',
  // The mode is asked when a screen is chosen. A plain value here would be fixed while this module
  // loads.
  sonos: () => (MGateway.isKxMode() ? 'MAddSonosIpDeviceView' : 'MAddSonosDeviceView'),
  alpha2: 'MAlphaKxAddDeviceView',
  fritz: 'MFritzAddDeviceView',
  hautau: 'MHautauAddDeviceView',
  siegenia: 'MSiegeniaAddDeviceView',
  gealan: 'MAddGealanFanDeviceView',
  junghome: 'MJungHomeAddDeviceView',
  winkhaus: 'MAddWinkhausIpDeviceView',
  'hue openweathermap netatmo gardena nuki uhoo doorbird novoferm tedee': 'MCloudserviceAddDeviceView',
  enet: 'MCloudserviceEnetAddDeviceView',
  ivideon: 'MIvideonInfoView',
});

/**
 * The tables write ENOCEAN and Siegenia, the keys are in lower case, hence the conversion. A
 * model's own type comes before its entry's: Siegenia's Senso Secure has type=ENOCEAN and goes by
 * 'enocean' and its vendor to MAddSiegeniaEnoceanDeviceView, while axxent DK keeps 'siegenia' and
 * gets MSiegeniaAddDeviceView. A value without a key is passed on as null.
 */
export const learnScreen = (item: CatalogItem): string | null =>
  choose(screens.get(item.value.toLowerCase()) ?? null, item);
