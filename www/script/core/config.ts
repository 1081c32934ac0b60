/** The settings of this edition of the app. Nothing changes them after the start. */
import { version } from '../../../package.json';
import type { MODES_433, MODES_868 } from './hardware';
import { buildSettings } from './settings';

/**
 * `links` goes into `CFG` as it is; the rest is picked field by field, some of it under another
 * name, such as `openWeatherMapKey` as `keys.openWeatherMap`.
 */
const { links, ...service } = buildSettings;

/** What an editor lets the user add. Its tables offer what stands here as on. */
const editorElements = <N extends string>(on: readonly N[], off: readonly N[] = []): Record<N, boolean> =>
  Object.fromEntries([...on.map((name) => [name, true]), ...off.map((name) => [name, false])]);

/**
 * Only the types of the two tables are imported. A mode misspelt in the lists below therefore
 * fails to compile, while nothing of `hardware.ts` is needed here at run time.
 */
type Mode868 = keyof typeof MODES_868;
type Mode433 = keyof typeof MODES_433;
/** Radio modes that the expert settings offer. */
const OFFERED_868: Mode868[] = ['HomeMatic/MIP/IN', 'FS20', 'RS2W', 'WIR', 'QUENLIT3', 'ELERO'];
/**
 * The same list object goes into three models, as `OFFERED_868` goes into five: a change made
 * through one model would show in the others.
 */
const OFFERED_433: Mode433[] = ['Standard', 'motion-blinds', 'Brel', 'erfal', 'MHZ'];

export interface GatewayModel {
  name: string;
  /** The hardware code by which a gateway is recognised: see `hardware.ts`. */
  version: string;
  hasWifi: boolean;
  hasEnOcean: boolean;
  /**
   * `model` sets this to true and takes no argument for it, so a model that is to be off needs its
   * result changed.
   */
  isActive: boolean;
  sensorMode: Mode868[];
  /**
   * Left out altogether for a model built without a second list, such as the mini ones, so readers
   * have to allow for undefined.
   */
  sensorMode433?: Mode433[];
}

/**
 * The two radio flags are passed by name, which keeps them from being swapped unnoticed. The last
 * spread adds `sensorMode433` only when a list was given, since spreading undefined adds no key.
 */
const model = (
  name: string,
  version: string,
  has: { wifi: boolean; enOcean: boolean },
  sensorMode: Mode868[],
  sensorMode433?: Mode433[],
): GatewayModel => ({
  name,
  version,
  hasWifi: has.wifi,
  hasEnOcean: has.enOcean,
  isActive: true,
  sensorMode,
  ...(sensorMode433 && { sensorMode433 }),
});

/**
 * `satisfies` checks each entry against `GatewayModel` and still keeps the literal keys, from
 * which `GatewayModelKey` is made; an annotation as `Record<string, GatewayModel>` would widen
 * that type to string. The codes given as second argument have to differ from each other, because
 * a gateway is recognised by them.
 */
const gateways = {
  normal: model('UXA Gateway K3', 'C3', { wifi: true, enOcean: false }, OFFERED_868, OFFERED_433),
  normal_enocean: model('UXA Gateway K3 EnOcean', 'C1', { wifi: true, enOcean: true }, OFFERED_868, OFFERED_433),
  mini: model('UXA Gateway K3 mini', 'C4', { wifi: true, enOcean: false }, OFFERED_868),
  mini_enocean: model('UXA Gateway K3 mini EnOcean', 'C2', { wifi: true, enOcean: true }, OFFERED_868),
  pro2: model('UXA Gateway K3 +', 'CA', { wifi: false, enOcean: true }, OFFERED_868, OFFERED_433),
  pro: model(
    'UXA Gateway K2+',
    'EA',
    { wifi: false, enOcean: true },
    ['Internorm', 'FS20', 'RS2W', 'WIR', 'QUENLIT3'],
    ['Standard', 'Brel'],
  ),
  brix: model('Brix Gateway Mini', 'E2', { wifi: true, enOcean: true }, ['QUENLIT3']),
} satisfies Record<string, GatewayModel>;

/** Hubs of other vendors, as `info.type` of their records names them. */
export type HubType = 'alpha' | 'fritz' | 'hautau' | 'junghome';

/** What the settings offer to add: a home gateway ("uxa"), or a hub under one of its names. */
export interface GatewayKind {
  text: string;
  /**
   * Wider than `HubType` by "uxa" and three more names, so a value has to be narrowed before it
   * can serve as a `HubType`.
   */
  value: 'uxa' | HubType | 'brix' | 'rehau' | 'blanke-systems';
  icon: string;
}

/**
 * Follows the keys of `gateways` by itself: after a new entry there, a `Record` over this type
 * elsewhere fails to compile until it has the key too.
 */
export type GatewayModelKey = keyof typeof gateways;

/**
 * Split at single spaces below, so a doubled space would add a connection with an empty type.
 * "hue" becomes `{ type: 'hue', active: true }`.
 */
const CLOUDS = 'ivideon hue netatmo openweathermap gardena nuki uhoo homematic doorbird novoferm enet tedee';

/**
 * The element tables know three cases: true is offered, false is known but not offered, as
 * `action_group` for tasks, and a name in neither list is no key at all, so asking for it does not
 * compile. Entries written as `undefined as string | undefined` are unset but typed, so a value
 * can be filled in without touching the type. In `deviceTypeOrder` each piece but the last ends in
 * a space; without it "water" and "rain" would merge into one name.
 */
export const CFG = {
  version,
  defaults: {
    appName: 'TALVORIN OVU',
    vendorName: 'talvorinpro',
    retailerID: '231412',
    lang: 'en',
    weatherLocation: 'Frankfurt am Main, DE',
    pushType: 'OVU_GCM',
    iOSPushType: 'TZY_APNS',
    supportMail: service.supportMail,
    gatewayConfigFilePath: '/file/config/nubra/config.json',
    systemConfigFilePath: '/file/config/nubra/systems.json',
    sceneConfigFilePath: '/file/config/nubra/macros.json',
    generalConfigFilePath: '/file/config/nubra/general.json',
    hasAlarm: false,
    hasAlarm2: true,
    hasQrCodeArchive: true,
    sensorLowVoltage3V: 2.3,
    hasZireRidiImport: true,
    hasWhatsNew: true,
    hasDeviceGroups: true,
    hasLegacyWebserviceApi: true,
    hasBackupReminder: true,
    hasActionScenes: true,
    storesTaskManagerMessagesOnGateway: false,
    forceFwUpdate: false,
    fwVersion: undefined as string | undefined,
    fwVersionCC: undefined as string | undefined,
    hasCustomCloudGwUrl: false,
    gwApSsid: undefined as string | undefined,
    VID: undefined as string | undefined,
    iosAppPath: undefined as string | undefined,
    webserviceFilePath: undefined as string | undefined,
  },
  account: {
    hasConfig: true,
    hasPushdevices: true,
    hasCloudConnections: true,
    hasMessages: true,
    hasDataprotection: true,
    hasChangePassword: true,
    hasAccountAuthentication: true,
    hasLogout: true,
  },
  taskmanager: {
    elements: editorElements(
      [
        'trigger_time',
        'trigger_astro',
        'trigger_sensor',
        'trigger_ir',
        'condition_time',
        'condition_timespan',
        'condition_sensor',
        'action_devices',
        'action_push',
        'action_led',
        'action_http',
        'action_mail',
        'action_wait',
        'action_audio',
        'action_scene',
      ],
      ['action_group'],
    ),
  },
  rulesmanager: {
    elements: editorElements([
      'trigger_time',
      'trigger_astro',
      'trigger_sensor',
      'trigger_ir',
      'condition_time',
      'condition_sensor',
      'action_devices',
      'action_led',
      'action_audio',
      'action_scene',
      'action_message',
      'action_break',
      'action_rule_activate',
    ]),
  },
  actions: {
    elements: editorElements([
      'action_devices',
      'action_led',
      'action_audio',
      'action_message',
      'action_break',
      'action_rule_activate',
    ]),
  },
  ui: { themes: ['dark', 'light', 'ovu'] },
  keys: { openWeatherMap: service.openWeatherMapKey },
  users: { geonames: service.geonamesUser },
  alarm: service.alarm,
  testCodes: service.testCodes,
  links,
  filterSelector: { privacy: '#content', imprint: '#content', eula: '#content' },
  deviceTypeOrder: (
    'switch light shading heater window rooflight fan door cam button entertainment temp weatherstation smoke water ' +
    'rain motion brightness heat co2 sensor garage keycard siren meter bell door_lock mower rf_remote rf_remote_868 ' +
    'ir_remote other_device_ir_funk other'
  ).split(' '),
  gateways: gateways as Record<GatewayModelKey, GatewayModel>,
  learnQrCode: [
    { vendor: 'eltako', type: 'enocean', active: true },
    { vendor: 'opus', type: 'enocean', active: true },
    { vendor: 'Homematic IP', type: 'hmip', active: true },
  ],
  /** In place of the makers that the archive of QR codes knows, when set. */
  qrVendorList: undefined as { text: string; value: string }[] | undefined,
  cloudConnections: CLOUDS.split(' ').map((type) => ({ type, active: true })),
  deviceGroups: ['switch', 'dimmer', 'heater', 'shutter'],
  dashboard: { hideCams: false },
  menu: { hideHeatingSchedules: false },
  settings: {
    hideTheme: false,
    hideSupport: false,
    hasThemes: true,
    hasWeather: true,
    hasBackup: true,
    hasContactSupport: true,
  },
  devices: {
    /** In place of the gateways and hubs that can be added, when set. */
    IPDevices: undefined as GatewayKind[] | undefined,
  },
};
