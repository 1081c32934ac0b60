/** Moves the devices of a ZireRidi, another maker's home controller, to one of the user's gateways. */
import type { Done } from '../../script/core/gateway';
import { asText, asWord, listOf, openRecordOf, optional, type Reader, recordOf } from '../../script/core/readers';
import { accessHashOf, resolveGateway } from '../gateway';
import { LanPeer, tell, WEB_PORT } from '../lan/peer';

export interface ZireRidiDevice {
  name?: string;
  location?: string;
  type?: string;
  data?: string;
  vendor?: string;
  address?: string;
  [field: string]: unknown;
}

/** The gateway gets all that the controller knows of a device; without an address there is none. */
const words = optional(asText);
const device: Reader<ZireRidiDevice> = openRecordOf({
  ...{ name: words, location: words, type: words, data: words, vendor: words },
  address: asWord,
});
const everything = recordOf({
  /** The devices know their controller by its address on the radio, so the gateway takes it over. */
  baseAddress: optional(asWord),
  devices: listOf(device),
});

export class Importer {
  readonly options = { setBaseAddress: false };

  constructor(private readonly ip: string) {}

  importTo(
    gatewayIp: string,
    password: string | undefined,
    done: (error: unknown, devices?: ZireRidiDevice[]) => void,
  ) {
    tell(this.move(gatewayIp, password), (error, devices) => done(error, devices));
  }

  private async move(ip: string, password?: string): Promise<ZireRidiDevice[]> {
    const { baseAddress, devices } = await new LanPeer({ ip: this.ip, port: WEB_PORT }).ask('devices', everything);
    const gateway = resolveGateway({ sys: 'uxa', ip });
    gateway._at = accessHashOf({ password });
    const ask = (name: string, values: Record<string, unknown>): Promise<Record<string, unknown>> =>
      new Promise((resolve, reject) => {
        const answered: Done = (error, reply) => (error ? reject(error) : resolve(reply ?? {}));
        gateway._executeRequest(name, { type: 'ENOCEAN', ...values }, { method: 'POST' }, answered);
      });
    if (this.options.setBaseAddress && baseAddress) await ask('setConfig', { baseAddress });
    const moved: ZireRidiDevice[] = [];
    let failure: unknown;
    for (const { name, location, address: adr, ...device } of devices) {
      // One that the gateway refuses, perhaps because it moved earlier, doesn't hold up the others.
      try {
        moved.push({ ...device, ...(await ask('addSensor', { adr, ...device })), name, location });
      } catch (error) {
        failure = error;
      }
    }
    if (failure && !moved.length) throw failure;
    return moved;
  }
}
