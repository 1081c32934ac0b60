/** The device help index: for which devices, by vendor and language, the help site has a page. */

type Language = 'de' | 'en';
/**
 * Maps a device to its paths, photos and pages mixed in the order of display. An empty list stands
 * for a known device without a page.
 */
type DevicePages = Record<string, readonly string[]>;

/** The pages that tell how to teach in by magnet are the only ones whose file names are translated. */
const MAGNET = 'einlernen_magnet/learn_magnet';

/** Photos and pages in the order the help shows them. */
const PAGES: Record<string, Record<string, string>> = {
  eltako: {
    fkc: 'fkc.png fkc',
    fkf: 'fkf.png fkf',
    FAH60: `FAH60.png ${MAGNET}`,
    FBH63AP: `BILD.png ${MAGNET}`,
    FBH65S: `FBH65S.png ${MAGNET}`,
    FBH65B: `FBH65B.png ${MAGNET}`,
    FAH65S: `FAH65S.png ${MAGNET}`,
    FIH65S: `FIH65S.png ${MAGNET}`,
    FTR65HS: `FTR65HS.png ${MAGNET}`,
    'FRW-ws': 'FRW-ws.png frw-ws',
    FTR65DS: 'FTR65DS.png ftr65ds',
    FTR65HB: 'FTR65HB.png ftr65hb',
    FAH60B: 'FAH60B.png fah60b',
  },
  homematic: {
    switch: 'plug_switch.png plug_switch flush_switch.png flush_switch brand_switch.png brand_switch',
    light: 'plug_dimmer.png plug_dimmer flush_dimmer.png flush_dimmer brand_dimmer.png brand_dimmer',
    blind: 'flush_blind.png flush_blind brand_blind.png brand_blind',
    window: 'window.png window general',
    heating: 'heating.png heating',
    smoke: 'smoke.png smoke',
    motion: 'motion.png motion',
    temperature: 'temperature.png temperature',
    door: 'door.png door general',
    water: 'water.png water general',
    co2: 'co2.png co2 general',
    weatherstation: 'weatherstation.png weatherstation general',
  },
  homematicip: {
    switch: 'general',
    light: 'general',
    blind: 'general',
    window: 'general',
    heating: 'general',
    smoke: 'general',
    motion: 'general',
    temperature: 'general',
    door: 'general',
    water: 'general',
    co2: 'general',
    weatherstation: 'general',
    sensor: 'general',
    button: 'general',
  },
  somfy: { switch: 'switch.png switch', blind: 'blind.png blind' },
  eimsig: { window: 'window.png window', profile: 'profile', door: 'door.png door' },
  maco: { window: 'window.png window', door: 'door.png door', eTRONIC: 'eTRONIC.png etronic' },
  becker: { blind: 'blind.png blind' },
  kaisernienhaus: { blind: 'blind.png blind' },
  winkhaus: { profile: 'profile', doorcontrol: 'doorcontrol.png doorcontrol' },
  philipshue: { dimmer: 'dimmer.png dimmer' },
  osram: { dimmer: 'dimmer.png dimmer' },
  netatmo: { weather: 'weather.png weather' },
  sonos: { entertainment: 'entertainment' },
  elerorollladen: { step1: 'step1', step2: 'step2' },
  rehau: { 'd2-06-10': 'd2-06-10' },
};

/** Known devices that have no page yet. */
const WITHOUT_PAGE: Record<string, string> = {
  eltako:
    'FT61L, FT61R, FT61D, FZS65, FWS60, FABH65S, FT61J, TF-HMB, FTKE, FMH2, FMH4, FT4F (1 Button), FT4F (2 Button), ' +
    'FT55 (1 Button), FT55 (2 Button), FMT55/2, FMT55/4, FTK (D5-00-01), F1FT65 (1 CH), F4T65 (1 Button), F4T65 (2 Button)',
  homematic: 'button',
  homematicip: 'garage, siren',
  moehlenhoff: 'alpha2',
  wir: 'eWICKLER, eAKTOR-S, ea100, eUHR, fb-9',
  warema: 'ewfs',
  zigbee: 'light',
};

/**
 * Builds the path of one item for one language. Photos are shared by both languages: `fkc.png` of
 * `eltako` becomes `devices/eltako/img/fkc.png`.
 */
function path(vendor: string, language: Language, item: string): string {
  if (item.endsWith('.png')) return `devices/${vendor}/img/${item}`;
  // A slash separates a German from an English file name, and such names get no language ending:
  // the magnet page is `eltako_einlernen_magnet.html` in German and `eltako_learn_magnet.html` in
  // English. An item without a slash gets the ending, so `fkc` becomes `eltako_fkc_de.html` under
  // `txt/de`.
  const [german, english] = item.split('/');
  const file = english ? { de: german, en: english }[language] : `${item}_${language}`;
  return `devices/${vendor}/txt/${language}/${vendor}_${file}.html`;
}

/**
 * Joins the devices with pages and those without for one vendor. Either table may lack the vendor,
 * which then adds nothing from that side.
 */
function vendorPages(vendor: string, language: Language): DevicePages {
  const pages = Object.entries(PAGES[vendor] ?? {}).map(([device, items]) => [
    device,
    items.split(' ').map((item) => path(vendor, language, item)),
  ]);
  // The separator is a comma with a blank, so "FT4F (1 Button)" stays one name. These names never
  // reach `path`, so the slash in "FMT55/2" does no harm.
  const without = WITHOUT_PAGE[vendor]?.split(', ').map((device) => [device, []]) ?? [];
  // Later entries win: a device named in both tables would lose its pages to the empty list, so
  // one that gets a page must leave `WITHOUT_PAGE`.
  return Object.fromEntries([...pages, ...without]);
}

/**
 * Merging the tables as objects gives each vendor once: `eltako` stands in both, `warema` only in
 * the second. The values are not used here.
 */
const vendors = Object.keys({ ...PAGES, ...WITHOUT_PAGE });

/**
 * Built once, when the module loads, with both languages for each vendor. A change of language
 * therefore needs no new index, just the other key.
 */
export const helptexts: { devices: Record<string, Record<Language, DevicePages>>; setup: DevicePages } = {
  devices: Object.fromEntries(
    vendors.map((vendor) => [vendor, { de: vendorPages(vendor, 'de'), en: vendorPages(vendor, 'en') }]),
  ),
  setup: { step1: [] },
};
