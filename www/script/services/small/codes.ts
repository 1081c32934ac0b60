/** Remote controls whose codes a gateway has learned: how they are sent, and how the primary's copy follows. */
import { type CodeEntry, replayOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import type { GatewayError } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { ask, MGateway, primaryGateway, primaryOrError } from '../gateway';
import { type GatewayIds, readGatewayIds } from '../gateway-ids';
import { type CodeCopy, copiesAt, copyAmong, copyOf, isInfrared, saveCopy } from './copies';

type Saved = (error: GatewayError | null, id: string | null) => void;

/** What the copy was told last, while changes are missing there. */
interface Behind {
  name?: string;
  address?: string;
}

export class MCodeUxaDevHandler {
  /** Without a primary gateway there is neither an error nor an id. */
  addDevice(device: DeviceRecord, done: Saved): void {
    void this.store(device).then((result) => done(...result));
  }

  updateDevice(device: DeviceRecord, done: Saved): void {
    if (device.info.id) this.addDevice(device, done);
    else done(null, null);
  }

  /**
   * Brings the copy up to date, and stores the device with the copy's id. `before` is the device as it was when the change
   * began. The user is told when the copy stays behind: then the next change brings that one along.
   */
  async save(device: DeviceRecord, before?: DeviceRecord): Promise<boolean> {
    const { info } = device;
    const { name, address } = (info._behind as Behind | undefined) ?? { name: before?.name, ...before?.info };
    const since = before && { ...before, name: name!, info: { ...before.info, address } };
    const [error, id] = await this.store(device, since);
    if (id) info.id = id;
    if (error) info._behind = { name, address } satisfies Behind;
    else delete info._behind;
    SystemData.saveDevice(device);
    return !error;
  }

  /** Before something refers to the copy: its id may be that of a former primary. */
  refer = (device: DeviceRecord): Promise<boolean> => this.save(device, device);

  /** The copy lies on the primary, whichever gateway sends the codes. */
  async removeCopy(device: DeviceRecord): Promise<void> {
    if (!device.info.id || MDemoHandler.isDemo()) return;
    const primary = MGateway.getUXA(await primaryGateway());
    const [, ids] = primary ? await readGatewayIds(primary) : [];
    if (!primary || !ids) return;
    const shelf = copiesAt(primary);
    const id = copyAmong(await shelf.read(), device, copyOf(device, ids));
    if (id) await shelf.remove(id);
  }

  _getDeviceJSON = (device: DeviceRecord, ids: GatewayIds): CodeCopy => copyOf(device, ids);
  _hasIrCode = (codes: CodeEntry[]): boolean => codes.some(({ code }) => isInfrared(code));

  private async store(device: DeviceRecord, before?: DeviceRecord): Promise<Parameters<Saved>> {
    const [error, id] = await busy(null, async (): Promise<Parameters<Saved>> => {
      const [unfound, record] = await primaryOrError();
      if (unfound) return [unfound as GatewayError, null];
      const primary = MGateway.getUXA(record);
      if (!primary) return [null, null];
      const [unread, ids] = await readGatewayIds(primary);
      if (unread) return [unread, null];
      return saveCopy(copiesAt(primary), device, ids, before).then(
        (given) => [null, given],
        (refused: GatewayError) => [refused, null],
      );
    });
    if (error) MNoty.warning(text('t_error_back_ir'));
    return [error, id];
  }
}

/** After another gateway has become the primary: the copies have other ids there, or there are none yet. */
export async function followCopies(): Promise<void> {
  const remotes = SystemData.getDevices(({ info }) => info.type === 'CODE' && !!info.id);
  const primary = remotes.length ? MGateway.getUXA(MGateway.getLocalPrimary()) : null;
  const [, ids] = primary ? await readGatewayIds(primary) : [];
  const known =
    ids &&
    (await copiesAt(primary!)
      .read()
      .catch(() => null));
  if (!known) return;
  for (const device of remotes) {
    const id = copyAmong(known, device, copyOf(device, ids)) ?? undefined;
    // Another configuration may have been loaded meanwhile.
    if (id === device.info.id || SystemData.getDevice(device.index) !== device) continue;
    device.info.id = id;
    SystemData.saveDevice(device);
  }
}

/** Has the device's gateway send a learned code. A code that doesn't go out is told, whoever sends it. */
export async function sendCode(device: DeviceRecord, code: string): Promise<void> {
  if (MDemoHandler.isDemo()) return;
  const gateway = MGateway.getUXAByDevice(device);
  const hasFailed = !gateway || (await ask(gateway, 'Send2', replayOf(device.info, code)))[0];
  if (hasFailed) MNoty.error(text('t_err_exec_cmd'));
}
