/** Which learn screen teaches a catalog item, by name in the registry of views. */
import { type CatalogType, catalogTypes, deviceCatalogs } from './index';
import { type CatalogItem, searchItemsOf } from './items';

/** A view's name, or what tells it from the item. */
type Choice = string | ((item: CatalogItem, isKxMode: boolean) => string | undefined);

/** By the item's value in lower case. */
const screens: Record<string, Choice> = {
  bk: 'MAddBkDeviceView',
  b4: 'MAddB4DeviceView',
  br64: 'MAddBR64DeviceView',
  bl: 'MAddMotionBlindsDeviceView',
  cl: 'MAddMotionBlindsDeviceView',
  erfal: 'MAddEfBlindsDeviceView',
  cr: 'MAddCrDeviceView',
  dy: 'MAddDyDeviceView',
  ny: ({ subtype }) => (subtype === 'shading' ? 'MAddDyDeviceView' : 'MAddNyDeviceView'),
  dy2: 'MAddDy2DeviceView',
  enocean: enOceanScreen,
  er: 'MAddErDeviceView',
  f3: 'MAddF3DeviceView',
  fs20: 'MAddFS20DeviceView',
  fx3: 'MAddFx3DeviceView',
  hm: 'MAddHmDeviceView',
  hmip: 'MAddHmIpDeviceView',
  hmcloud: 'MCloudserviceHmAddDeviceView',
  hu: 'MAddHuDeviceView',
  in: 'MAddInDeviceView',
  iw: 'MAddInDeviceView',
  it: 'MAddItDeviceView',
  ir_remote: 'MAddIrCodeDeviceView',
  kn: ({ freq }) => (freq === '434' ? 'MAddKnGaposaDeviceView' : 'MAddKnDeviceView'),
  mip: 'MAddMipDeviceView',
  pe: 'MAddPEDeviceView',
  r2: 'MAddR2DeviceView',
  rt: 'MAddRtDeviceView',
  wa: 'MAddWaDeviceView',
  wr: 'MAddWrDeviceView',
  zwave2: 'MAddZwaveDeviceView',
  sl: 'MAddSLDeviceView',
  barthelme: 'MAddCfDeviceView',
  zigbee: 'MAddZigbeeDeviceView',
  mhz: 'MAddMhzDeviceView',
  sonos: (_, isKxMode) => (isKxMode ? 'MAddSonosIpDeviceView' : 'MAddSonosDeviceView'),
  alpha2: 'MAlphaKxAddDeviceView',
  fritz: 'MFritzAddDeviceView',
  hautau: 'MHautauAddDeviceView',
  siegenia: 'MSiegeniaAddDeviceView',
  gealan: 'MAddGealanFanDeviceView',
  junghome: 'MJungHomeAddDeviceView',
  winkhaus: 'MAddWinkhausIpDeviceView',
  hue: 'MCloudserviceAddDeviceView',
  openweathermap: 'MCloudserviceAddDeviceView',
  netatmo: 'MCloudserviceAddDeviceView',
  gardena: 'MCloudserviceAddDeviceView',
  nuki: 'MCloudserviceAddDeviceView',
  uhoo: 'MCloudserviceAddDeviceView',
  doorbird: 'MCloudserviceAddDeviceView',
  novoferm: 'MCloudserviceAddDeviceView',
  tedee: 'MCloudserviceAddDeviceView',
  enet: 'MCloudserviceEnetAddDeviceView',
  ivideon: 'MIvideonInfoView',
};

/** EnOcean devices, by vendor. */
const enOceanScreens: Record<string, Choice> = {
  becker: 'MAddBkEnOceanDeviceView',
  eltako: (item) => (isSeriesDevice(item) ? seriesScreen(item) : tapRadioScreen(item)),
  elero: 'MAddErEnOceanDeviceView',
  winkhaus: 'MAddWinkhausDeviceView',
  roto: ({ subtype }) => (subtype === 'd2-06-20' ? 'MAddRotoEtecDriveDeviceView' : 'MAddRotoDeviceView'),
  rehau: ({ subtype }) => (subtype === 'd2-20-00' ? 'MAddRehauInnoventDeviceView' : 'MAddRehauSmartGuardDeviceView'),
  Siegenia: 'MAddSiegeniaEnoceanDeviceView',
  opus: sharedScreen,
  afriso: sharedScreen,
  schueco: sharedScreen,
  general: sharedScreen,
};

/** EnOcean devices that several vendors sell, by manufacturer. */
const manufacturerScreens: Record<string, Choice> = {
  hoppe: ({ subtype }) => (subtype === 'd2-06-40' ? 'MAddHoppeEWindowHandleView' : 'MAddEnOceanGeneralDeviceView'),
  opus: 'MAddEnOceanGeneralDeviceView',
  maco: 'MAddEnOceanGeneralDeviceView',
  afriso: 'MAddEnOceanGeneralDeviceView',
  eimsig: 'MAddEnOceanGeneralDeviceView',
  schueco: 'MAddSchuecoDeviceView',
  winkhaus: 'MAddWinkhausDeviceView',
};

const seriesScreens: Record<string, string> = {
  eltako_fhk: 'MAddEltakoFHKDeviceView',
  eltako_fhk_old: 'MAddEltakoFHKDeviceView',
  eltako_fsdg14: 'MAddEltakoFSDG14DeviceView',
};

const tapRadioScreens: Record<string, string> = {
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
};

/** Name of the item's learn screen. In Kx mode the first gateway is any but a K2+. */
export function learnScreen(item: CatalogItem, isKxMode: boolean): string | undefined {
  return choose(screens[item.value.toLowerCase()], item, isKxMode);
}

/**
 * The learn screens that the catalogs lead to, each with its products ("k3e/switch/Opus/opus_bridge_switch1k").
 * Products without a learn screen stand under "".
 */
export function reachedLearnScreens(): Map<string, string[]> {
  const reached = new Map<string, string[]>();
  for (const [path, item] of catalogTypes.flatMap(productsOf)) {
    for (const screen of new Set([learnScreen(item, true) ?? '', learnScreen(item, false) ?? ''])) {
      reached.set(screen, [...(reached.get(screen) ?? []), path]);
    }
  }
  return reached;
}

function productsOf(type: CatalogType): [path: string, item: CatalogItem][] {
  return Object.entries(deviceCatalogs[type].types).flatMap(([category, entries]) =>
    entries.flatMap((entry) =>
      searchItemsOf(category, entry, (name) => name).map((item): [string, CatalogItem] => [
        [type, category, entry.name, ...(entry.devices.length > 0 ? [item.text] : [])].join('/'),
        item,
      ]),
    ),
  );
}

function choose(choice: Choice | undefined, item: CatalogItem, isKxMode = true): string | undefined {
  return typeof choice === 'function' ? choice(item, isKxMode) : choice;
}

function enOceanScreen(item: CatalogItem): string | undefined {
  return choose(enOceanScreens[item.vendor ?? ''], item);
}

function sharedScreen(item: CatalogItem): string | undefined {
  return choose(manufacturerScreens[item.manufacturer ?? ''], item);
}

/** Actuators of the series for rails and flush boxes, as against those that learn a tap on a button. */
function isSeriesDevice({ subtype = '', br = '' }: CatalogItem): boolean {
  return ['eltako_fabh130', 'eltako_f3z14d'].includes(subtype) || ['14', '61', 'plug', '71', 'pl', 'futh'].includes(br);
}

function seriesScreen({ subtype = '' }: CatalogItem): string {
  return seriesScreens[subtype] ?? 'MAddEltakoBR14DeviceView';
}

function tapRadioScreen({ subtype = '' }: CatalogItem): string {
  return tapRadioScreens[subtype] ?? 'MAddEltakoTFDeviceView';
}
