/**
 * Which settings screen each kind of device has, and what the user may choose there. The plain one serves most: families
 * add rows to it (`addSettings`).
 */
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { by, type Choice } from '../choice';

export const PLAIN = 'MSimpleSettingsView';
export const GROUP = 'MGroupSettingsView';

const homematic: Choice = by(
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

const enOcean: Choice = by(
  'data',
  {
    'd2-06-10 d2-06-ff SmartGuard2': 'MSmartGuardSettingsView',
    'd2-20-00': 'MInnoventSettingsView',
    'd2-06-20': 'METecDriveSettingsView',
    'd2-06-40': 'MEFenstergriffSettingsView',
    'd2-06-50': 'MSecoSignalSettingsView',
    eltako_siren: 'MEltakoSirenSettingsView',
  },
  PLAIN,
);

const radioVendors: Record<string, string> = {
  jab: 'MRtJabSettingsView',
  erfal: 'MRtErfalSettingsView',
  mhz: 'MRtMHZSettingsView',
};

const radio: Choice = by(
  'type',
  {
    RT: ({ vendor }) => own(radioVendors, vendor?.toLowerCase()) ?? PLAIN,
    CODE: 'MIrCodeSettingsView',
    HM: homematic,
    ER: 'MErDeviceSettingsView',
    ENOCEAN: enOcean,
    WR: 'MWrDeviceSettingsView',
  },
  PLAIN,
);

const lanVendors: Record<string, Choice> = {
  hautau: 'MHautauSettingsView',
  siegenia: by('subtype', { geniusB: 'MGeniusSettingView' }, PLAIN),
  gealan: 'GealanFanSettingsView',
  alpha: 'MAlphaSettingsView',
  winkhaus: 'MWinkhausSettingsView',
};

export const settings: Choice = by(
  'sys',
  {
    hm: homematic,
    uxa: by('common_type', { grp: GROUP }, by('mod', lanVendors, radio)),
    gealan: 'GealanFanSettingsView',
    alpha2: 'MAlphaSettingsView',
  },
  PLAIN,
);

const among = (words: string) => {
  const known = new Set(words.split(' '));
  return ({ data }: DeviceInfo): boolean => known.has(data ?? '');
};
const isEltakoChoice = among(
  'eltako_tf_switch eltako_switch eltako_relay eltako_fms14_v2 eltako_pl_relay eltako_fsr14 eltako_fsr71 ' +
    'eltako_tf_blind eltako_blind a5-14-0a a5-14-09 a5-14-01 eltako_contact eltako_tf_contact d5-00-01 f6-10-00 ' +
    'eltako_fassa',
);
const isSharedContact = among('a5-14-01 a5-14-0a');
export const isMhz = ({ vendor }: DeviceInfo): boolean => vendor?.toLowerCase() === 'mhz';

const enOceanVendors: Record<string, (info: DeviceInfo) => boolean> = {
  opus: among('opus_bridge_blind d5-00-01'),
  general: (info) =>
    isSharedContact(info) ? ['window', 'door', 'sliding_door'].includes(info._target ?? '') : isEltakoChoice(info),
  eltako: isEltakoChoice,
};

const choosesTarget: Record<string, (info: DeviceInfo) => boolean> = {
  HM: among('ip_contact contact ip_switch switch'),
  BK: (info) => info.data === 'switch' || (info.vendor !== 'roto' && info.data === 'blind'),
  KN: among('blind'),
  WA: among('shutter'),
  CR: among('contact'),
  RT: (info) => isMhz(info) || info.data === 'switch',
  CF3: ({ data }) => Number.parseInt(data ?? '', 10) > 2,
  CF4: ({ data }) => Number.parseInt(data ?? '', 10) > 2,
  ENOCEAN: (info) => own(enOceanVendors, info.vendor)?.(info) ?? false,
};
const choosesKind: Record<string, (info: DeviceInfo) => boolean> = {
  RT: among('shutter jalousie honey pleated double_roller awning'),
  ER: among('shutter blind awning roller flyscreen'),
};

/** Whether the user says what the device drives or watches: a lamp or a plug, a door or a window. */
export function hasTarget(info: DeviceInfo): boolean {
  if (info.mod === 'hautau') return info.type === 'drive';
  if (info.mod === 'eltako') return info.type === 'switch';
  return own(choosesTarget, info.type)?.(info) ?? false;
}
/** Whether the user says what kind of shade it is. */
export const hasKind = (info: DeviceInfo): boolean => own(choosesKind, info.type)?.(info) ?? false;
