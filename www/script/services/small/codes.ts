/** Remote controls whose codes a gateway has learned: the primary keeps a copy, which rules and groups refer to. */
import { type CodeEntry, codesOf, replayOf } from '../../../modules/gateway/systems/code';
import { recordPath } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import type { Done, GatewayError, GatewayObject, Params } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { ask, MGateway, primaryGateway, primaryOrError } from '../gateway';
import { type GatewayIds, readGatewayIds } from '../gateway-ids';

export type { CodeEntry };

type Saved = (error: GatewayError | null, id: string | null) => void;

/** What stands in the seventh and eighth digit of a radio code. */
const RADIO = [81, 82, 83];

export class MCodeUxaDevHandler {
  /** Without a primary gateway there is neither an error nor an id. */
  addDevice(device: DeviceRecord, done: Saved): void {
    void this.store(device, (gateway, copy, finished) => gateway.addDevice(copy, finished)).then((result) =>
      done(...result),
    );
  }

  updateDevice(device: DeviceRecord, done: Saved): void {
    const { id } = device.info;
    if (!id) return done(null, null);
    void this.store(device, (gateway, copy, finished) => gateway.setDevice(id, copy, finished)).then((result) =>
      done(...result),
    );
  }

  /** Brings the copy up to date, and stores the device with the copy's id. The user is told when the copy stays behind. */
  async save(device: DeviceRecord): Promise<void> {
    const { info } = device;
    const id = await new Promise<string | null>((resolve) => {
      const done: Saved = (_error, given) => resolve(given);
      if (info.id) this.updateDevice(device, done);
      else this.addDevice(device, done);
    });
    if (!info.id && id) info.id = String(id);
    SystemData.saveDevice(device);
  }

  /** The copy lies on the primary, whichever gateway sends the codes. */
  async removeCopy({ info: { id } }: DeviceRecord): Promise<void> {
    if (!id || MDemoHandler.isDemo()) return;
    const primary = MGateway.getUXA(await primaryGateway());
    if (primary) await ask(primary, recordPath('dev', id), null, { method: 'POST' });
  }

  _getDeviceJSON({ name, info }: DeviceRecord, ids: GatewayIds): Params {
    const codes = codesOf(info);
    const gateway = MGateway.getGatewayByIndex(info.gateway);
    // Without an id it would be a code of the primary's own.
    const gid = ids.idOf(info.gateway) ?? (gateway?.info._secondary && ids.newIdFor(gateway.index));
    return {
      name,
      sys: 'CODE',
      type: info.subtype ?? 'custom',
      codes: Object.fromEntries(codes.map(({ key, code }) => [key, code])),
      ...(this._hasIrCode(codes) && { address: info.address }),
      ...(gid && { gid: Number(gid) }),
    };
  }

  _hasIrCode = (codes: CodeEntry[]): boolean =>
    codes.some(({ code }) => !RADIO.includes(Number.parseInt(String(code).slice(6, 8), 10)));

  private async store(
    device: DeviceRecord,
    send: (gateway: GatewayObject, copy: Params, finished: Done) => void,
  ): Promise<Parameters<Saved>> {
    const [error, id] = await busy(null, async (): Promise<Parameters<Saved>> => {
      const [unfound, record] = await primaryOrError();
      if (unfound) return [unfound as GatewayError, null];
      const primary = MGateway.getUXA(record);
      if (!primary) return [null, null];
      const [unread, ids] = await readGatewayIds(primary);
      if (unread) return [unread, null];
      return new Promise((resolve) =>
        send(primary, this._getDeviceJSON(device, ids), (refused, _reply, given) => resolve([refused, given ?? null])),
      );
    });
    if (error) MNoty.warning(text('t_error_back_ir'));
    return [error, id];
  }
}

/** Has the device's gateway send a learned code. A code that doesn't go out is told, whoever sends it. */
export async function sendCode(device: DeviceRecord, code: string): Promise<void> {
  if (MDemoHandler.isDemo()) return;
  const gateway = MGateway.getUXAByDevice(device);
  const hasFailed = !gateway || (await ask(gateway, 'Send2', replayOf(device.info, code)))[0];
  if (hasFailed) MNoty.error(text('t_err_exec_cmd'));
}
