/** The models behind a HAUTAU hub: what each is called, how it looks, and what gateway and app know it as. */
import { Gateway, type HautauEntry } from '../../../modules/lan/hautau';
import { own } from '../../core/own';
import type { DeviceInfo } from '../../core/records';
import type { TextKey } from '../../texts/keys';

interface Model {
  name: TextKey;
  /** What the gateway is told. */
  type: string;
  icon: string;
  /** In place of `type` in the app's record. */
  kind?: string;
  subtype?: string;
}

const drive = (name: TextKey, icon = 'window'): Model => ({ name, type: 'window', icon, kind: 'drive' });
const slidingDoor = (name: TextKey, kind: string): Model => ({ name, type: 'window', icon: 'door', kind });

const HS_COMFORT = 103;
const INTERNORM = '103_int';

const MODELS: Record<string, Model> = {
  0: drive('hautau_razk', 'hautau_razk'),
  1: { name: 'hautau_multisensor', type: 'temperature', icon: 'temp' },
  2: drive('hautau_output_box'),
  5: { name: 'hautau_ventra_fan_301', type: 'fan', icon: 'fan' },
  9: drive('hautau_prima_compact_195'),
  101: drive('hautau_ska20_cd'),
  102: drive('hautau_sm2_cd'),
  [HS_COMFORT]: slidingDoor('hautau_hs_cd', 'hscd'),
  [INTERNORM]: { ...slidingDoor('hautau_hs_cd_int', 'hscdi'), subtype: 'hscdi' },
  105: { name: 'hautau_ventra_fan_302', type: 'fan', icon: 'fan', subtype: 'ventra' },
  109: drive('hautau_sm3_cd'),
};
const TARGETS: Record<string, string> = { drive: 'window', hscd: 'door' };

/** The drive that Internorm builds in has firmware of its own, with even major versions. */
function keyOf({ type, SoftwareVersion }: HautauEntry): string {
  const [major = ''] = (SoftwareVersion ?? '').split('.');
  return type === HS_COMFORT && /^\d*[02468]$/.test(major) ? INTERNORM : String(type);
}

export const modelOf = (entry: HautauEntry): Model | undefined => own(MODELS, keyOf(entry));

/** What the gateway is told of a device, and what the app's record has in its place or besides. */
export function recordsOf(entry: HautauEntry): { info: Partial<DeviceInfo>; extra: Partial<DeviceInfo> } {
  const model = modelOf(entry);
  const { type: code } = entry;
  const { kind = '', type, subtype = Gateway.DEVICETYPE_MAP[code] ?? null } = model ?? {};
  const target = own(TARGETS, kind);
  return {
    info: { model: code, type, subtype } as Partial<DeviceInfo>,
    extra: { ...(kind && { type: kind }), ...(target && { _target: target }) },
  };
}
