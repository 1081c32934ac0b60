/**
 * What a build for other services changes: addresses, keys and accounts. The values here reach the simulated home, which
 * knows no others; a build replaces each by a line of the file `.env` with `APP_` and the setting in capitals.
 */
const isSimulated = globalThis.window?.XCHost?.isSimulated;
const env = ((!isSimulated && import.meta.env) || {}) as Record<string, string | undefined>;
const setting = (name: string, value: string): string => env[`APP_${name}`] ?? value;
/** A page of the maker's web site, which has one for each language; a build may name one for all. */
const sitePage = (name: string, page: string): string | Record<string, string> =>
  env[`APP_${name}`] ?? { de: `https://www.maker.sim/de/${page}`, en: `https://www.maker.sim/en/${page}` };

export const buildSettings = {
  supportMail: setting('SUPPORT_MAIL', 'support@maker.sim'),
  openWeatherMapKey: setting('OPENWEATHERMAP_KEY', '00000000000000000000000000000000'),
  geonamesUser: setting('GEONAMES_USER', 'home'),
  /** The PIN with which a gateway's alarm starts out until the user sets one. */
  alarm: {
    defaultPin: setting('ALARM_DEFAULT_PIN', '4861'),
    /** Stands in a gateway for the PIN that nobody has set yet. */
    unsetPin: setting('ALARM_UNSET_PIN', 'D5A8'),
  },
  fan: {
    /** The two letters before the serial number in the password of a ventilation fan's own network. */
    passwordPrefix: setting('FAN_PASSWORD_PREFIX', 'VF'),
  },
  links: {
    webservice: setting('WEBSERVICE', 'https://account.sim/'),
    cloudServer: setting('CLOUD_SERVER', 'https://cloud.sim'),
    cloudUrl: setting('CLOUD_URL', 'cloud.sim'),
    gardenaUrl: setting('GARDENA_URL', 'gardena.cloud.sim'),
    novofermUrl: setting('NOVOFERM_URL', 'novoferm.cloud.sim'),
    doorbirdUrl: setting('DOORBIRD_URL', 'doorbird.cloud.sim'),
    homematicUrl: setting('HOMEMATIC_URL', 'homematic.cloud.sim'),
    tedeeUrl: setting('TEDEE_URL', 'tedee.cloud.sim'),
    cloudAccessServer: setting('CLOUD_ACCESS_SERVER', 'remote.cloud.sim'),
    getCCS: setting('GET_CCS', 'https://ccs.cloud.sim/'),
    /** Where users put the device list of their PCT14 software. */
    pct14: setting('PCT14', 'https://ccs.cloud.sim/pct14'),
    /** HTTPS: whoever answers here names the firmware that is flashed. */
    updateCheck: setting('UPDATE_CHECK', 'https://update.sim/download/fw/k2/checkforupdate.php'),
    helpDomain: setting('HELP_DOMAIN', 'https://help.sim/help/nubra/'),
    eula: sitePage('EULA', 'eula'),
    imprint: sitePage('IMPRINT', 'imprint'),
    privacy: sitePage('PRIVACY', 'privacy'),
    /** The devices of other makers that work with the app. */
    checklist: setting('CHECKLIST', 'https://www.maker.sim/checkliste'),
    service: setting('SERVICE', 'https://www.maker.sim/service'),
    community: setting('COMMUNITY', 'https://community.maker.sim/'),
    changelog: setting('CHANGELOG', 'https://docs.maker.sim/doku-de/talvorin-ovu/changelog'),
    /** How devices come in that only the cloud reaches. */
    cloudGuide: setting('CLOUD_GUIDE', 'https://docs.maker.sim/doku-de/talvorin-ovu/cloud'),
    geonames: setting('GEONAMES', 'https://places.sim/search?'),
    weatherMap: setting('WEATHER_MAP', 'https://weather.sim/data/2.5/'),
  },
  /** QR codes that a desktop without a camera takes as scanned, by the products' makers. They hold devices' keys. */
  testCodes: {
    becker: setting('TEST_CODE_BECKER', ''),
    hoppe: setting('TEST_CODE_HOPPE', ''),
    rehau: setting('TEST_CODE_REHAU', ''),
  } as Record<string, string>,
  /** Hosts from which firmware may be loaded. */
  firmwareHosts: setting('FIRMWARE_HOSTS', 'update.sim').split(' '),
};
