/**
 * Which settings screen each kind of device has, and what the user may choose there. The plain one serves most: families
 * add rows to it (`addSettings`).
 */
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { by, type ViewChoice } from '../choice';

/**
 * Screens are named by strings, so these tables import none of the views.
 */
export const PLAIN = 'MSimpleSettingsView';
export const GROUP = 'MGroupSettingsView';

/**
 * Words in one key share a screen. Kinds not listed go by their prefix: `ip_switch` gets the IP
 * screen, `switch` the plain one.
 */
const homematic: ViewChoice = by(
  'data',
  {
    'blind jalousie': (info) => (MGateway.isAtK2Plus(info) ? 'MHmBlindSettingsView' : PLAIN),
    'ip_blind ip_jalousie': 'MHmBlindSettingsView',
    ip_shading: by('vendor', { jab: 'MHmJabBlindSettingsView' }, 'MHmBlindSettingsView'),
    smoke: 'MHmSmokeSettingsView',
    ip_garagedoor: 'MHmGarageDoorSettingsView',
  },
  ({ data }) => (data?.startsWith('ip') ? 'MHmIPDeviceSettingsView' : PLAIN),
);

/**
 * What isn't listed gets `MEltakoSettingsView` here, not `PLAIN`.
 */
const enOcean: ViewChoice = by(
  'data',
  {
    'd2-06-10 d2-06-ff SmartGuard2': 'MSmartGuardSettingsView',
    'd2-20-00': 'MInnoventSettingsView',
    'd2-06-20': 'METecDriveSettingsView',
    'd2-06-40': 'MEFenstergriffSettingsView',
    'd2-06-50': 'MSecoSignalSettingsView',
    eltako_siren: 'MEltakoSirenSettingsView',
    'eltako_blind eltako_tf_blind eltako_pl_blind': 'MEltakoBlindSettingsView',
    eltako_tf_dimmer: 'MEltakoDimmerSettingsView',
    'a5-20-04': 'MEltakoTfFksSettingsView',
  },
  'MEltakoSettingsView',
);

/**
 * Keys have to be lower case, because `radio` lowers the vendor before looking it up.
 */
const radioVendors: Record<string, string> = {
  jab: 'MRtJabSettingsView',
  erfal: 'MRtErfalSettingsView',
  mhz: 'MRtMHZSettingsView',
};

const radio: ViewChoice = by(
  'type',
  {
    // `JAB` is found as `jab`; a missing or unlisted vendor falls back to the plain screen.
    RT: ({ vendor }) => own(radioVendors, vendor?.toLowerCase()) ?? PLAIN,
    CODE: 'MIrCodeSettingsView',
    HM: homematic,
    ER: 'MErDeviceSettingsView',
    ENOCEAN: enOcean,
    WR: 'MWrDeviceSettingsView',
  },
  PLAIN,
);

const lanVendors: Record<string, ViewChoice> = {
  hautau: 'MHautauSettingsView',
  siegenia: by('subtype', { geniusB: 'MGeniusSettingView' }, PLAIN),
  gealan: 'GealanFanSettingsView',
  alpha: 'MAlphaSettingsView',
  winkhaus: 'MWinkhausSettingsView',
};

/**
 * Under `uxa` a group is recognised first, whatever its `mod`; then `mod` decides, and the rest
 * goes by `type`. An `HM` device with data `smoke` thus passes through `radio` and `homematic` to
 * `MHmSmokeSettingsView`.
 */
export const settings: ViewChoice = by(
  'sys',
  {
    hm: homematic,
    uxa: by('common_type', { grp: GROUP }, by('mod', lanVendors, radio)),
    gealan: 'GealanFanSettingsView',
    alpha2: 'MAlphaSettingsView',
  },
  PLAIN,
);

export const isMhz = ({ vendor }: DeviceInfo): boolean => vendor?.toLowerCase() === 'mhz';

/**
 * Matches whole words in exact case; missing data matches nothing.
 */
const among = (words: string) => {
  const known = new Set(words.split(' '));
  return ({ data }: DeviceInfo): boolean => known.has(data ?? '');
};
/**
 * The lists differ by type: `blind` offers a choice for `ER` but not for `RT`, and other types
 * have none.
 */
const choosesKind: Record<string, (info: DeviceInfo) => boolean> = {
  RT: among('shutter jalousie honey pleated double_roller awning'),
  ER: among('shutter blind awning roller flyscreen'),
};

/** Whether the user says what kind of shade it is. */
export const hasKind = (info: DeviceInfo): boolean => own(choosesKind, info.type)?.(info) ?? false;
