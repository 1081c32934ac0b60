/** Which detail screen each kind of device has, by the fields of its record. */
import { isBehindCloud } from '../../core/records';
import { by, choose, spread, type ViewChoice } from '../choice';
import { curtainOr, isErfalCurtain } from '../rows/tables';
import { isTrue } from '../state-control';

/**
 * Serves the gateway's radio devices and those of the cloud module alike. Hence some kinds look at
 * isBehindCloud before they choose. A key may hold several values, parted by spaces.
 */
const homematic: ViewChoice = by('data', {
  'blind jalousie ip_blind': (info) => (isErfalCurtain(info) ? 'MEfHMCurtainDetailView' : 'MHmBlindDetailView'),
  'ip_shading ip_jalousie': 'MHmBlindDetailView',
  ip_siren: 'MHmSirenDetailView',
  rain: 'MHmRainDetailView',
  ip_lux: 'MHmBrightnessDetailView',
  'hmip_group_room hmip_group_security hmip_group_environment': 'MHmApGroupDetailView',
  'weather_station weatherstation ip_weather ip_weather2 ip_weather4': (info) =>
    isBehindCloud(info) ? 'MHmApGroupDetailView' : 'MHmWeatherDetailView',
  hmip_group_home: 'MHmApGroupHomeDetailView',
  ip_bsl: 'MHmBslDetailView',
  // The model counts only behind a cloud; elsewhere this kind opens MHmCo2DetailView whatever its
  // model is.
  ip_dimmer: (info) => (isBehindCloud(info) && info.model === 'HmIP-BSL' ? 'MHmBslDetailView' : 'MHmCo2DetailView'),
  ip_co2: 'MHmCo2DetailView',
});

/**
 * Chosen by data alone. Kinds that aren't listed have no screen here, and no other EnOcean table
 * is asked after this one.
 */
const enOcean: ViewChoice = by('data', {
  'eltako_blind eltako_tf_blind eltako_pl_blind': 'MEltakoBlindDetailView',
  opus_bridge_blind: 'MOpusBlindDetailView',
  'a5-20-04 a5-20-01': 'MEltakoThermoFksDetailView',
  'd2-20-00': 'MInnoventDetailView',
  'd2-06-20': 'MRotoETecDetailView',
  elero_R10: 'MErBlindDetailView',
  becker_motor: 'MBkEnOceanShadingDetailView',
  eltako_siren: 'MEltakoAlarmDetailView',
  'eltako_rgbw eltako_wwkw eltako_frgbw14': 'MEltakoRGBDetailView',
  'eltako_fhk eltako_fhk_old eltako_buth eltako_buth_old eltako_futh eltako_futh_old eltako_pl_samtemp eltako_ftaf':
    'MEltakoFhkDetailView',
  'eltako_f3z14d_ec eltako_f3z14d_gc eltako_f3z14d_wc eltako_powermeter eltako_fsdg14 eltako_dsz14drsz':
    'MEltakoPowerMeterDetailView',
  ot_rtronic_rt_b: 'MEltakoFTR86BDetailView',
});

/**
 * The vendor in "mod" comes first, then a field that differs by vendor: subtype for some, type for
 * others. A hautau device of subtype "ventra" opens MHautauFanDetailView.
 */
const lanVendors: ViewChoice = by('mod', {
  alpha: 'MAlphaThermoDetailView',
  hautau: by('subtype', {
    'ventra ventra2': 'MHautauFanDetailView',
    'drive ska20cd hscd hscdi': 'MHautauDriveDetailView',
  }),
  siegenia: by('subtype', {
    'axxentHSA axxentHSA2': 'MAxxentDetailView',
    'aerotube aerovital aeromatVT': 'MAeroDetailView',
    geniusB: 'MGeniusDetailView',
  }),
  gealan: 'MGealanFanDetailView',
  fritz: by('type', { shutter: 'MFritzShutterDetailView', colorlight: 'MFritzColorlightDetailView' }),
  junghome: by('type', { 'blind shutter': 'MJungHomeBlindDetailView', heater: 'MJungHomeHeaterDetailView' }),
});

/** The gateway's radio systems. */
const radioSystems: Record<string, ViewChoice> = {
  hm: homematic,
  enocean: enOcean,
  // A record with a template has a screen of its own.
  code: (info) => (info._template ? 'MIrCodeTemplateDetailView' : 'MIrCodeDetailView'),
  'cf3 cf4': 'MCfDetailView',
  dy2: by('data', { shutter: 'MDy2ShadingDetailView' }),
  'bl cl mhz': 'MMotionBlindsDetailView',
  // The one-way devices are sorted out first, so a curtain that is unidirectional gets the
  // stateless screen, not the curtain's.
  erfal: (info) =>
    isTrue(info._unidirectional)
      ? 'MErfalErfalStatelessDetailView'
      : curtainOr('MErfalErfalCurtainDetailView', 'MEerfalErfalBlindDetailView'),
  er: by('data', { 'shutter blind awning silentShutter roller flyscreen': 'MErBlindDetailView' }),
  f3: 'MF3BlindDetailListItemView',
  in: by('data', { blind: 'MInBlindDetailView', 'fan fanV2 fanV2-40': 'MInFanDetailView' }),
  rt: by(
    'vendor',
    { erfal: curtainOr('MRtErfalBlindDetailListItemView', 'MRtBlindDetailListItemView') },
    'MRtBlindDetailListItemView',
  ),
  bk: 'MBkBlindDetailListItemView',
  hu: 'MHuBlindDetailListItemView',
  wa: 'MWaBlindDetailListItemView',
  wr: by('subtype', { eWICKLER: 'MWrBlindDetailView' }),
  zigbee: 'MZigbeeLightDetailView',
  zwave2: 'MZwaveShutterDetailView',
};
/**
 * Parts the keys that hold several systems, so that "cf3" and "cf4" are found one by one. The
 * lookup below asks in small letters: a key with a capital in radioSystems would never match,
 * while a record of type "CF4" finds "cf4".
 */
const bySystem = spread(radioSystems);
/** Here the systems' codes may be written in small letters too. */
const radio: ViewChoice = ({ type }) => bySystem.get(String(type).toLowerCase()) ?? null;

/**
 * Here the cloud's module decides. For gardena the last argument is the fallback: whatever is
 * neither "ic24" nor "valve" opens the mower's screen.
 */
const clouds: ViewChoice = by('module', {
  hue: 'MHueDetailView',
  netatmo: 'MNetatmoDetailView',
  lightify: 'MOsDetailView',
  nest: 'MNestThermostatDetailView',
  'ring ivideon': 'MCamDetailView',
  somfy: 'MSomfyShadingDetailView',
  openweathermap: 'MOpenWeatherMapDetailView',
  gardena: by('type', { 'ic24 valve': 'MGardenaIrrigationDetailView' }, 'MGardenaMowerDetailView'),
  uhoo: 'MuHooDetailView',
  homematic,
  enet: by('type', { 'blind awning': 'MEnetShadingDetailView' }),
});

/** A vendor without a screen for the device leaves it to the radio systems, but for JUNG HOME, which names its own types. */
const ofVendor: ViewChoice = (info) => choose(lanVendors, info) ?? (info.mod === 'junghome' ? null : radio);

/**
 * The way in for the factory, which loads the screen by the name found here; a name has to match a
 * registered view. A record with sys "uxa", type "ER", data "blind" and no vendor passes ofVendor,
 * finds "er" among the radio systems and ends at MErBlindDetailView. When nothing matches, the
 * device counts as having no detail screen, and its row can learn that without loading anything.
 */
export const details: ViewChoice = by('sys', {
  gealan: 'MGealanFanDetailView',
  hm: homematic,
  uxa: by('common_type', { grp: by('type', { shutter: 'MGroupShutterDetailView' }) }, ofVendor),
  cloudservice: clouds,
  alpha2: 'MAlphaThermoDetailView',
});
