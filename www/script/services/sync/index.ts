/** Compares the devices that the gateways know with those of the app. */
import { SystemData } from '../../../modules/systemdata';
import { devicesMeant, isSame, knownAt } from '../../../modules/systemdata/identity';
import { XC } from '../../core/host';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { ask, MGateway, uxaGateways } from '../gateway';
import { isStillStored } from '../stored-gateways';
import { devicesIn, type GatewayDevice, isSupported, recordOf } from './records';

const NOTHING_PAUSE = 1000;
const TEACH_IN_PAUSE = 2000;
const pause = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

/** Adds the devices that a gateway has and the app lacks, to a room of their own. */
export class MGatewayDevicesSyncHandler {
  _newDevicesAdded = false;

  /** `done` is called after each gateway. */
  async sync(room?: number | null, done?: () => void): Promise<void> {
    if (MDemoHandler.isDemo()) return done?.();
    XC.debugf('sync started');
    this._newDevicesAdded = false;
    await Promise.all(uxaGateways().map((gateway) => this.syncGateway(gateway, room).then(done)));
    if (!this._newDevicesAdded) return;
    await teachInEnded();
    MNoty.success(text('cm_sync_new_devices'));
    MEvents.trigger(MEvents.DEVICE_ADDED);
  }

  private async syncGateway(gateway: GatewayRecord, room?: number | null): Promise<void> {
    const asked = { ...gateway, info: { ...gateway.info } };
    const entries = (await readDevices(gateway)).filter(isSupported);
    // Meanwhile the user may have deleted the gateway or put another in its place.
    if (!entries.length || !isStillStored(asked)) return pause(NOTHING_PAUSE);
    renew(entries, gateway);
    const isKnown = knownAt(gateway);
    for (const entry of entries.filter((each) => !isKnown(each))) {
      const record = recordOf(entry, gateway.index);
      const device = record && SystemData.addDevice<Omit<DeviceRecord, 'index'>>(record, true);
      if (!device) continue;
      this._newDevicesAdded = true;
      device.room = targetRoom(room);
      SystemData.saveDevice(device);
    }
  }
}

/**
 * A device that another phone has taught in again has a new id at the gateway, and by the old one nobody reaches it. It may
 * have become another model, too.
 */
function renew(entries: GatewayDevice[], gateway: GatewayRecord): void {
  const listed = new Set(entries.map(({ adr, sid }) => `${adr} ${sid}`));
  for (const entry of entries) {
    const { type, adr, sid, data, senderID } = entry;
    if (!sid) continue;
    const known = devicesMeant({ type, adr }, [gateway]);
    for (const record of known.filter(({ info }) => !listed.has(`${adr} ${info.sid}`))) {
      const model = data && !isSame(data, record.info.data) ? recordOf(entry, gateway.index) : null;
      const { info } = model ?? record;
      SystemData.saveDevice({ ...record, info: { ...info, sid, ...(senderID ? { senderID } : {}) } });
      if (model) SystemData.dropStates?.(record.index);
    }
  }
}

const isTeachingIn = (): boolean => MPageHandler.has('add-device');
async function teachInEnded(): Promise<void> {
  while (isTeachingIn()) await pause(TEACH_IN_PAUSE);
}

/**
 * While the user teaches a device in, the gateway's answer would hold that device, and a new device ends the wizard:
 * the question waits until the page is gone, and an answer that comes too late is asked for again.
 */
async function readDevices(gateway: GatewayRecord): Promise<GatewayDevice[]> {
  for (;;) {
    await teachInEnded();
    const [error, entries] = await ask(MGateway.getUXA(gateway)!, 'getStates', { config: 1 });
    if (error || MDemoHandler.isDemo()) return [];
    if (!isTeachingIn()) return devicesIn(entries);
  }
}

/** The room without a place in the house, made for the first device; with several of them the device has no room. */
function targetRoom(room?: number | null): number | undefined {
  const roomless = SystemData.getRooms(({ _isRoomless }) => !!_isRoomless);
  if (roomless.length) return roomless.length === 1 ? roomless[0]!.index : (room ?? undefined);
  return room ?? SystemData.addRoom({ name: MUI.text('roomless_devices'), type: 'other', _isRoomless: true }).index;
}

/** The gateway's own Homematic radio is no device. */
const OWN_RADIO = 'HM-RCV-50.BidCos-RF.BidCoS-RF';

export class MOrphanedDevicesHandler {
  /** The devices that the gateway knows and the app does not. */
  get(gateway: GatewayRecord, done: (error: 'error' | null, entries?: GatewayDevice[]) => void): void {
    MGateway.getUXA(gateway)!._executeRequest('GetStates', null, null, (error, entries) => {
      if (error || !Array.isArray(entries)) return done('error');
      const isKnown = knownAt(gateway);
      done(
        null,
        devicesIn(entries).filter((entry) => isDevice(entry) && !isKnown(entry)),
      );
    });
  }
}

const isDevice = ({ adr, type, data }: GatewayDevice): boolean =>
  !!adr &&
  !!type &&
  type !== 'EVENT' &&
  !adr.startsWith(OWN_RADIO) &&
  !adr.includes(':') &&
  data !== 'eltako_sec_button6';
