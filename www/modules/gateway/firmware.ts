/** Flashing a gateway, and what only a restore writes: addresses of its radios and its id at the cloud. */
import { pause, promised } from '../../script/core/async';
import type { Done, GatewayError, GatewayObject, Params, Reply, RequestOptions } from '../../script/core/gateway';
import { Patience } from '../../script/core/patience';
import { XC_https } from '../../script/core/shim';
import { GatewayConnection } from './connection';
import { isOlder } from './versions';

export interface FlashRequest {
  /** The version tells in the end whether the gateway has taken the file. */
  data: { link: string; ip: string; at?: string; retries?: number; version?: string; fwUnder1_1_6?: boolean };
  /** From 0 to 100. */
  onUpdate(progress: number): void;
  success(): void;
  error(failure: { code: string; text?: string } | { msg: string; msgAddition?: string }): void;
}

const POLL = 1_000;
/** An update without progress for so long has failed. */
const STANDSTILL_LIMIT = 300_000;
const ERRORS = { flash: '01', load: '02', restart: '03' };

/** Fails with the gateway's error. */
export const askOrFail = async (
  gateway: GatewayObject,
  target: string,
  params: Params | null = null,
  options: RequestOptions | null = null,
): Promise<Reply> => (await promised<Reply>((done) => gateway._executeRequest(target, params, options, done))) ?? {};

function gatewayOf({ ip, at }: FlashRequest['data']): GatewayConnection {
  const gateway = new GatewayConnection({ ip });
  gateway._at = at;
  return gateway;
}

export const CC_VERSION_LENGTH = 8;
export type FirmwarePart = 'fw' | 'fwCC';

/** How a gateway is asked for the version that it runs, and for that of its second chip. */
export const VERSIONS: Record<FirmwarePart, { name: string; params?: { sys: string }; read(reply: Reply): unknown }> = {
  fw: { name: 'GetSI', read: ({ FWV }) => FWV },
  fwCC: {
    name: 'GetSys',
    params: { sys: 'CM' },
    read: (reply) => String(reply.not_configurable?.firmware ?? '').slice(0, CC_VERSION_LENGTH),
  },
};

async function installedVersion(gateway: GatewayObject, part: FirmwarePart): Promise<string> {
  const { name, params, read } = VERSIONS[part];
  const version = read(await askOrFail(gateway, name, params));
  if (!version) throw new Error('no version');
  return String(version);
}

interface FlashState {
  /** None when no update runs. */
  progress?: number;
  failure?: { code: string; text?: string };
  isInstalled?: boolean;
}
/** A gateway that lost its power on the way runs no update either: it has finished when it has the new version. */
async function stateOf(gateway: GatewayObject, part: FirmwarePart, version: string): Promise<FlashState> {
  const { progress, failure } = await askOrFail(gateway, '/update');
  if (failure) return { failure: { code: String(failure.code ?? ERRORS.flash), text: String(failure.text ?? '') } };
  if (progress !== undefined && progress !== null) return { progress: Number(progress) || 0 };
  return { isInstalled: !isOlder(await installedVersion(gateway, part), version) };
}

/** The gateway loads the file itself, checks it, flashes its chips and restarts. */
const flash =
  (part: FirmwarePart) =>
  async ({ data, onUpdate, success, error }: FlashRequest): Promise<void> => {
    const gateway = gatewayOf(data);
    const { link, retries = 1, version = '' } = data;
    try {
      await askOrFail(gateway, '/update', { part, retries, ...(await reachable(gateway, link)) });
    } catch (refused) {
      return error({ code: ERRORS.load, text: (refused as Error).message });
    }
    let last: number | undefined;
    for (const patience = new Patience(STANDSTILL_LIMIT); !patience.isOver(); ) {
      await pause(POLL);
      // Polls go unanswered while the gateway restarts.
      const state = await stateOf(gateway, part, version).catch(() => null);
      if (!state) continue;
      const { progress, failure, isInstalled } = state;
      if (failure) return error(failure);
      if (isInstalled) return success();
      if (progress === undefined) {
        if (last !== undefined) return error({ code: ERRORS.flash });
        // The update hasn't begun yet.
        continue;
      }
      if (progress !== last) patience.renew();
      last = progress;
      onUpdate(progress);
    }
    error({ code: last === 100 ? ERRORS.restart : ERRORS.flash });
  };

/** Files that come with the app have to be brought to the gateway. */
async function reachable(gateway: GatewayObject, link: string): Promise<{ link: string } | { file: string }> {
  return /^https?:/.test(link) ? { link } : { file: await upload(gateway, link) };
}

const UPLOADED = 'update/firmware';

async function upload(gateway: GatewayObject, file: string): Promise<string> {
  await promised((done) => gateway.setFile(UPLOADED, file, done));
  return UPLOADED;
}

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
    await askOrFail(gateway, '/update', { file: UPLOADED, fwUnder1_1_6: !!data.fwUnder1_1_6 });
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
    gateway._executeRequest('restoreAdr', { type, ...values }, null, (error, data = {}) =>
      done(error ? { error } : { data }),
    );
  },
  restoreSID(gateway: GatewayObject, sid: string, done: Done): void {
    gateway._executeRequest('restoreSID', { sid }, null, done);
  },
};
