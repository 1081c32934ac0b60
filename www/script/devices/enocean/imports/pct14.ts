/**
 * A device list of the PCT14 software: its actuators are taught in on a gateway, and the gateway is written into their
 * tables of senders, so that they obey it once PCT14 has read the list again.
 */
import { SystemData } from '../../../../modules/systemdata';
import { devicesMeant, isSame } from '../../../../modules/systemdata/identity';
import type { GatewayError, GatewayObject, Reply } from '../../../core/gateway';
import { XC } from '../../../core/host';
import type { DeviceRecord, GatewayRecord } from '../../../core/records';
import { storage } from '../../../core/storage';
import { ask, MGateway } from '../../../services/gateway';
import { marksOf } from '../../../services/sync/renewal';
import { text } from '../../../ui/markup';
import { KnownDevice, learnFailureOf } from '../errors';
import { PCT14Device, type PCT14Summary, PCT14XMLNode } from './pct14-device';

const STORED = 'pct14_data';
const DECLARATION = '<?xml version="1.0" encoding="UTF-8"?>';
const OPERATION_MODE = 'operation_mode';
export type Mode = typeof OPERATION_MODE | undefined;

/** PCT14 declares no entities. Those of a stranger could make a small file so large that the app stands still. */
function parse(xml: string): Document | null {
  if (/<!(DOCTYPE|ENTITY)/i.test(xml)) return null;
  const found = new DOMParser().parseFromString(xml, 'text/xml');
  return found.querySelector('parsererror') ? null : found;
}

/** The address to which devices add their number on the bus; nothing for a file that isn't such a list. */
function baseIdOf(list: Document | null): string | undefined {
  const root = list?.getElementsByTagName('rootdevice')[0];
  const data = root && new PCT14XMLNode(root).getChild('rootdevicedata');
  const id = data && new PCT14XMLNode(data).getChild('baseid');
  const bytes = [...(id?.children ?? [])].map((byte) => (byte.textContent?.trim() ? Number(byte.textContent) : -1));
  const isId = bytes.length === 4 && bytes.every((byte) => Number.isInteger(byte) && byte >= 0 && byte <= 255);
  return isId ? bytes.map((byte) => XC.getHexVal(byte, 2)).join('') : undefined;
}

/** What the gateway has of a device that was taught in, now or by an earlier import, like the reply to that teach-in. */
async function entryAt(gateway: GatewayObject, adr: string): Promise<Reply | undefined> {
  const [, list] = await ask(gateway, 'getStates', { config: 1 });
  const entries: Reply[] = Array.isArray(list) ? list : [];
  const entry = entries.find((known) => isSame(known?.type, 'ENOCEAN') && isSame(known.adr, adr));
  return entry && { ...entry, address: entry.adr };
}

/** The list as it was left by the last import, for the export: in UTF-8, whatever PCT14 has written and declared. */
export const storedList = (): string =>
  (storage.getItem(STORED) ?? '').replace(/^(\s*<\?xml[^>]*\bencoding\s*=\s*)("[^"]*"|'[^']*')/, '$1"UTF-8"');

export class MEltakoPCT14Handler {
  private list: Document | null = parse(storedList() || '<none/>');
  private baseId = baseIdOf(this.list);
  private gateway?: GatewayRecord;
  /** Names of the devices whose table of senders has no room left. */
  readonly full: string[] = [];

  _setGateway(gateway: GatewayRecord): void {
    this.gateway = gateway;
  }

  /** Takes a list over and keeps it. False for a text that is none; then the last one stays. */
  importPCT14Data(xml: string): boolean {
    const list = parse(xml);
    const baseId = baseIdOf(list);
    if (!baseId) return false;
    this.list = list;
    this.baseId = baseId;
    storage.setItem(STORED, xml);
    return true;
  }
  saveXMLData(): void {
    if (!this.list) return;
    const xml = new XMLSerializer().serializeToString(this.list);
    storage.setItem(STORED, xml.startsWith('<?xml') ? xml : `${DECLARATION}\n${xml}`);
  }

  /** What can be taught in, in the list's order. */
  getDevices(): PCT14Summary[] {
    const devices = [...(this.list?.getElementsByTagName('device') ?? [])];
    return devices.flatMap((device) => new PCT14Device(device).summary ?? []);
  }

  /** Each channel has an address of its own, and with the operation mode a second one. */
  _getDeviceAddresses({ address, channels }: PCT14Summary, mode?: Mode): string[] {
    const first = Number.parseInt(this.baseId ?? '', 16) + Number(address);
    return Array.from({ length: Math.max(channels.length, 1) }, (_, channel) =>
      XC.getHexVal(first + channel, 8),
    ).flatMap((own) => (mode ? [own, `${own}:0`] : [own]));
  }

  /**
   * Teaches in one device, an address after the other. The first failure ends it; what was taught in before stays. `done`
   * is told the error, or the reply for a device with one address.
   */
  async _addToGateway(
    summary: PCT14Summary,
    mode: Mode,
    done: (error: GatewayError | null, reply?: Reply) => void,
  ): Promise<void> {
    const gateway = MGateway.getUXA(this.gateway);
    const addresses = this._getDeviceAddresses(summary, mode);
    if (!gateway) return done(null);
    for (const [index, address] of addresses.entries()) {
      const [error, reply, wasThere] = await this.teachIn(gateway, address, summary);
      if (error || !reply.address) {
        XC.debugf(`PCT14: ${address} was not taught in: ${error?.code ?? 'no reply'}`, 'warn');
        return done(error, reply);
      }
      // Since an earlier import the user may have named it and put it into its room.
      if (!wasThere || !this.recordsAt(address).length) this._addToConfig(summary, reply, index, mode);
      this._writeInXMLData(summary, reply, index + 1, mode);
      if (addresses.length === 1) return done(null, reply);
    }
    done(null);
  }
  private async teachIn(
    gateway: GatewayObject,
    adr: string,
    { data }: PCT14Summary,
  ): Promise<[error: GatewayError | null, reply: Reply, wasThere?: boolean]> {
    const asked = { type: 'ENOCEAN', adr, data, vendor: 'eltako', senderID: 'FFFFFFFF' };
    const answer = await ask(gateway, 'addSensor', asked);
    const failure = learnFailureOf(answer[0]);
    const mayBeThere = failure.isLost || failure instanceof KnownDevice;
    const entry = mayBeThere && (await entryAt(gateway, adr));
    return entry ? [null, entry, true] : answer;
  }

  private recordsAt(adr: string): DeviceRecord[] {
    return this.gateway ? devicesMeant({ type: 'ENOCEAN', adr }, [this.gateway]) : [];
  }

  /**
   * A device that was imported before, for this gateway or else for another, is replaced under its number, and keeps the
   * user's star. The second address of a channel is no device.
   */
  _addToConfig(summary: PCT14Summary, reply: Reply, index: number, mode?: Mode): void {
    const { address, sid, op, data, virtual, senderID, vendor = 'eltako' } = reply;
    if (address.includes(':')) return;
    const { deviceText } = summary;
    const about = { sys: 'uxa', type: 'ENOCEAN', op, data, virtual, senderID, address, vendor };
    const info = {
      ...about,
      gateway: this.gateway?.index,
      ...(sid && { sid }),
      ...(deviceText && { deviceText }),
    };
    const device = { name: this._getDeviceName(summary, index, mode), room: this._getRoom(), info };
    const [known] = [...this.recordsAt(address), ...devicesMeant({ type: 'ENOCEAN', adr: address })];
    if (known) {
      const { index: number, cloud } = known as DeviceRecord & { cloud?: unknown };
      const marked = { ...device, info: { ...info, ...marksOf(known.info) } };
      SystemData.saveDevice({ ...marked, index: number, ...(cloud !== undefined && { cloud }) } as DeviceRecord);
    } else SystemData.addDevice(device, true);
  }

  _getDeviceName({ channels, defaultName }: PCT14Summary, index: number, mode?: Mode): string {
    const channel = channels.length > 1 ? (mode ? index / 2 : index) : 0;
    return channels[channel] || (channel ? `${defaultName} ${text('channel')} ${channel + 1}` : defaultName);
  }

  /** All imported devices are in one room until the user sorts them. */
  _getRoom(): number {
    const [room, another] = SystemData.getRooms(({ _pctImport }) => !!_pctImport);
    if (another) return 1;
    const found =
      room ?? SystemData.addRoom({ name: text('pct14_devices').toString(), type: 'other', _pctImport: true });
    return found.index ?? 1;
  }

  _writeInXMLData({ device, defaultName }: PCT14Summary, reply: Reply, position: number, mode?: Mode): void {
    if (!reply.senderID) return;
    const sender = {
      id: String(reply.senderID),
      position,
      isOperationMode: reply.address.includes(':'),
      hasOperationMode: !!mode,
    };
    if (!device.write(sender) && !this.full.includes(defaultName)) this.full.push(defaultName);
  }
}
