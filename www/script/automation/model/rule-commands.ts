/** How the entries of rules, action scenes and the alarm say what a device is to do, and how that is read again. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import { SystemData } from '../../../modules/systemdata';
import { isRecord } from '../../core/readers';
import type { DeviceInfo, DeviceRecord } from '../../core/records';
import type { GatewayIds } from '../../services/gateway-ids';
import { type Chosen, chosenCommand, storedCommand } from './command-values';
import { abilitiesOf, type Offer, offersOf, systemOf } from './offers';
import { type DeviceReference, deviceOf, gatewayPart, kindOf } from './references';
import { type CommandRecord, MRulesSkeletons, type RuleAction } from './rules';
import { getCommandExt } from './values';

// Forms of the command record

/** Only what wouldn't survive reading: all usual commands stay as they are, byte for byte. */
const escaped = (text: unknown): string =>
  String(text).replace(/[%&=+# ]/g, (character) => encodeURIComponent(character));
const unescaped = (text: string): string => {
  const spaced = text.replaceAll('+', ' ');
  try {
    return decodeURIComponent(spaced);
  } catch {
    return spaced;
  }
};

const isGeneric = ({ XC_FNC }: Partial<CommandRecord>): boolean => String(XC_FNC).toLowerCase() === 'sendgenericcmd';

export const ActionHelper = {
  getUrlQueryString(text: string): Record<string, string> {
    const query = text.slice(text.indexOf('?') + 1);
    const pairs = query.split('&').filter((pair) => pair.includes('='));
    return Object.fromEntries(
      pairs.map((pair) => {
        const at = pair.indexOf('=');
        return [unescaped(pair.slice(0, at)), unescaped(pair.slice(at + 1))];
      }),
    );
  },
  cmdToGetObject(record: CommandRecord, gateway?: string | number | null): RuleAction {
    const query = Object.entries(record).map(([name, value]) => `${escaped(name)}=${escaped(value)}`);
    return { command: `/cmd?${query.join('&')}`, ...(gateway && { gateway }) };
  },
  cmdToPostObject: (record: CommandRecord): RuleAction => ({ command: '/cmd', value: { ...record } }),
  cmdToCommandObject: (record: CommandRecord): RuleAction =>
    isGeneric(record) ? ActionHelper.cmdToPostObject(record) : ActionHelper.cmdToGetObject(record),
  getDispatchObject(entry: RuleAction): RuleAction {
    const record = entry.command as Partial<CommandRecord> | null | undefined;
    return typeof record === 'object' && record?.XC_FNC
      ? ActionHelper.cmdToCommandObject(record as CommandRecord)
      : entry;
  },
};

/** What a stored entry says to the gateway's functions; nothing for entries of another kind. */
export function commandRecordOf({ command, value }: RuleAction): CommandRecord | null {
  if (typeof command === 'object') return command;
  if (command === '/cmd') return (value as CommandRecord | undefined) ?? null;
  return command?.startsWith('/cmd?') ? (ActionHelper.getUrlQueryString(command) as CommandRecord) : null;
}

// Which device is meant

/** The entry's reference in the form of all others; nothing when its data alone tells the device. */
function referenceIn(entry: RuleAction, record: CommandRecord | null): DeviceReference | null {
  const gateway = entry.gateway ?? record?.gateway;
  const place = gateway === undefined ? {} : { gateway };
  if (entry.device) return { device: entry.device };
  if (entry.group !== undefined) return { group: entry.group, ...place };
  if (entry.id !== undefined) return { id: entry.id, ...place };
  if (!record) return null;
  if (isGeneric(record)) return record.id ? { device: { id: record.id, ...place } } : null;
  return record.address ? { device: { address: record.address, sys: record.type ?? undefined, ...place } } : null;
}

/** The device that an action of a rule, an action scene or the alarm commands. */
export function getDeviceFromData(entry: RuleAction, ids: GatewayIds): DeviceRecord | undefined {
  const record = commandRecordOf(entry);
  const reference = referenceIn(entry, record);
  if (reference) return deviceOf(reference, ids, (info) => obeys(info, record?.data ?? entry.command));
  if (!record || isGeneric(record) || !record.data) return undefined;
  const at = ids.indexOf(entry.gateway ?? record.gateway);
  return SystemData.getDevices(({ info }) => speaks(info, record.data, at))[0];
}

/** Receivers on one remote control have its address, and commands of their own. */
function obeys(info: DeviceInfo, data: unknown): boolean {
  const value = isSet(data) && (systemOf(info)?._parseData?.(data, info) as Chosen | undefined)?.value;
  return !!abilitiesOf(info).command?.some(({ ref }) => ref.value === value);
}

/** Systems whose commands hold the device's address: this device's would be the same. */
function speaks(info: DeviceInfo, data: unknown, gateway?: number): boolean {
  if (info.gateway !== undefined && Number(info.gateway) !== gateway) return false;
  const system = systemOf(info);
  if (!system?._parseData || !system._buildData || !abilitiesOf(info).command?.length) return false;
  const parsed = system._parseData(data, info);
  if (!parsed?.value || parsed.value === data) return false;
  return (
    system._buildData(null, info, parsed) === data &&
    !!abilitiesOf(info).command?.some(({ ref }) => ref.value === parsed.value)
  );
}

// Coding

const getFnc = (type: string): 'SendGenericCmd' | 'SendSC' =>
  devicemanager.speechOf(type).takesRecords ? 'SendGenericCmd' : 'SendSC';
/** Whole bytes: the radio's own code, which holds the address. */
const BYTES = /^([\da-f]{2})+$/i;
const isSet = (value: unknown): boolean => value !== undefined && value !== null;

function parseCommandData({ info }: DeviceRecord, data: unknown): Chosen | null {
  // A new entry holds the whole command in `cmd`, a changed one its name.
  const whole = isRecord(data) && isRecord(data.cmd) ? data.cmd : data;
  const command = isRecord(whole) && whole.value === undefined ? whole.cmd : whole;
  const parsed = isSet(command) && (systemOf(info)?._parseData?.(command, info) as Chosen | undefined);
  return parsed ? chosenCommand(info, parsed) : null;
}

/** Function, address and id follow from the data, also when another command was chosen. */
function recordFor(device: DeviceRecord, chosen: Chosen): CommandRecord {
  const { info } = device;
  const data = systemOf(info)?._buildData?.(null, info, storedCommand(info, chosen)) ?? chosen.value;
  const type = String(systemOf(info)?.DM.TYPE ?? info.type);
  const name = isRecord(data) ? 'SendGenericCmd' : getFnc(type);
  const isWhole = typeof data === 'string' && BYTES.test(data);
  const address = isWhole ? null : info.address;
  const record = MRulesSkeletons.command(type, data, name, address, isWhole ? null : info.sid).data.command;
  return { ...record, ...(isRecord(data) && { data }), ...(chosen.priority && { priority: '1' }) };
}

/** Values of several parts go to devices on the LAN without their names. */
const plain = (ext: unknown): unknown => (Array.isArray(ext) ? ext.map((part) => Object(part).ext ?? part) : ext);

/** The entry, which names the gateway of its device unless that is the primary. */
export const addGatewayId = (entry: RuleAction, device: DeviceRecord, ids: GatewayIds): RuleAction => ({
  ...entry,
  ...gatewayPart(device, ids),
});

/** The stored entry of a command. Nothing for a device behind a gateway that the primary doesn't know. */
export const writeAction = (device: DeviceRecord, chosen: Chosen, ids: GatewayIds): RuleAction | null =>
  gatewayPart(device, ids) && addGatewayId(actionFor(device, chosen), device, ids);

function actionFor(device: DeviceRecord, chosen: Chosen): RuleAction {
  const { value, ext } = storedCommand(device.info, chosen);
  const command = { command: value, value: plain(ext) };
  switch (kindOf(device.info)) {
    case 'cloud':
      return MRulesSkeletons.cloud({ command: value, value: ext }, device).data;
    case 'code':
      return MRulesSkeletons.ir({ key: chosen.value }, device).data;
    case 'radio':
      return ActionHelper.cmdToCommandObject(recordFor(device, chosen));
    default:
      return MRulesSkeletons.ip(command, device).data;
  }
}

/** Reads what `writeAction` has written. */
export function readAction(entry: RuleAction, device: DeviceRecord): Chosen | null {
  const record = commandRecordOf(entry);
  if (record) {
    const parsed = parseCommandData(device, record.data);
    return parsed && (record.priority ? { ...parsed, priority: true } : parsed);
  }
  if (typeof entry.command !== 'string') return null;
  return chosenCommand(device.info, { value: entry.command, ...(isSet(entry.value) && { ext: entry.value }) });
}

/** The device's first command with its start value; nothing when it offers none. */
export function getDefaultCommandData(
  device: DeviceRecord,
  ids: GatewayIds,
  editor: 'rule' | 'alarm' = 'rule',
): RuleAction | null {
  const [first] = offersOf(device, 'action', { for: editor, gateway: ids.primary });
  return first ? writeAction(device, startOf(first), ids) : null;
}
export function startOf(offer: Offer): Chosen {
  const ext = getCommandExt(offer);
  return { value: offer.ref.value, ...(ext !== undefined && { ext }) };
}
