/** Compares the devices that the gateways know with those of the app. */
import { isOwnRadio } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { isBehind, knownAt } from '../../../modules/systemdata/identity';
import { isOnLan, renewLanIds } from '../../../modules/systemdata/identity/lan';
import { pause } from '../../core/async';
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
import { deviceRecordOf, devicesIn, type GatewayDevice, isSupported } from './records';
import { renewFromList } from './renewal';

const NOTHING_PAUSE = 1000;
const TEACH_IN_PAUSE = 2000;

/** Adds the devices that a gateway has and the app lacks, to a room of their own. */
export class MGatewayDevicesSyncHandler {
  _newDevicesAdded = false;
  /** Some records are shown by other rows than before. */
  private hasOtherRows = false;

  /** `done` is called after each gateway. */
  async sync(room?: number | null, done?: () => void): Promise<void> {
    if (MDemoHandler.isDemo()) return done?.();
    XC.debugf('sync started');
    this._newDevicesAdded = false;
    await Promise.all(uxaGateways().map((gateway) => this.syncGateway(gateway, room).then(done)));
    if (!this._newDevicesAdded && !this.hasOtherRows) return;
    await teachInEnded();
    if (this._newDevicesAdded) MNoty.success(text('cm_sync_new_devices'));
    MEvents.trigger(MEvents.DEVICE_ADDED);
  }

  private async syncGateway(gateway: GatewayRecord, room?: number | null): Promise<void> {
    const asked = { ...gateway, info: { ...gateway.info } };
    const { entries, wasKnown } = await readDevices(gateway);
    // Meanwhile the user may have deleted the gateway or put another in its place.
    const isThere = isStillStored(asked);
    if (isThere) this.renew(entries, gateway);
    const supported = entries.filter(isSupported);
    if (!supported.length || !isThere) return pause(NOTHING_PAUSE);
    const isKnown = knownAt(gateway);
    for (const entry of supported.filter((each) => !wasKnown(each) && !isKnown(each))) {
      const record = deviceRecordOf(entry, gateway.index);
      const device = record && SystemData.addDevice<Omit<DeviceRecord, 'index'>>(record, true);
      if (!device) continue;
      this._newDevicesAdded = true;
      device.room = targetRoom(room);
      SystemData.saveDevice(device);
    }
  }
  private renew(entries: GatewayDevice[], gateway: GatewayRecord): void {
    if (renewFromList(entries, gateway)) this.hasOtherRows = true;
    if (hasLanDevices(gateway)) void renewLanIds(MGateway.getUXA(gateway)!);
  }
}

const hasLanDevices = (gateway: GatewayRecord): boolean =>
  SystemData.getDevices((device) => isOnLan(device.info) && isBehind(device, gateway)).length > 0;

interface DeviceList {
  entries: GatewayDevice[];
  /** Whether the app had the device when it asked. One that it lacks by now was deleted, and stays so. */
  wasKnown(entry: GatewayDevice): boolean;
}

export const isTeachingIn = (): boolean => MPageHandler.has('add-device');
async function teachInEnded(): Promise<void> {
  while (isTeachingIn()) await pause(TEACH_IN_PAUSE);
}

/**
 * While the user teaches a device in, the gateway's answer would hold that device, and a new device ends the wizard:
 * the question waits until the page is gone, and an answer that comes too late is asked for again.
 */
async function readDevices(gateway: GatewayRecord): Promise<DeviceList> {
  for (;;) {
    await teachInEnded();
    const wasKnown = knownAt(gateway);
    const [error, entries] = await ask(MGateway.getUXA(gateway)!, 'getStates', { config: 1 });
    if (error || MDemoHandler.isDemo()) return { entries: [], wasKnown };
    if (!isTeachingIn()) return { entries: devicesIn(entries), wasKnown };
  }
}

/** The room without a place in the house, made for the first device; with several of them the device has no room. */
function targetRoom(room?: number | null): number | undefined {
  const roomless = SystemData.getRooms(({ _isRoomless }) => !!_isRoomless);
  if (roomless.length) return roomless.length === 1 ? roomless[0]!.index : (room ?? undefined);
  return room ?? SystemData.addRoom({ name: MUI.text('roomless_devices'), type: 'other', _isRoomless: true }).index;
}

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
  !!adr && !!type && type !== 'EVENT' && !isOwnRadio(adr) && !adr.includes(':') && data !== 'eltako_sec_button6';
