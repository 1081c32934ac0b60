/**
 * What was taught in where the gateway's answer got lost: that is what its list has now and hadn't yet when the user was
 * told what to do.
 */
import { Systems } from '../../../../modules/gateway';
import { isSame, unitOf } from '../../../../modules/systemdata/identity';
import { inTime } from '../../../core/async';
import { groupBy } from '../../../core/format';
import type { GatewayObject, Reply } from '../../../core/gateway';
import { ask } from '../../../services/gateway';
import { devicesIn, type GatewayDevice } from '../../../services/sync/records';
import { MSelectDlg } from '../../../ui/dialogs';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';

/** Milliseconds for the look into the list: the user has waited for the answer already. */
const LOOKING = 5000;

/** "address 0512AB34 already exists, delete it first" */
const KNOWN = /\baddress\s+(\S+)\s+already exists/i;

/** What each gateway had when the user was told what to do, by its MAC address. */
const noted = new Map<string, Promise<GatewayDevice[] | null>>();

/** To be called when an instruction appears, so that the teach-in itself has to wait for no list. */
export function noteDevices(gateway: GatewayObject): void {
  noted.set(gateway._mac, read(gateway));
}

/**
 * In the form of the answer that got lost; nothing when there is nothing new, or the user takes none of it. A device that
 * the gateway has heard answers for its channels.
 */
export async function findNew(system: string, gateway: GatewayObject, isHeard: boolean): Promise<Reply | null> {
  const lists = Promise.all([noted.get(gateway._mac), read(gateway)]);
  const [before, now] = await inTime(lists, LOOKING).catch(() => []);
  if (!before || !now) return null;
  const known = new Set(before.map(nameOf));
  const fresh = now.filter((entry) => !known.has(nameOf(entry)));
  const devices = devicesOf(system, fresh);
  const found = devices.length > 1 ? await chosenOf(devices) : devices[0];
  return found ? answerOf(found, isHeard) : null;
}

/**
 * The device that the gateway won't teach in once more, since it has it: the app may have been closed the first time, or
 * another phone has taught it in.
 */
export async function findKnown(system: string, gateway: GatewayObject, refusal: unknown): Promise<Reply | null> {
  const [, address] = KNOWN.exec(String(Object(refusal).message)) ?? [];
  if (!address) return null;
  const entries = (await read(gateway)) ?? [];
  const isMeant = ({ type, adr }: GatewayDevice): boolean => unitOf(type, adr) === unitOf(type, address);
  const [device] = devicesOf(system, entries.filter(isMeant));
  return device ? answerOf(device, true) : null;
}

const nameOf = ({ type, adr, sid }: GatewayDevice): string => `${type} ${adr} ${sid}`.toLowerCase();
const isChannel = ({ adr }: GatewayDevice): boolean => !!adr?.includes(':');

/** Those of the system, each with its channels. */
function devicesOf(system: string, entries: GatewayDevice[]): GatewayDevice[][] {
  const types = Systems[system]?.listedAs ?? [system];
  const own = entries.filter((entry) => types.some((type) => isSame(type, entry.type)));
  return Object.values(groupBy(own, ({ type, adr }) => `${type} ${unitOf(type, adr)}`));
}

async function read(gateway: GatewayObject): Promise<GatewayDevice[] | null> {
  const [error, entries] = await ask(gateway, 'getStates', { config: 1 });
  return error || !Array.isArray(entries) ? null : devicesIn(entries);
}

/** Another phone has taught one in at the same time. Which of them the user holds, only he knows. */
function chosenOf(devices: GatewayDevice[][]): Promise<GatewayDevice[] | null> {
  const list = devices.map((device) => ({ text: labelOf(device[0]!), value: device }));
  return new Promise((resolve) => {
    new MSelectDlg(list)
      .setTitle(text('select_device'))
      .setCallback(resolve)
      .setOverlayCallback(() => resolve(null))
      .show();
  });
}
const labelOf = ({ name, data, deviceType, adr }: GatewayDevice): string =>
  name || `${MUI.text(`devicename_${data ?? deviceType}`, MUI.text('device'))} ${adr}`;

/** Lists have a device's channels in any order, answers from the first one on. */
const byAddress = (one: GatewayDevice, other: GatewayDevice): number =>
  String(one.adr).localeCompare(String(other.adr), undefined, { numeric: true });

/** What a list doesn't tell, whoever reads an answer that is `isListed` has to work out. */
function answerOf(entries: GatewayDevice[], isHeard: boolean): Reply {
  const channels = isHeard ? entries.filter(isChannel) : [];
  const told = (channels.length ? channels : entries)
    .sort(byAddress)
    .map(({ adr, data, deviceType, state: _state, ...entry }) => ({
      ...entry,
      address: adr,
      data: data ?? deviceType,
      isListed: true,
    }));
  return told.length > 1 ? told : told[0]!;
}
