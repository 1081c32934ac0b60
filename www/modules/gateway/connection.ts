/** One gateway as the app speaks to it: on the local network, or through the maker's cloud. */
import { BASE64 } from '../../script/core/base64';
import {
  type Done,
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
  type RequestOptions,
} from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import { isTooLate } from '../../script/core/patience';
import { listOf, optional } from '../../script/core/readers';
import type {
  DeviceCommand,
  DeviceInfo,
  DeviceRecord,
  GatewayInfo,
  GatewayRecord,
  StateMap,
} from '../../script/core/records';
import { XC_http } from '../../script/core/shim';
import { request, type WebReply } from '../../script/core/web';
import { devicemanager } from './devicemanager';
import { accessHash, accessHashOf } from './hash';
import { checkPlace, forgetPlace, notePlace } from './presence';
import { answerIn, contentOf, hasNoDevices, k2PlusReply, refusalIn, stateMessage } from './replies';
import { CODES, recordPath } from './wire';

const TIMEOUT = 10_000;
const CLOUD_USER = 'user';

/** Who takes over the states that a gateway tells: the command handler. */
interface StateSink {
  storeStates(gatewayIndex: number | undefined, entries: Reply[]): void;
}

export class GatewayConnection implements GatewayObject {
  _ip: string;
  _mac: string;
  readonly _hwv: string;
  _token?: string;
  _gateway?: GatewayRecord;
  timeout?: number;
  private readonly sid: string;
  private remoteUrl = '';
  private isRemote = false;
  private hash?: string;

  constructor(info: Partial<GatewayInfo>) {
    this._ip = info.ip ?? '';
    this._mac = info.mac ?? '';
    this._hwv = info.hwv ?? '';
    this.sid = info.sid ?? '';
  }

  /** Read anew each time: the user may enter the gateway's new password while an editor holds this object. */
  get _at(): string | undefined {
    return (this._gateway && accessHashOf(this._gateway.info)) ?? this.hash;
  }
  set _at(hash: string | undefined) {
    this.hash = hash;
  }
  set password(password: string) {
    this._at = accessHash(password);
  }
  setRemoteUrl(url: string): void {
    this.remoteUrl = url;
  }
  setCloudAccess(on: boolean): void {
    this.isRemote = on;
  }

  _executeRequest(target: string, params: Params | null, options: RequestOptions | null, done: Done): void {
    const timeout = options?.timeout ?? this.timeout ?? TIMEOUT;
    this.timeout = undefined;
    const answered = this.ask(target, params, options?.method, timeout).then((told) => {
      const reply = target === '/cmd' ? k2PlusReply(told) : told;
      const refused = refusalIn(reply);
      if (refused && hasNoDevices(target, params, refused)) return { content: [] };
      return refused ? { refused } : { content: contentOf(target, params, reply) };
    });
    answered.then(
      ({ refused, content }) => {
        // Callers read the code from the error, from the reply or from the reply's error.
        if (refused) done(gatewayError(refused.code, refused.msg), { ...refused, error: refused });
        else done(null, content);
      },
      (error: Error) => done(gatewayError(NO_ANSWER, error.message)),
    );
  }

  /** The function is named in `XC_FNC`, and the access hash may come with the parameters. */
  executeRequestK2Plus(
    { at, ...params }: Params,
    done: (answer: { data?: Reply; error?: GatewayError }) => void,
  ): void {
    if (at) this._at = String(at);
    this._executeRequest('/cmd', params, null, (error, data = {}) => done(error ? { error } : { data }));
  }

  private async ask(
    target: string,
    params: Params | null,
    method: string | undefined,
    timeout: number,
  ): Promise<Reply | undefined> {
    const asksWho = target === '/info';
    const told = await this.checkPlace(asksWho, timeout);
    if (told) return told;
    try {
      const reply = await this.send(target, params, method, timeout);
      if (asksWho && !this.isRemote) notePlace(this._ip, reply);
      return reply;
    } catch (error) {
      if (!this.isRemote) forgetPlace(this._ip);
      throw error;
    }
  }

  /**
   * Makes sure that a stored gateway is at its address before anything else is asked there. One that is being set up isn't
   * known yet, and the cloud finds each by its id. Gives the gateway's answer when the request itself asks who it is, or
   * its refusal; otherwise nothing.
   */
  private async checkPlace(asksWho: boolean, timeout = TIMEOUT): Promise<Reply | undefined> {
    if (MDemoHandler.isDemo()) throw new Error('no requests in demo mode');
    if (this.isRemote || !(this._mac || this._gateway)) return undefined;
    const asked = Date.now();
    const told = await checkPlace(this, () => this.send('/info', null, 'GET', asksWho ? timeout : TIMEOUT), asksWho);
    // The phone has slept meanwhile.
    if (!told && isTooLate(asked)) throw new Error('timeout');
    return told;
  }

  private async send(
    target: string,
    params: Params | null,
    method: string | undefined,
    timeout: number,
  ): Promise<Reply | undefined> {
    const isPath = target.startsWith('/');
    const values = isPath ? params : { XC_FNC: target, ...params };
    const { url, headers } = this.addressOf(isPath ? target : '/cmd');
    const type = values ? 'application/json' : target.startsWith('/file/') && 'charset=UTF-8';
    const verb = method ?? (values ? 'POST' : 'GET');
    const reply = await request({
      url,
      method: verb,
      headers: { ...headers, ...(type && { 'Content-Type': type }) },
      ...(values && { body: JSON.stringify(values) }),
      timeout,
    });
    return this.read(reply, `${verb} ${params?.XC_FNC ?? target}`);
  }

  /** The cloud says by its status that the gateway has another password. */
  private read(reply: Pick<WebReply, 'status' | 'text'>, asked: string): Reply | undefined {
    if (this.isRemote && reply.status === 401) return { XC_ERR: { code: CODES.password, msg: 'access denied' } };
    return (answerIn(reply, asked) ?? undefined) as Reply | undefined;
  }

  /** The cloud knows the gateway's user by name and access hash; the gateway itself wants the hash alone. */
  private addressOf(path: string): { url: string; headers?: Record<string, string> } {
    if (this.isRemote) {
      if (!this.remoteUrl || !this.sid) throw new Error('no cloud access');
      const Authorization = `Basic ${BASE64.encode(`${CLOUD_USER}:${this._at ?? ''}`)}`;
      return { url: `${this.remoteUrl}${encodeURIComponent(this.sid)}${path}`, headers: { Authorization } };
    }
    if (!this._ip) throw new Error('no address');
    const hash = this._at ? `${path.includes('?') ? '&' : '?'}at=${encodeURIComponent(this._at)}` : '';
    return { url: `http://${this._ip}${path}${hash}` };
  }

  /** Without a device, "raOn" and "raOff" choose the way by the cloud or the local one. */
  executeCommandCravlon(device: DeviceInfo | null, command: DeviceCommand, done: Done = () => {}): void {
    if (device) return devicemanager.execute(this, device, command, done);
    this.setCloudAccess(command.value === 'raOn');
    done(null, {});
  }

  /** Reads the states of all radio devices, or of one, into the command handler. */
  getStates(handler: unknown, device: unknown, done: Done<StateMap> = () => {}): void {
    const address = (device as DeviceRecord | null)?.info.address;
    this._executeRequest('getStates', address ? { adr: address } : null, null, (error, reply) => {
      // A refusal has a reply, too.
      const entries = error ? undefined : optional(listOf(stateMessage))(reply);
      if (entries) (handler as StateSink).storeStates(this._gateway?.index, entries);
      done(error);
    });
  }

  /** Records of devices that the gateway drives itself: IR codes, and devices of other vendors on the LAN. */
  addDevice(record: Params, done: Done): void {
    this._executeRequest(recordPath('dev'), record, { method: 'POST' }, (error, reply) =>
      done(error, reply, reply?.id),
    );
  }
  /** No record removes the device. */
  setDevice(id: string, record: Params | null, done: Done): void {
    this._executeRequest(recordPath('dev', id), record, { method: 'POST' }, done);
  }

  getFiles(folder: string, done: Done): void {
    this._executeRequest(`/file/${folder}`, null, null, (error, reply) =>
      done(error, Array.isArray(reply) ? reply.filter((name) => typeof name === 'string') : reply),
    );
  }
  /** Takes a file of the phone over to the gateway. */
  setFile(name: string, file: string, done: Done): void {
    this.upload(name, file).then(
      (reply) => {
        const refused = refusalIn(reply);
        done(refused && gatewayError(refused.code, refused.msg), reply);
      },
      (error: Error) => done(gatewayError(NO_ANSWER, error.message)),
    );
  }
  private async upload(name: string, file: string): Promise<Reply> {
    const refusal = await this.checkPlace(false);
    if (refusal) return refusal;
    const { url, headers } = this.addressOf(`/file/${name}`);
    const reply = await new Promise<Pick<WebReply, 'status' | 'text'>>((resolve, reject) => {
      let text = '';
      XC_http.postFile(file, url, { headers }, (reply) => {
        reply.on('data', (part = '') => {
          text += part;
        });
        reply.on('end', () => resolve({ status: reply.statusCode, text }));
      }).on('error', reject);
    });
    return this.read(reply, 'POST /file/') ?? {};
  }
}
