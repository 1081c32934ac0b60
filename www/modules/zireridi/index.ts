/** Moves the devices of a ZireRidi, another maker's home controller, to one of the user's gateways. */
import { calledBack } from '../../script/core/async';
import { type GatewayError, type GatewayObject, NO_ANSWER, type Reply, unlessDone } from '../../script/core/gateway';
import { asText, asWord, listOf, openRecordOf, optional, type Reader, recordOf } from '../../script/core/readers';
import { accessHashOf, resolveGateway, UXAGatewayAdmin } from '../gateway';
import { askOrFail } from '../gateway/firmware';
import { LanPeer, WEB_PORT } from '../lan/peer';
import { isSame } from '../systemdata/identity/same';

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

const RADIO = 'ENOCEAN';

/** The radio takes only a few changes of its address. */
async function takeOver(gateway: GatewayObject, baseAddress: string): Promise<void> {
  const isTakenOver = async (): Promise<boolean> =>
    isSame((await askOrFail(gateway, 'GetSI'))[RADIO]?.baseAdr, baseAddress);
  if (await isTakenOver()) return;
  const error = await new Promise((resolve) =>
    UXAGatewayAdmin.K2.restoreAdr(gateway, RADIO, baseAddress, (reply) => resolve(reply.error)),
  );
  const failure = await unlessDone(error, isTakenOver);
  if (failure) throw failure;
}

/** The device as the gateway has it: it may have moved in an earlier try, or the answer got lost. */
async function moveOne(gateway: GatewayObject, { address: adr, ...about }: ZireRidiDevice): Promise<Reply> {
  try {
    return await askOrFail(gateway, 'addSensor', { type: RADIO, adr, ...about }, { method: 'POST' });
  } catch (error) {
    const list = await askOrFail(gateway, 'getStates', { config: 1 });
    const entry = Array.isArray(list) && list.find((known) => isSame(known?.type, RADIO) && isSame(known.adr, adr));
    if (!entry) throw error;
    return { ...entry, address: entry.adr };
  }
}

export interface Moved {
  devices: ZireRidiDevice[];
  /** Those that the gateway didn't take. */
  left: ZireRidiDevice[];
}

export class Importer {
  readonly options = { setBaseAddress: false };

  constructor(private readonly ip: string) {}

  importTo(
    gatewayIp: string,
    password: string | undefined,
    done: (error: unknown, devices?: ZireRidiDevice[], left?: ZireRidiDevice[]) => void,
  ) {
    calledBack(this.move(gatewayIp, password), (error, moved) => done(error, moved?.devices, moved?.left));
  }

  private async move(ip: string, password?: string): Promise<Moved> {
    const { baseAddress, devices } = await new LanPeer({ ip: this.ip, port: WEB_PORT }).ask('devices', everything);
    const gateway = resolveGateway({ sys: 'uxa', ip });
    gateway._at = accessHashOf({ password });
    if (this.options.setBaseAddress && baseAddress) await takeOver(gateway, baseAddress);
    const moved: Moved = { devices: [], left: [] };
    for (const [index, { name, location, ...device }] of devices.entries()) {
      try {
        moved.devices.push({ ...device, ...(await moveOne(gateway, device)), name, location });
      } catch (error) {
        // A silent gateway would take its time for each of the others.
        const isSilent = (error as GatewayError).code === NO_ANSWER;
        moved.left.push(...devices.slice(index, isSilent ? undefined : index + 1));
        if (isSilent) break;
      }
    }
    return moved;
  }
}
