/**
 * Sockets, HTTP without the web view's limits, and files, all functions of the host, in the shape of a desktop
 * runtime's system modules: the gateway and vendor modules use them as such.
 */

import { Buffer } from './buffer';
import { DigestAuth } from './digest';
import { type HostReply, XC } from './host';
import { logRequest } from './requestlog';
import { XC_url } from './url';

type Receive<T> = (value: T) => void;

export class XCHTTPRequestResult {
  statusCode: number;
  headers: Record<string, string>;
  private receivers: { data?: Receive<string>; end?: () => void } = {};

  constructor(reply: HostReply) {
    this.statusCode = reply.status ?? 200;
    this.headers = Object.fromEntries(
      Object.entries(reply.headers ?? {}).map(([k, v]) => [k.toLowerCase(), String(v)]),
    );
  }
  on(event: 'data' | 'end', receiver: Receive<string> & (() => void)): this {
    this.receivers[event] = receiver;
    return this;
  }
  setEncoding(): void {}
  deliver(data: unknown): void {
    if (data !== undefined && data !== null) this.receivers.data?.(data as string);
  }
  finish(): void {
    this.receivers.end?.();
  }
}

interface RequestInit {
  host?: string;
  port?: number | string;
  path?: string;
  method?: string;
  headers?: Record<string, string>;
}
interface TransferOptions {
  user?: string | null;
  password?: string | null;
  headers?: Record<string, string>;
  [field: string]: unknown;
}

export class XCHTTPRequest {
  _type: 'GET' | 'PUT' | 'POST' = 'GET';
  _options: Record<string, unknown> | null = null;
  _timeout: number | null = null;
  _dataToWrite = '';
  _allowRedirect = true;
  private _callback?: Receive<XCHTTPRequestResult>;
  private _errorCallback?: Receive<Error>;
  private _httpRes: XCHTTPRequestResult | null = null;

  constructor(readonly _isHttps: boolean) {}

  on(_event: 'error', receiver: Receive<Error>): this {
    this._errorCallback = receiver;
    return this;
  }
  setTimeout(milliseconds: number): this {
    this._timeout = milliseconds;
    return this;
  }
  setEncoding(encoding: string): void {
    if (this._options) this._options.encoding = encoding;
  }
  setAllowRedirect(allow: boolean): void {
    this._allowRedirect = allow;
  }
  write(text: string): void {
    this._dataToWrite += text;
  }

  get(url: string, callback?: Receive<XCHTTPRequestResult>): this {
    this._callback = callback;
    this.send('get', { url }, (reply) => reply.data !== undefined && reply.data !== null);
    return this;
  }

  /** Sends nothing until `end`. */
  request(options: RequestInit, callback?: Receive<XCHTTPRequestResult>): this {
    this._callback = callback;
    const standard = this._isHttps ? 443 : 80;
    const given = Number(options.port ?? -1);
    const port = given < 0 || Number.isNaN(given) ? standard : given;
    const scheme = this._isHttps ? 'https' : 'http';
    const authority = `${options.host}${port === standard ? '' : `:${port}`}`;
    this._options = { headers: options.headers, url: `${scheme}://${authority}${options.path ?? ''}` };
    const method = options.method?.toUpperCase() ?? 'GET';
    this._type = method === 'GET' || method === 'PUT' ? method : 'POST';
    return this;
  }

  end(): void {
    const body = this._type !== 'GET' && this._dataToWrite ? { data: this._dataToWrite } : {};
    this.send(this._type.toLowerCase(), { ...this._options, ...body }, (reply) => reply.status !== undefined);
  }

  private send(func: string, options: Record<string, unknown>, succeeded: (reply: HostReply) => boolean): void {
    const timeout = this._timeout === null ? {} : { timeout: this._timeout };
    const tell = logRequest({ func, ...options });
    XC.callHost('httprequest', func, { allowRedirect: this._allowRedirect, ...options, ...timeout }, (reply) => {
      tell(reply);
      if (!reply || !succeeded(reply)) return this.fail(reply);
      const response = new XCHTTPRequestResult(reply);
      this._callback?.(response);
      response.deliver(reply.data);
      response.finish();
    });
  }

  private fail(reply?: HostReply): void {
    this._errorCallback?.(new Error(reply?.error || 'http request error'));
  }

  /** Gives the address of the received file, or null. A Digest challenge is answered once. */
  download(
    func: 'getFile' | 'getFileUriEncoded',
    url: string,
    options: TransferOptions,
    done: Receive<string | null>,
  ): this {
    this.transfer(func, { ...options, url }, (reply) => done(reply?.file ?? null));
    return this;
  }

  postFile(file: string, url: string, options: TransferOptions, callback: Receive<XCHTTPRequestResult>): this {
    this._callback = callback;
    this.transfer('postFile', { ...options, url, file }, (reply) => this.uploaded(reply));
    return this;
  }

  private transfer(func: string, options: TransferOptions & { url: string }, done: Receive<HostReply>): void {
    const timeout = this._timeout === null ? {} : { timeout: this._timeout };
    let challenged = false;
    const tell = logRequest({ func, ...options });
    XC.callHost('httprequest', func, { ...options, ...timeout }, (reply) => {
      tell(reply);
      if (challenged) return;
      const isRefused = reply?.status === 401 && !options.headers?.Authorization;
      const authorization = isRefused && digestOf(reply, func === 'postFile' ? 'POST' : 'GET', options);
      if (!authorization) return done(reply);
      challenged = true;
      const headers = { ...options.headers, Authorization: authorization };
      setTimeout(() => this.transfer(func, { ...options, headers, user: null, password: null }, done));
    });
  }

  /** An upload is answered in pieces: the status, the data, the end. */
  private uploaded(reply?: HostReply): void {
    if (!reply || reply.error) {
      this._httpRes = null;
      return this.fail(reply);
    }
    if (reply.status !== undefined) {
      this._httpRes = new XCHTTPRequestResult(reply);
      this._callback?.(this._httpRes);
    }
    this._httpRes?.deliver(reply.data);
    if (!reply.end) return;
    this._httpRes?.finish();
    this._httpRes = null;
  }
}

function digestOf(reply: HostReply, method: string, options: TransferOptions & { url: string }): string | null {
  const challenge = Object.entries(reply.headers ?? {}).find(
    ([name]) => name.toLowerCase() === 'www-authenticate',
  )?.[1];
  if (typeof challenge !== 'string' || !challenge.startsWith('Digest ') || !options.user) return null;
  return DigestAuth(challenge, {
    method,
    path: XC_url.parse(options.url).path ?? '/',
    user: options.user,
    password: options.password ?? '',
  });
}

const client = (https: boolean) => ({
  get: (url: string, callback?: Receive<XCHTTPRequestResult>) => new XCHTTPRequest(https).get(url, callback),
  request: (options: RequestInit, callback?: Receive<XCHTTPRequestResult>) =>
    new XCHTTPRequest(https).request(options, callback),
  getFile: (url: string, options: TransferOptions, callback: Receive<string | null>) =>
    new XCHTTPRequest(https).download('getFile', url, options, callback),
  getFileUriEncoded: (url: string, options: TransferOptions, callback: Receive<string | null>) =>
    new XCHTTPRequest(https).download('getFileUriEncoded', url, options, callback),
  postFile: (file: string, url: string, options: TransferOptions, callback: Receive<XCHTTPRequestResult>) =>
    new XCHTTPRequest(https).postFile(file, url, options, callback),
});
export const XC_http = client(false);
export const XC_https = client(true);

export interface Sender {
  address: string;
  port: number;
}

export class XCUDPSocket {
  readonly _type: 'ipv4' | 'ipv6';
  _socketID: unknown = null;
  port = 0;
  address = '';
  private closed = false;
  private receivers: {
    message?: (message: string, sender: Sender) => void;
    error?: Receive<Error>;
    listening?: () => void;
  } = {};

  constructor(type: string) {
    this._type = type === 'udp6' ? 'ipv6' : 'ipv4';
  }
  on(event: 'message', receiver: (message: string, sender: Sender) => void): this;
  on(event: 'error', receiver: Receive<Error>): this;
  on(event: 'listening', receiver: () => void): this;
  on(event: 'message' | 'error' | 'listening', receiver: unknown): this {
    Object.assign(this.receivers, { [event]: receiver });
    return this;
  }

  private readonly onEvent = (reply: HostReply): void => {
    if (!reply || Object.keys(reply).length === 0) return;
    if (reply.socketID !== undefined) {
      this._socketID = reply.socketID;
      // Closed before the host had answered: now that there is an id, the close can be carried out.
      if (this.closed) return this.close();
      this.receivers.listening?.();
    }
    if (this.closed) return;
    if (reply.error) this.receivers.error?.(new Error(reply.error));
    else if (reply.msg !== undefined && this._socketID !== null) {
      this.receivers.message?.(reply.msg, { address: reply.address, port: reply.port });
    }
  };

  bind(port: number): void {
    this.port = port;
    this.closed = false;
    XC.callHost('udpsocket', 'bind', { port, type: this._type, ...this.id() }, this.onEvent);
  }
  send(message: unknown, _offset: number, _length: number, port: number, host: string, callback?: () => void): void {
    const args = { msg: String(message), host, port, type: this._type, ...this.id() };
    XC.callHost('udpsocket', 'send', args, (reply) => {
      const { close: _close, ...event } = reply ?? {};
      if (Object.keys(event).length) this.onEvent(event);
      else callback?.();
    });
  }
  close(): void {
    this.closed = true;
    if (this._socketID === null) return;
    XC.callHost('udpsocket', 'close', this.id());
    XC.removeCallback(this.onEvent);
    this._socketID = null;
  }
  private id(): { socketID?: unknown } {
    return this._socketID === null ? {} : { socketID: this._socketID };
  }
}
export const XC_dgram = { createSocket: (type: string): XCUDPSocket => new XCUDPSocket(type) };

export class XCWebSocket {
  _socketID: unknown = null;
  onopen: (() => void) | null = null;
  onmessage: Receive<string> | null = null;
  onerror: Receive<string> | null = null;
  onclose: (() => void) | null = null;
  private closed = false;

  constructor(readonly _url: string) {}

  private readonly onReply = (reply: HostReply): void => {
    if (reply?.socketID !== undefined) {
      this._socketID = reply.socketID;
      if (this.closed) this.closeAtHost();
      else this.onopen?.();
    } else if (this.closed) return;
    else if (reply?.error) this.onerror?.(reply.error);
    else if (reply?.msg !== undefined) this.onmessage?.(reply.msg);
    else this.closeLocally();
  };

  open(): void {
    XC.callHost('websocket', 'open', { url: this._url }, this.onReply);
  }
  send(text: string): void {
    XC.callHost('websocket', 'send', { msg: text, socketID: this._socketID });
  }
  sendJSON(value: unknown): void {
    this.send(JSON.stringify(value));
  }
  close(): void {
    if (this.closed) return;
    if (this._socketID !== null) this.closeAtHost();
    this.closeLocally();
  }
  private closeAtHost(): void {
    XC.callHost('websocket', 'close', { socketID: this._socketID });
    XC.removeCallback(this.onReply);
    this._socketID = null;
  }
  private closeLocally(): void {
    this.closed = true;
    const { onclose } = this;
    this.onopen = this.onmessage = this.onerror = this.onclose = null;
    onclose?.();
    if (this._socketID !== null) XC.removeCallback(this.onReply);
  }
}
export const XC_websocket = { createWebSocket: (url: string): XCWebSocket => new XCWebSocket(url) };

type TcpEvent = 'connect' | 'data' | 'error' | 'timeout' | 'close';
type TcpHook = (value?: unknown) => void;

export class XCTcpSocket {
  readonly _host: string;
  readonly _port: number;
  _timeout = 2000;
  _encoding = 'binary';
  _socketID: unknown = null;
  /** An end that came before the host had answered; it is carried out when the id comes. */
  private pendingEnd: (() => void) | null = null;
  onconnect?: TcpHook;
  ondata?: TcpHook;
  onerror?: TcpHook;
  ontimeout?: TcpHook;
  onclose?: TcpHook;

  constructor({ host, port }: { host?: string; port: number }) {
    this._host = host ?? 'localhost';
    this._port = port;
  }

  private readonly onReply = (reply: HostReply): void => {
    if (reply?.socketID !== undefined) {
      this._socketID = reply.socketID;
      if (this.pendingEnd) this.pendingEnd();
      else this.onconnect?.();
    } else if (reply?.msg !== undefined) this.ondata?.(reply.msg);
    else if (reply?.error) this.onerror?.(new Error(reply.error));
    else if (reply?.timeout) this.ontimeout?.();
    else this.onclose?.();
  };

  on(event: TcpEvent, receiver: TcpHook): this {
    this[`on${event}`] = receiver;
    return this;
  }
  setTimeout(milliseconds: number): void {
    this._timeout = milliseconds;
  }
  setEncoding(encoding: string): void {
    this._encoding = encoding;
  }
  _doConnect(): void {
    this.pendingEnd = null;
    const args = { port: this._port, host: this._host, timeout: this._timeout, encoding: this._encoding };
    XC.callHost('tcpsocket', 'connect', args, this.onReply);
  }
  write(data: unknown, encoding?: unknown, callback?: () => void): void {
    const binary = typeof data !== 'string';
    const content = data instanceof Buffer && data._origType === 'array' ? data._value : data;
    const msg = Array.isArray(content) ? content : String(content);
    const coding = binary ? 'binary' : typeof encoding === 'string' ? encoding : 'utf8';
    XC.callHost('tcpsocket', 'write', { msg, encoding: coding, socketID: this._socketID }, this.onReply);
    callback?.();
  }
  end(data?: unknown, encoding?: unknown): void {
    if (this._socketID === null) {
      this.pendingEnd = () => this.end(data, encoding);
      return;
    }
    if (data !== undefined && data !== null) this.write(data, encoding);
    XC.callHost('tcpsocket', 'end', { socketID: this._socketID }, this.onReply);
  }
  destroy(): void {
    this.end();
  }
}
export const XC_tcpsocket = {
  connect: (options: { host?: string; port: number }): XCTcpSocket => new XCTcpSocket(options),
};

type FileDone = (error: string | null, data?: unknown) => void;

const file = (func: string, args: Record<string, unknown>): void => XC.callHost('file', func, args);
const read = (func: string, args: Record<string, unknown>, done: FileDone): void =>
  XC.callHost('file', func, args, (reply) =>
    reply?.data !== undefined && reply.data !== null ? done(null, reply.data) : done('failed', null),
  );

/** The operations in "Sync" send their call and return: the host carries calls out in their order. */
export const XC_fs = {
  dataPath: (): string => XC.host?.getDocumentsFolder?.() ?? '',
  unlinkSync: (name: string): void => file('unlinkSync', { file: name }),
  mkdirSync: (name: string): void => file('mkdirSync', { file: name }),
  mkdirRecursiveSync: (name: string): void => file('mkdirSync', { file: name }),
  rmdirSync: (name: string): void => file('rmdirSync', { file: name }),
  rmdirRecursiveSync: (name: string): void => file('rmdirSync', { file: name }),
  copyFileSync: (name: string, newFile: string): void => file('copySync', { file: name, newFile }),
  renameSync: (name: string, newFile: string): void => file('renameSync', { file: name, newFile }),
  existsSync: (_name: string): boolean => true,
  stat: (name: string, done: FileDone): void => read('stat', { file: name }, done),
  readFile: (name: string, encoding: string, done: FileDone): void => read('read', { file: name, encoding }, done),
  readFileLine: (name: string, line: number, done: FileDone): void =>
    read('read', { file: name, encoding: 'utf-8', line }, done),
  readFileBinary: (name: string, offset: number, bytes: number, done: FileDone): void =>
    read('read', { file: name, encoding: 'binary', offset, bytes }, done),
  writeFile: (name: string, data: unknown, done: FileDone): void =>
    XC.callHost('file', 'write', { file: name, data }, (reply) => done(reply?.error ? 'failed' : null)),
  copyAppFileToTmp: (name: string, done: FileDone): void =>
    XC.callHost('file', 'copyAppFileToTmp', { file: name }, (reply) =>
      reply?.data ? done(null, reply.data) : done(reply?.error || 'failed', null),
    ),
};
