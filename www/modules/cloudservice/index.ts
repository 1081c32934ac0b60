/** A client of the maker's cloud, which reaches the devices behind outside clouds for an account. */
import { calledBack } from '../../script/core/async';
import { BASE64 } from '../../script/core/base64';
import { MDemoHandler } from '../../script/core/modes';
import { envelopeOf, type Operation, RequestFailure, send } from '../../script/core/operations';
import type { DeviceInfo, StateMap } from '../../script/core/records';
import { recordsIn } from '../gateway/replies';

export { DoorBird, type DoorBirdCamera } from './doorbird';

export type CloudDone<R = unknown> = (error: unknown, result?: R) => void;

/** The hosts that serve the modules; one without a domain is served by the main cloud. */
export type ModulesInfo = Record<string, { domain?: string }>;
export interface ModuleInfo {
  /** Empty when the account has no connection to this cloud. */
  connections: unknown[];
}
/** Devices by connection and id. */
export type ModuleStates = Record<string, Record<string, { online?: boolean | number; states?: StateMap }>>;
export interface ModuleCommand {
  /** The device's id in its cloud. */
  device?: string;
  command: string;
  value?: unknown;
  connection?: unknown;
}
/** A device as its cloud reports it; the app stores it whole. */
export interface CloudDevice extends DeviceInfo {
  name?: string;
  states?: Record<string, unknown>;
  commands?: Record<string, unknown>;
}

const API = '/eapi/v1/';
const HOST = /^[\w-]+(\.[\w-]+)+(:\d+)?$/;
/** The outside cloud wakes the device first. */
const COMMAND_TIMEOUT = 30_000;

export class CloudService {
  /** The second argument has no meaning any more. */
  constructor(
    private readonly host: string,
    _unused: unknown,
    private readonly mail: string | null = null,
    private readonly password: string | null = null,
  ) {}

  /** Empty when nobody is signed in. */
  getUsername(): string {
    return this.mail ?? '';
  }
  getModulesInfo(done: CloudDone<ModulesInfo>): void {
    this.list<ModulesInfo>({ path: `${API}modules` }, (error, modules = {}) => {
      if (error) return done(error);
      // The account's login goes to a module's host: what can't be one counts as not told.
      const told = Object.entries(modules).map(([type, { domain, ...info }]) => [
        type,
        HOST.test(String(domain)) ? { ...info, domain } : info,
      ]);
      done(null, Object.fromEntries(told));
    });
  }
  getModuleInfo(module: string, done: CloudDone<ModuleInfo>): void {
    this.call({ path: route(module, 'info') }, done);
  }
  getDeviceList(module: string, done: CloudDone<CloudDevice[]>): void {
    this.list<Record<string, CloudDevice[]>>({ path: route(module, 'devices') }, (error, connections = {}) => {
      if (error) return done(error);
      const devices = Object.entries(connections).flatMap(([connection, entries]) =>
        Object.values(recordsIn(entries)).map((entry) => ({ ...entry, sys: 'cloudservice', module, connection })),
      );
      done(null, devices);
    });
  }
  getModuleStates(module: string, done: CloudDone<ModuleStates>): void {
    this.list({ path: route(module, 'states') }, done);
  }
  executeModuleCommand(module: string, command: ModuleCommand, done: CloudDone): void {
    this.call({ path: route(module, 'command'), json: { ...command }, timeout: COMMAND_TIMEOUT }, done);
  }
  /** The token with which a gateway's actions are reached by link; `isNew` makes one when there is none yet. */
  getAccessToken(sid: string, isNew: boolean, done: CloudDone<string>): void {
    this.call({ path: '/service/accessToken', query: { sid, ...(isNew && { create: 1 }) } }, done);
  }
  _doJsonRequest<R = unknown>(
    method: 'GET' | 'POST',
    path: string,
    query: Record<string, unknown> | null,
    body: Record<string, unknown> | null,
    done: CloudDone<R>,
  ): void {
    this.call({ method, path, query: query ?? undefined, json: body ?? undefined }, done);
  }

  /** The cloud passes on what others tell it: nothing is no list, and an odd entry doesn't spoil the others. */
  private list<R>(operation: Operation, done: CloudDone<R>): void {
    calledBack(
      this.ask(operation).then((answer) => recordsIn(answer) as R),
      done,
    );
  }
  /** Calls back once, whatever the cloud answers. */
  private call<R>(operation: Operation, done: CloudDone<R>): void {
    calledBack(this.ask(operation) as Promise<R>, done);
  }
  private async ask(operation: Operation): Promise<unknown> {
    if (MDemoHandler.isDemo()) throw new Error('no requests in demo mode');
    const authorization = this.mail ? `Basic ${BASE64.encode(`${this.mail}:${this.password ?? ''}`)}` : null;
    const reply = await send(`https://${this.host}`, { ...operation, reply: 'json' }, authorization);
    const envelope = envelopeOf(reply);
    if ('XC_SUC' in envelope) return envelope.XC_SUC;
    throw envelope.XC_ERR ?? new RequestFailure(200, JSON.stringify(reply));
  }
}

const route = (module: string, name: string): string => `${API}${encodeURIComponent(module)}/${name}`;
