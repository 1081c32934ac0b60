/** Flashing a gateway, and what only a restore writes: addresses of its radios and its id at the cloud. */
import type { Done, GatewayError, GatewayObject, Reply } from '../../script/core/gateway';
import { XC_https } from '../../script/core/shim';
import { GatewayConnection } from './connection';

export interface FlashRequest {
  data: { link: string; ip: string; at?: string; retries?: number };
  /** From 0 to 100. */
  onUpdate(progress: number): void;
  success(): void;
  error(failure: { code: string; text?: string } | { msg: string; msgAddition?: string }): void;
}

const POLL = 1_000;
const RESTART_LIMIT = 300_000;
/** The answer of a gateway that is asked how far it has come. */
interface FlashState {
  progress?: number;
  failure?: { code: string; text?: string };
}
const ERRORS = { flash: '01', load: '02', restart: '03' };

const pause = (milliseconds: number): Promise<void> => new Promise((resolve) => setTimeout(resolve, milliseconds));

function ask(gateway: GatewayObject, target: string, params: Reply | null = null): Promise<Reply> {
  return new Promise((resolve, reject) =>
    gateway._executeRequest(target, params, null, (error, reply) => (error ? reject(error) : resolve(reply ?? {}))),
  );
}

function gatewayOf({ ip, at }: FlashRequest['data']): GatewayConnection {
  const gateway = new GatewayConnection({ ip });
  gateway._at = at;
  return gateway;
}

/** The gateway loads the file itself, checks it, flashes its chips and restarts. */
const flash =
  (part: 'fw' | 'fwCC') =>
  async ({ data, onUpdate, success, error }: FlashRequest): Promise<void> => {
    const gateway = gatewayOf(data);
    const { link, retries = 1 } = data;
    try {
      await ask(gateway, '/update', { part, retries, ...(await reachable(gateway, link)) });
    } catch (refused) {
      return error({ code: ERRORS.load, text: (refused as Error).message });
    }
    // Polls go unanswered while the gateway restarts.
    for (let heard = Date.now(); Date.now() - heard < RESTART_LIMIT; ) {
      await pause(POLL);
      const state = await ask(gateway, '/update').catch(() => null);
      if (!state) continue;
      const { progress, failure } = state as FlashState;
      if (failure) return error(failure);
      if (progress === undefined) return success();
      heard = Date.now();
      onUpdate(progress);
    }
    error({ code: ERRORS.restart });
  };

/** Files that come with the app have to be brought to the gateway. */
async function reachable(gateway: GatewayObject, link: string): Promise<{ link: string } | { file: string }> {
  return /^https?:/.test(link) ? { link } : { file: await upload(gateway, link) };
}

const UPLOADED = 'update/firmware';

const upload = (gateway: GatewayObject, file: string): Promise<string> =>
  new Promise((resolve, reject) => {
    gateway.setFile(UPLOADED, file, (error) => (error ? reject(error) : resolve(UPLOADED)));
  });

const download = (link: string): Promise<string> =>
  new Promise((resolve, reject) =>
    XC_https.getFile(link, {}, (file) => (file ? resolve(file) : reject(new Error(link)))),
  );

/** The K2+ gets the file from the app. What it does with it, it tells in the lines of its console. */
async function flashK2Plus({ data, onUpdate, error }: FlashRequest): Promise<void> {
  const gateway = gatewayOf(data);
  let step = 'errorLoadingFile';
  try {
    const file = /^https:/.test(data.link) ? await download(data.link) : data.link;
    step = 'errorFlashingFile';
    onUpdate(1);
    await upload(gateway, file);
    await ask(gateway, '/update', { file: UPLOADED });
    onUpdate(100);
  } catch (failure) {
    error({ msg: step, msgAddition: (failure as Error).message });
  }
}

export const firmware = {
  K2: { updateFirmware: flash('fw'), updateFirmwareCC: flash('fwCC') },
  K2Plus: { updateFirmware: flashK2Plus },
};

export const restoring = {
  /** Gives a radio the address that its devices know. */
  restoreAdr(
    gateway: GatewayObject,
    type: string,
    address: Reply | string,
    done: (answer: { data?: Reply; error?: GatewayError }) => void,
  ): void {
    const values = typeof address === 'string' ? { adr: address } : address;
    gateway._executeRequest('restoreAdr', { type, ...values }, null, (error, data) =>
      done(error ? { error } : { data }),
    );
  },
  restoreSID(gateway: GatewayObject, sid: string, done: Done): void {
    gateway._executeRequest('restoreSID', { sid }, null, done);
  },
};
