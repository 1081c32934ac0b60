/** Remote controls whose codes a gateway has learned: the primary keeps a copy, which rules and groups refer to. */
import type { Done, GatewayError, GatewayObject, Params } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MGateway, primaryGateway } from '../gateway';
import { type GatewayIds, readGatewayIds } from '../gateway-ids';

export interface CodeEntry {
  key: string;
  code: string;
  /** The key's icon, or "text_input" for a key with a text of its own. */
  _target?: string;
  order?: number;
  _name?: string;
}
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

  _getDeviceJSON({ name, info }: DeviceRecord, ids: GatewayIds): Params {
    const { codes = [] } = (info.ircodes ?? {}) as { codes?: CodeEntry[] };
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
      const primary = MGateway.getUXA(await primaryGateway());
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
