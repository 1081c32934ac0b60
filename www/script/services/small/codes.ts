/** Remote controls whose codes a gateway has learned: the primary keeps a copy, which rules and groups refer to. */
import { SystemData } from '../../../modules/systemdata';
import type { Done, GatewayError, GatewayObject, Params } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MGateway, primaryGateway } from '../gateway';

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
    const copy = this._getDeviceJSON(device);
    void store((gateway, finished) => gateway.addDevice(copy, finished)).then((result) => done(...result));
  }

  updateDevice(device: DeviceRecord, done: Saved): void {
    const { id } = device.info;
    if (!id) return done(null, null);
    const copy = this._getDeviceJSON(device);
    void store((gateway, finished) => gateway.setDevice(id, copy, finished)).then((result) => done(...result));
  }

  _getDeviceJSON({ name, info }: DeviceRecord): Params {
    const { codes = [] } = (info.ircodes ?? {}) as { codes?: CodeEntry[] };
    const [gateway] = SystemData.getGateways(({ index }) => index === Number(info.gateway));
    return {
      name,
      sys: 'CODE',
      type: info.subtype ?? 'custom',
      codes: Object.fromEntries(codes.map(({ key, code }) => [key, code])),
      ...(this._hasIrCode(codes) && { address: info.address }),
      ...(gateway?.info._secondary && { gid: gateway.index }),
    };
  }

  _hasIrCode = (codes: CodeEntry[]): boolean =>
    codes.some(({ code }) => !RADIO.includes(Number.parseInt(String(code).slice(6, 8), 10)));
}

async function store(send: (gateway: GatewayObject, finished: Done) => void): Promise<Parameters<Saved>> {
  const [error, id] = await busy(null, async () => {
    const primary = MGateway.getUXA(await primaryGateway());
    if (!primary) return [null, null] as Parameters<Saved>;
    return new Promise<Parameters<Saved>>((resolve) =>
      send(primary, (refused, _reply, given) => resolve([refused, given ?? null])),
    );
  });
  if (error) MNoty.warning(text('t_error_back_ir'));
  return [error, id];
}
