/** FX3: receivers that are driven by the codes of their own remote control. Each of its keys was learned apart. */
import { asText, asWord, listOf, optional, recordOf } from '../../../script/core/readers';
import type { DeviceInfo } from '../../../script/core/records';
import type { CommandStatusMap, Descriptor } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

/** A key of the remote control, as the gateway has learned it. */
export interface Fx3Code {
  key: string;
  address: string;
  layer: string;
  code: string;
}

/** Other phones and programs write records too. What can't be sent is no key. */
const asCodes = listOf<Fx3Code>(recordOf({ key: asWord, address: asWord, layer: asText, code: asText }));

const fx3Codes = ({ functions }: Partial<DeviceInfo>): Fx3Code[] => optional(asCodes)(Object(functions).codes) ?? [];
const commandIn = ({ address, layer }: Fx3Code, code: string): string => `${address}${layer}@${code}`;

/** The command that a key sends. Of several with the same name the last one counts. */
export function fx3Command(info: DeviceInfo, key: string): string | undefined {
  const found = fx3Codes(info).findLast((code) => code.key === key);
  return found && commandIn(found, found.code);
}
/** The level takes the place of "%d". */
export function fx3DimCommand(info: DeviceInfo): string | undefined {
  const last = fx3Codes(info).at(-1);
  return last && commandIn(last, '%d');
}

function commandsOf(info: DeviceInfo): Descriptor[] {
  const dim = info.data === 'light' && fx3DimCommand(info);
  if (dim) return [{ type: 'int', name: 'dimTo', ref: { value: dim, extMeta: '0-100', unit: '%' } }];
  const keys = new Set(fx3Codes(info).map(({ key }) => key));
  return [...keys].map((key) => ({ type: 'enum', name: key, ref: { value: fx3Command(info, key) ?? '' } }));
}

/** Receivers may have the address of one remote control, each with a layer of its own. */
function isMeant(wanted: Partial<DeviceInfo>, info: DeviceInfo): boolean {
  const [first] = fx3Codes(wanted);
  return !!first && fx3Codes(info).some(({ address, layer }) => address === first.address && layer === first.layer);
}

const system = radioSystem('FX3', { learn: { request: 'LearnFX3' }, speech: { isMeant } });

export const FX3: typeof system = {
  ...system,
  listedAs: [],
  DM: {
    TYPE: 'FX3',
    MAP: {},
    getCommandStatusMap: (info: DeviceInfo): CommandStatusMap => ({ command: commandsOf(info) }),
  },
};
