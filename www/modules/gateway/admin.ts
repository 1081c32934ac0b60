/** Finding gateways in the network, and what concerns a gateway itself: its information, password, Wi-Fi and cloud. */
import {
  type Done,
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
} from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import { send } from '../../script/core/operations';
import { isRecord } from '../../script/core/readers';
import { XC_dgram } from '../../script/core/shim';
import { MValidator } from '../../script/core/validator';
import { GatewayConnection } from './connection';
import { firmware, restoring } from './firmware';
import { accessHash } from './hash';
import { contentOf, refusalIn } from './replies';
import { isOlder } from './versions';
import { type Datagram, EVERYONE, type FoundGateway, PORTS } from './wire';

const SEARCH_TIME = 3_000;
/** Datagrams get lost, so the question is asked more than once. */
const QUESTIONS_AT = [0, 700, 1_500];

interface GatewayInfos {
  data?: Reply;
  locked?: boolean;
  error?: GatewayError;
}
type K2Done = (result?: GatewayInfos & Reply) => void;

const K2 = {
  /** The app's command handler, set at its start for scripts outside; nothing here needs it. */
  CommandHandler: null as unknown,
  _userName: 'user',
  _cloudServer: '',
  _cloudPort: 80,
  _cloudUrl: '',

  hash: accessHash,
  compareFwVersions: isOlder,
  ...firmware.K2,
  ...restoring,

  /** The server's name, optionally with ":" and a port. */
  setCloudServer(server: string): void {
    const [name = '', port] = server.split(':');
    K2._cloudServer = name;
    K2._cloudPort = Number(port ?? 80);
  },
  setCloudServerUrl(url: string): void {
    K2._cloudUrl = url;
  },

  /** Without an answer the callback gets nothing. */
  getGatewayInfos(address: string, hash: string | null | undefined, done: K2Done): void {
    const gateway = at(address, hash);
    gateway._executeRequest('/info', null, { timeout: 5_000 }, (error, data) => {
      if (error) done(error.code === NO_ANSWER ? undefined : { error });
      else done({ data, locked: !!data?.locked });
    });
  },
  /** Empty while the gateway is not registered at the cloud. */
  getSID(gateway: GatewayObject, done: Done<string>): void {
    gateway._executeRequest('/info', null, null, (error, reply) =>
      done(error, error ? undefined : String(reply?.sid ?? '')),
    );
  },
  setConfig(gateway: GatewayObject, parameters: Params, done: Done): void {
    gateway._executeRequest('/config', parameters, null, done);
  },
  scanWifis(address: string, done: K2Done): void {
    at(address)._executeRequest('/scan', null, { timeout: 20_000 }, (error, data) =>
      done(error ? undefined : { data }),
    );
  },
  /** Older gateways take the network's name and password only like this; both arrive URL-encoded. */
  connectToWifi(address: string, ssid: string, password: string, hash?: string | null, done?: Done): void {
    const parameters = { ssid: decodeURIComponent(ssid), pwd: decodeURIComponent(password) };
    at(address, hash)._executeRequest('/connect', parameters, null, done ?? (() => {}));
  },

  activateCloudAccess(gateway: GatewayObject, on: 0 | 1 | boolean, done: Done): void {
    gateway._executeRequest('/config', { cloud: on ? 1 : 0 }, null, done);
  },
  requestPublicKey(gateway: GatewayObject, done: Done): void {
    gateway._executeRequest('getPublicKey', null, null, done);
  },
  registerAtCloudServer(key: string, done: Done): void {
    if (MDemoHandler.isDemo()) return done(gatewayError(NO_ANSWER, 'no requests in demo mode'));
    send(K2._cloudUrl, { path: '/service/registerGateway', json: { key }, reply: 'json' }).then(
      (reply) => {
        const refused = refusalIn(reply);
        done(refused && gatewayError(refused.code, refused.msg), contentOf('/service', null, reply));
      },
      (error: Error) => done(gatewayError(NO_ANSWER, error.message)),
    );
  },
};

function at(address: string, hash?: string | null): GatewayConnection {
  const gateway = new GatewayConnection({ ip: address });
  if (hash) gateway._at = hash;
  return gateway;
}

export const UXAGatewayAdmin = {
  /** By MAC address. Callers empty it before a search whose results must be fresh. */
  detectedGateways: {} as Record<string, FoundGateway>,

  /** Asks everyone in the network; the answers come in within three seconds. */
  detectGateways(): void {
    if (MDemoHandler.isDemo()) return;
    const socket = XC_dgram.createSocket('udp4');
    const question = JSON.stringify({ kind: 'SEARCH' } satisfies Datagram);
    socket.on('error', () => {});
    socket.on('message', (text) => {
      const found = answerOf(text);
      if (found) UXAGatewayAdmin.detectedGateways[found.MAC] = found;
    });
    socket.on('listening', () => {
      for (const time of QUESTIONS_AT) {
        setTimeout(() => socket.send(question, 0, question.length, PORTS.search, EVERYONE), time);
      }
    });
    socket.bind(0);
    setTimeout(() => socket.close(), SEARCH_TIME);
  },

  K2,
  K2Plus: { compareFwVersions: isOlder, ...firmware.K2Plus },
};

/** All that gateways tell in their answer is text. */
function answerOf(text: string): FoundGateway | null {
  try {
    const { kind, message } = JSON.parse(text) as Datagram;
    if (kind !== 'FOUND' || !isRecord(message)) return null;
    const told = Object.entries(message).filter(([, value]) => typeof value === 'string');
    const found = { GW: '', HWV: '', NAME: '', ...Object.fromEntries(told) } as FoundGateway;
    // Requests with the access hash go to this address.
    return found.MAC && MValidator.validateIP(found.IP) ? found : null;
  } catch {
    return null;
  }
}
