/** Which row each kind of device gets, by the fields of its record. The classes belong to the device families. */
import type { DeviceInfo } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { by, type ViewChoice } from '../choice';

/**
 * Group records are sorted out before any other table sees them, because the field "type" means
 * something else here. In a group it holds a kind such as "dimmer"; in the radio table further
 * down it holds a radio system such as "HM" or "R2". A group of dimmers (common_type "grp", type
 * "dimmer") thus gets MGroupDimmerListItemView, while the radio table has no key for that word. No
 * fallback is given, so a group of another type gets no class from this table.
 */
const groups: ViewChoice = by('type', {
  switch: 'MGroupSwitchListItemView',
  dimmer: 'MGroupDimmerListItemView',
  shutter: 'MGroupShutterListItemView',
  heater: 'MGroupHeaterListItemView',
});

/** Devices behind LAN hubs. The vendor's table decides, also when it has no row. */
const lanVendors: Record<string, ViewChoice> = {
  fritz: by('type', {
    switch: 'MFritzSwitchListItem',
    heater: 'MFritzThermoListItem',
    shutter: 'MFritzShutterListItem',
    colorlight: 'MFritzColorlightListItem',
  }),
  alpha: 'MAlphaThermoListItem',
  hautau: by('type', {
    temperature: 'MHautauThermoListItemView',
    'drive hscd hscdi': 'MHautauDriveListItemView',
    fan: 'MHautauFanListItemView',
  }),
  siegenia: by('subtype', {
    'axxentDK axxentHSA axxentHSA2': 'MAxxentListItemView',
    'geniusA geniusB': 'MGeniusListItemView',
    'aeropac aerotube aerovital aeromatVT': 'MAeroListItemView',
  }),
  eltako: by('type', { switch: 'MBR64EltakoSwitchListItemView' }),
  gealan: 'MGealanFanListItemView',
  junghome: by('type', {
    heater: 'MJungHomeHeaterListItemView',
    switch: 'MJungHomeSwitchListItemView',
    'shutter blind': 'MJungHomeBlindListItemView',
    dimmer: 'MJungHomeDimmerListItemView',
  }),
  winkhaus: 'MWkDoorlockListItemView',
};

/** What hangs on a rail is drawn sideways. */
export const curtainOr = (curtain: ViewChoice, other: ViewChoice): ViewChoice =>
  by('_target', { 'curtain lamella': curtain }, other);

/**
 * Three ways lead into this table: the system "hm", the radio type "HM" behind the gateway, and
 * the cloud module "homematic". A changed entry therefore changes the rows of all three. A key
 * lists several values of "data", parted by spaces, and a value that stands in no key gets no
 * class here. The blind entry names isErfalCurtain before that constant is declared. This works
 * because the arrow function runs only when a row is chosen, after the module has loaded; calling
 * it directly in the table would throw.
 */
const homematic: ViewChoice = by('data', {
  'ip_contact ip_pmfs ip_siren ip_water ip_window ip_smoke contact motion smoke co2 tilt water window capacity':
    'MSensorListItemView',
  ip_multi_input_bat: 'MSensorListItemView',
  'lux ip_lux': 'MHmBrightnessListItemView',
  'ip_motion ip_motion2 ip_presence': 'MHmMotionListItemView',
  'rain ip_rain': 'MHmRainListItemView',
  'weatherstation weather_station ip_weather ip_weather2 ip_weather4': 'MHomematicWeatherListItemView',
  'ip_weather3 ip_ste2 weather weather2 temp': 'MTempListItemView',
  'ip_dimmer ip_dimmer2 dimmer': 'MHmDimmerSwitchListItem',
  'ip_switch ip_bsl switch': 'MHmSwitchListItemView',
  'ip_powerswitch powerswitch ip_energyactor': 'MHmPowerSwitchListItemView',
  'ip_heater ip_wallthermo ip_wallthermo2 wallthermostat thermostat thermocontrol': 'MHmThermoListItemView',
  'blind jalousie ip_blind': (info) => (isErfalCurtain(info) ? 'MEfHMCurtainListItemView' : 'MHmBlindListItemView'),
  'ip_shading ip_jalousie': 'MHmBlindListItemView',
  ip_tormatic: 'MHmTormaticListItemView',
  ip_garagedoor: 'MHmGarageListItemView',
  ip_co2: 'MHmCo2ListItemView',
  'hmip_group_room hmip_group_environment': 'MHmApGroupListItemView',
  hmip_group_security: 'MHmApSecurityGroupListItemView',
  hmip_group_home: 'MHmApGroupHomeListItemView',
  ip_mod_window: 'MHmWindowMotorListItemView',
});

/** Erfal sells curtain drives of the series 9500 as Homematic blinds. */
export const isErfalCurtain = ({ vendor, _target, _model }: DeviceInfo): boolean =>
  vendor === 'erfal' && _target === 'curtain' && String(_model ?? '').includes('9500');

/**
 * The keys are values of "data": partly profile numbers such as "a5-04-01", partly names of single
 * products. Where makers share a profile, a nested choice by vendor decides, and its last argument
 * serves the remaining vendors. These defaults differ. With "a5-14-01" a record of neither eltako
 * nor roto gets MWinkhausSensorListItemView, but with "a5-14-09" the same record gets
 * MEltakoSensorListItemView. Check the default too when adding a vendor to one of them. A value of
 * "data" found in no key gets no class, since the outer choice has no fallback.
 */
const enOcean: ViewChoice = by('data', {
  'eltako_fkc eltako_fkf f6-05-02 a5-09-04 eltako_fstap eltako_flgtf a5-04-02 a5-02-05': 'MEltakoSensorListItemView',
  'eltako_water_m3 eltako_contact eltako_tf_contact eltako_tf_smoke eltako_heat eltako_tf_input':
    'MEltakoSensorListItemView',
  eltako_dimmer_knob: 'MEltakoSensorListItemView',
  'eltako_motion eltako_motion2 eltako_motion2_noBat eltako_tf_motion eltako_fabh130 eltako_fbh65tf eltako_fb55b_v2':
    'MEltakoMotionListItemView',
  'eltako_lux eltako_lux2 eltako_tf_lux': 'MEltakoBrightnessListItemView',
  'eltako_thermo eltako_tf_thermo eltako_ftr65hb eltako_ftr78s eltako_buth_temp eltako_buth_humid':
    'MEltakoThermoListItemView',
  'eltako_fhk eltako_fhk_old eltako_pl_samtemp eltako_futh eltako_futh_old eltako_buth eltako_buth_old eltako_ftaf':
    'MEltakoFhkListItemView',
  'a5-20-04 a5-20-01': 'MEltakoThermoFksListItemView',
  'eltako_tf_switch eltako_switch eltako_relay eltako_relay2 eltako_fms61 eltako_fms14_v2 eltako_pl_relay':
    'MEltakoSwitchListItemView',
  'eltako_pl_switch generic_switch eltako_fassa eltako_fsr14 eltako_fsr71': 'MEltakoSwitchListItemView',
  'eltako_fsva eltako_fsr61va eltako_fsr14m': 'MEltakoEnergySwitchListItemView',
  'eltako_dimmer eltako_tf_dimmer eltako_pl_dimmer eltako_rgbw eltako_ww eltako_kw eltako_wwkw eltako_fsud':
    'MEltakoDimmerSwitchListItemView',
  eltako_frgbw14: 'MEltakoDimmerSwitchListItemView',
  'eltako_blind eltako_tf_blind eltako_pl_blind': 'MEltakoBlindListItemView',
  'eltako_tf_alarm eltako_siren': 'MEltakoAlarmListItemView',
  'a5-14-01': by(
    'vendor',
    { eltako: 'MEltakoSensorListItemView', roto: 'MRotoSensorListItemView' },
    'MWinkhausSensorListItemView',
  ),
  'd5-00-01': 'MWinkhausSensorListItemView',
  'a5-14-09 a5-14-0a': by('vendor', { roto: 'MRotoSensorListItemView' }, 'MEltakoSensorListItemView'),
  'afriso_water_con afriso_water_eco a5-04-01 a5-04-03 a5-10-12 afriso_asd_10 a5-09-08 a5-09-09':
    'MAfrisoSensorListItemView',
  'f6-10-00 hoppe_door d2-06-40': 'MEnOceanGeneralSensorListItemView',
  schueco_bolt: 'MSchuecoSensorListItemView',
  'a5-10-03': 'MThermokonSensorListItemView',
  'opus_bridge_switch1k opus_bridge_switch2k': 'MOpusSwitchListItemView',
  opus_bridge_dimmer: 'MOpusDimmerSwitchListItemView',
  opus_bridge_blind: 'MOpusBlindListItemView',
  'opus_sms_std opus_sms_aw opus_sms_multifnc': 'MOpusMotionListItemView',
  'eltako_powermeter eltako_dsz14drsz eltako_f3z14d_ec eltako_f3z14d_gc eltako_f3z14d_wc eltako_fsdg14':
    'MEltakoPowerMeterListItemView',
  'eltako_button1 eltako_button2 eltako_button4 eltako_f6t eltako_sec_button6 eltako_fzs': 'MEltakoButtonListItemView',
  eltako_weather: 'MEltakoWeatherStationListViewItem',
  'f6-02-01': 'MEnOceanButtonListItemView',
  'd2-06-10 d2-06-ff SmartGuard2': 'MSmartGuardSensorListItemView',
  'd2-20-00': 'MInnoventFanListItemView',
  'd2-06-20': 'MRotoETecListItemView',
  'd2-06-50': 'MSiegeniaWindowListItemView',
  elero_R10: 'MErBlindListItemView',
  becker_motor: 'MBkEnOceanShadingListItemView',
  eltako_fgtz: 'MEltakoFgtzListItemView',
  ot_rtronic_rt_b: 'MEltakoFTR86BListItemView',
});

/** The gateway's radio systems. */
const radio: ViewChoice = by('type', {
  'B4 ELRO': 'MB4SwitchListItemView',
  BK: by('data', { blind: 'MBkShadingListItemView' }, 'MBkSwitchListItemView'),
  CM: by('deviceType', {
    '00': (info) => (Number(info.eType) > 15 ? 'MCmSwitchListItemView' : 'MCmShutterListItemView'),
    '01': 'MCmSensorListItemView',
  }),
  CODE: 'MIrCodeListItem',
  ERFAL: curtainOr('MEfErfalCurtainListItemView', 'MEfErfalBlindListItemView'),
  DY: 'MDyShadingListItemView',
  'BL CL MHZ': 'MMotionBlindsListItemView',
  NY: by('data', { shutter: 'MDyShadingListItemView' }, 'MNySwitchListItemView'),
  DY2: by('data', { shutter2: 'MDy2ShadingStatelessListItemView' }, 'MDy2ShadingListItemView'),
  ENOCEAN: enOcean,
  ER: by(
    'data',
    { switch: 'MErSwitchListItemView', dimmer: 'MErDimmerListItemView', heater: 'MErHeaterListItemView' },
    'MErBlindListItemView',
  ),
  FX3: by('data', {
    switch: 'MFx3SwitchListItemView',
    shutter: 'MFx3BlindListItemView',
    light: 'MFx3DimmerSwitchListItemView',
  }),
  F3: by('data', {
    'switch light': 'MF3SwitchListItemView',
    'window door contact': 'MF3SensorListItemView',
    blind: 'MF3ShadingListItemView',
  }),
  HM: homematic,
  HU: 'MHuShadingListItemView',
  IN: by('data', { blind: 'MInBlindListItemView', 'fan fanV2 fanV2-40': 'MInFanListItemView' }),
  IW: 'MIwContactListItemView',
  IT: by(
    'data',
    {
      heater: 'MItThermoListItemView',
      switch: 'MItSwitchListItemView',
      dimmer: 'MItDimmerListItemView',
      shutter: 'MItBlindListItemView',
    },
    'MItSensorListItemView',
  ),
  CR: by('data', { switch: 'MCrSwitchListItemView' }, 'MCrSensorListItemView'),
  FS20: by(
    'data',
    { switch: 'MFs20SwitchListItemView', dimmer: 'MFs20DimmerListItemView', shutter: 'MFs20ShutterListItemView' },
    'MFS20SensorListItemView',
  ),
  'CF3 CF4': 'MCfListItemView',
  PE: 'MPESwitchListItemView',
  IV: 'MIvShadingListItemView',
  KN: 'MKnShadingListItemView',
  MIP: 'MMipWindowListItemView',
  R2: by('data', {
    switch: 'MR2SwitchListItemView',
    dimmer: 'MR2DimmerSwitchListItemView',
    'motion contact': 'MR2SensorListItemView',
    blind: 'MR2BlindListItemView',
  }),
  RT: by(
    'vendor',
    {
      erfal: curtainOr('MRtErfalShadingListItemView', 'MRtShadingListItemView'),
      mhz: by('_target', { light: 'MRtLightListItemView' }, 'MRtShadingListItemView'),
    },
    'MRtShadingListItemView',
  ),
  SL: 'MSlBlindListItemView',
  WA: 'MWaShadingListItemView',
  WR: by('data', { 'blind motor': 'MWrBlindListItemView', switch: 'MWrSwitchListItemView' }),
  // Z-Wave numbers the classes of its devices.
  ZWAVE2: by('genericType', {
    7: 'MZwaveSensorListItemView',
    8: 'MZwaveThermoListItemView',
    16: 'MZwavePowerListItemView',
    17: by('specificType', { 1: 'MZwaveDimmerListItemView', 6: 'MZwaveShutterListItemView' }),
  }),
  ZIGBEE: 'MZigbeeLightListItemView',
  speaker: by('mod', { sonos: 'MSonosIpListItemView' }),
});

/** Devices behind outside clouds. */
const clouds: ViewChoice = by('module', {
  // This is a function because the tables read a space in a key as the border between two values,
  // so a type made of several words cannot be a key. Lower case makes the comparison independent
  // of how the bridge writes it: "On/Off plug-in unit" becomes "on/off plug-in unit" and gets the
  // switch row. A record without a type yields undefined, which is not equal to the text, and so
  // gets MHueListItemView like the lamps.
  hue: ({ type }) => (type?.toLowerCase() === 'on/off plug-in unit' ? 'MHueSwitchListItemView' : 'MHueListItemView'),
  netatmo: 'MNetatmoListItemView',
  lightify: 'MOsListItemView',
  nest: by('type', {
    thermostat: 'MNestThermostatListItemView',
    smoke_co_alarm: 'MNestSmokeListItemView',
    camera: 'MNestCamListItemView',
  }),
  'ivideon ring': 'MCamListItemView',
  doorbird: 'MDoorBirdListItemView',
  somfy: 'MSomfyListItemView',
  openweathermap: 'MOpenWeatherMapListItemView',
  gardena: by('type', { 'ic24 valve': 'MGardenaIrrigationListItem' }, 'MGardenaMowerListItem'),
  nuki: 'MNukiListItemView',
  uhoo: 'MuHooListItemView',
  homematic,
  novoferm: 'MNovofermListItemView',
  enet: by('type', {
    'switch light': 'MEnetSwitchItemView',
    dimmer: 'MEnetDimmerListItemView',
    'motion brightness': 'MEnetMotionListItemView',
    'awning blind': 'MEnetShadingListItemView',
    energy: 'MEnetEnergyListItemView',
    button: 'MEnetButtonListItemView',
    scene: 'MEnetSceneListItemView',
  }),
  tedee: 'MTedeeListItemView',
});

/**
 * The order matters: groups first, then the vendor in "mod", and the radio systems only when "mod"
 * is not among the LAN vendors. A record with mod "fritz" and type "heater" ends at
 * MFritzThermoListItem. One with mod "sonos" and type "speaker" finds no LAN vendor, goes on to
 * the radio table, and there "mod" is read a second time for MSonosIpListItemView. The tables are
 * passed as values while the module loads, so this line has to stay below groups, lanVendors and
 * radio.
 */
const ofGateway: ViewChoice = by('common_type', { grp: groups }, by('mod', lanVendors, radio));

/**
 * The entry to all tables above; "sys" tells which of them is asked. For example, sys "uxa", type
 * "R2" and data "blind" pass through ofGateway and the radio table to MR2BlindListItemView. The
 * results are names and not classes, so this module imports no row. Each name has to match the one
 * under which a device family registers its class: whoever renames a class must rename it here as
 * well. A system without an entry gets no class.
 */
export const rows: ViewChoice = by('sys', {
  cloudservice: clouds,
  hm: homematic,
  uxa: ofGateway,
  gealan: 'MGealanFanListItemView',
  // The only entry that depends on the app's mode and not on the record. As a function it asks for
  // the mode whenever a row is chosen; written as a plain value, the answer would be fixed when
  // the module loads. Speakers that come through the gateway (sys "uxa", type "speaker", mod
  // "sonos") do not pass here and get MSonosIpListItemView in either mode.
  sonos: () => (MGateway.isKxMode() ? 'MSonosIpListItemView' : 'MSonosListItemView'),
  alpha2: 'MAlphaThermoListItem',
});
