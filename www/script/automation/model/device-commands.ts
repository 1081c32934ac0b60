/**
 * How tasks store the command of a device: by its name and value, or on a Kx gateway as the code that the radio system
 * speaks. Which of the two is the device's matter, so reading and writing ask the same question.
 */

import { devicemanager } from '../../../modules/gateway/devicemanager';
import { codesOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import { isSame } from '../../../modules/systemdata/identity';
import { publicInfo } from '../../../modules/taskmanager';
import {
  type DeviceInfo,
  type DeviceRecord,
  type GatewayInfo,
  type GatewayRecord,
  isBehindCloud,
} from '../../core/records';
import { gatewayWithMac, MGateway } from '../../services/gateway';
import { normalizeAddress } from './addresses';
import { chosenCommand, sirenText, storedCommand } from './command-values';
import type { DeviceElement } from './elements';
import { isStoredByName, type Offer, systemOf } from './offers';
import { commandParts, isSet } from './values';

interface StoredCommand {
  value: string;
  ext?: unknown;
}
/** What the card of an action edits, and what the task stores. */
export interface ActionItem {
  type?: string;
  subtype?: string;
  device?: Partial<DeviceInfo> | null;
  /** The gateway as the phone that wrote the task knows it. */
  gateway?: Partial<GatewayInfo>;
  /** The chosen command's name, and its value. */
  action?: string;
  value?: unknown;
  command?: { ref?: StoredCommand };
  cloud?: boolean;
  sys?: string;
  ruleId?: unknown;
  [field: string]: unknown;
}

// By name

function readNamed(info: DeviceInfo, { value: command, ext }: StoredCommand): StoredCommand {
  const isEmpty = typeof ext === 'object' && ext !== null && !Object.keys(ext).length;
  const parsed = isEmpty && systemOf(info)?._parseData?.({ cmd: command, value: ext }, info);
  return { value: command, ext: (parsed || undefined)?.ext ?? ext };
}

function writeNamed(device: DeviceRecord, { value: command, ext }: StoredCommand): StoredCommand {
  if (!isSet(ext)) return { value: command };
  const built = systemOf(device.info)?._buildData?.(null, device, { value: command, ext });
  return { value: command, ext: built?.value ?? ext };
}

// As the radio's code

function readCode(info: DeviceInfo, stored: StoredCommand): StoredCommand {
  const parsed = systemOf(info)?.parseActionCode?.(stored.value, info);
  return parsed ? { value: parsed.value, ext: parsed.ext } : { value: 'state' };
}

function writeCode({ info }: DeviceRecord, ref: Offer['ref'], { value, ext }: StoredCommand): StoredCommand {
  return { value: systemOf(info)?.generateActionCode?.({ ...ref, value, ext: isSet(ext) ? ext : undefined }, info) };
}

// Finding the device

/** Televisions of one model have the same codes: the output tells them apart, as long as one of them has it. */
function isSameRemote(wanted: Partial<DeviceInfo>, info: DeviceInfo): boolean {
  if (!hasSameCode(wanted, info)) return false;
  const isAtOutput = (one: DeviceInfo): boolean => isSame(wanted.address, one.address);
  return (
    isAtOutput(info) ||
    !SystemData.getDevices((other) => isAtOutput(other.info) && hasSameCode(wanted, other.info)).length
  );
}
function hasSameCode(wanted: Partial<DeviceInfo>, info: DeviceInfo): boolean {
  const codes = codesOf(info);
  const own = codesOf(wanted as DeviceInfo);
  if (!MGateway.isAtKx(info)) return codes.some(({ key, code }) => key === own[0]?.key && code === own[0]?.code);
  if (codes.some(({ code }) => isSame(code, wanted.address))) return true;
  return (
    /^(ir_rf|IR:|RF:)/.test(String(wanted.address)) && codes.some(({ code }) => own.some((one) => one.code === code))
  );
}

type Candidate = Partial<DeviceRecord> & { type?: string; adr?: string; sid?: string };
const isSensorGroup = ({ type }: Candidate): boolean => type?.toLowerCase() === 'sgroup';

function hasAddress(wanted: Partial<DeviceInfo>, candidate: Candidate): boolean {
  if (isSensorGroup(candidate)) return candidate.adr === normalizeAddress(wanted);
  const { info } = candidate;
  if (!info || info.type !== wanted.type) return false;
  if (wanted.type === 'CODE') return isSameRemote(wanted, info);
  const { isMeant } = devicemanager.speechOf(wanted);
  if (isMeant) return isMeant(wanted, info);
  const isThere = wanted.gateway === undefined || info.gateway === undefined || isSame(wanted.gateway, info.gateway);
  return isThere && [wanted.address, normalizeAddress(wanted, info.data)].some((name) => isSame(info.address, name));
}

/** Ids are given for each kind of record apart. */
const isOfKind = (wanted: Partial<DeviceInfo>, info: DeviceInfo): boolean =>
  (info.common_type ?? '') === (wanted.common_type ?? '') &&
  isBehindCloud(info) === isBehindCloud(wanted) &&
  (wanted.gateway === undefined || info.gateway === undefined || isSame(wanted.gateway, info.gateway));

/** What a task's element says of its gateway. */
export const gatewayInfo = ({ index, info }: GatewayRecord): GatewayInfo => ({
  ...publicInfo(info),
  __ovuIndex: index,
});

/** The device as this phone would write it: each phone has numbers of its own for the gateways. */
function wantedBy({ device, gateway }: Pick<ActionItem, 'device' | 'gateway'>): Partial<DeviceInfo> | null | undefined {
  const { mac, __ovuIndex } = gateway ?? {};
  if (!device || !mac || (device.gateway !== undefined && !isSame(device.gateway, __ovuIndex))) return device;
  const known = gatewayWithMac(mac);
  return known && device.gateway !== undefined ? { ...device, gateway: known.index } : device;
}

export const MDeviceCommandHelper = {
  /** Fills in what the card shows: the command's name and its value. */
  parseCommand(gateway: GatewayRecord, item: ActionItem, device: DeviceRecord | null | undefined): void {
    const stored = item.command?.ref;
    if (!stored || !device || (device as Candidate).type === 'unknown') return;
    const { value, ext } = read(gateway, item, device, stored);
    item.action = value;
    item.value = ext;
  },

  /** A value that was not touched is stored as it was loaded. */
  createCommand(
    gateway: GatewayRecord | null | undefined,
    device: DeviceRecord | null | undefined,
    offer: Offer | null | undefined,
    item: ActionItem,
  ): ActionItem {
    if (!gateway || !device || !offer) return { type: 'action', subtype: 'command' };
    const { info } = device;
    const cloud = !!offer.cloud;
    return {
      type: 'action',
      subtype: 'command',
      ...(!info.ip && { gateway: gatewayInfo(gateway) }),
      device: { ...publicInfo(info), ...(!cloud && { origType: info.data }) },
      ...(item.ruleId !== undefined && { ruleId: item.ruleId }),
      sys: cloud ? info.module : info.type,
      cloud,
      command: { ref: untouched(gateway, device, offer, item) ?? write(gateway, device, offer, item.value) },
    };
  },

  /** The text by which a siren is told its sound, light and duration. */
  createSirenCommand(
    _gateway: GatewayRecord | null,
    _device: DeviceRecord,
    offer: Offer,
    { value }: Pick<ActionItem, 'value'>,
  ): string {
    return sirenText(commandParts(offer), [value].flat());
  },

  /** A test for the device, or sensor group, that a stored record names. */
  getDeviceFilter(item: Pick<ActionItem, 'device' | 'gateway'>): (candidate: Candidate) => boolean {
    const device = wantedBy(item);
    if (!device) return () => false;
    const name = (['address', 'id', 'ip', 'sid'] as const).find((field) => isSet(device[field]));
    if (!name) return () => false;
    if (name === 'address') return (candidate) => hasAddress(device, candidate);
    return (candidate) => {
      if (isSensorGroup(candidate)) return name === 'sid' && isSame(device.sid, candidate.sid);
      return !!candidate.info && isSame(device[name], candidate.info[name]) && isOfKind(device, candidate.info);
    };
  },

  hasDeviceIdentifier({ device }: Pick<ActionItem, 'device'>): unknown {
    return [device?.address, device?.id, device?.ip, device?.sid].find(isSet);
  },

  _normalizeAddress: normalizeAddress,

  hasGenericDeviceCmd: ({ info }: DeviceRecord): boolean => !!devicemanager.speechOf(info).takesRecords,
};

const isNamed = (gateway: GatewayRecord, device: DeviceRecord, cloud?: boolean): boolean =>
  !!cloud || isStoredByName(device, gateway);

function read(
  gateway: GatewayRecord,
  { cloud }: ActionItem,
  device: DeviceRecord,
  stored: StoredCommand,
): StoredCommand {
  const { info } = device;
  return chosenCommand(info, isNamed(gateway, device, cloud) ? readNamed(info, stored) : readCode(info, stored));
}

function write(gateway: GatewayRecord, device: DeviceRecord, { cloud, ref }: Offer, ext: unknown): StoredCommand {
  const command = storedCommand(device.info, { value: ref.value, ...(isSet(ext) && { ext }) });
  return isNamed(gateway, device, cloud) ? writeNamed(device, command) : writeCode(device, ref, command);
}

function untouched(
  gateway: GatewayRecord,
  device: DeviceRecord,
  offer: Offer,
  item: ActionItem,
): StoredCommand | undefined {
  const stored = item.command?.ref;
  if (!stored) return undefined;
  const shown = read(gateway, item, device, stored);
  const isSameValue = JSON.stringify(shown.ext ?? '') === JSON.stringify(item.value ?? '');
  return shown.value === offer.ref.value && isSameValue ? stored : undefined;
}

/** The device among those offered; nothing for one that this app doesn't have any more. */
export const elementOf = (
  item: Pick<ActionItem, 'device' | 'gateway'>,
  offered: readonly DeviceElement[],
): DeviceElement | undefined => offered.find(MDeviceCommandHelper.getDeviceFilter(item));
