/** A client of the maker's cloud, which reaches the devices behind outside clouds for an account. */
import { calledBack } from '../../script/core/async';
import { BASE64 } from '../../script/core/base64';
import { MDemoHandler } from '../../script/core/modes';
import { envelopeOf, RequestFailure, type ServiceOperation, send } from '../../script/core/operations';
import {
  asAnything,
  asId,
  asState,
  asText,
  asWord,
  isRecord,
  listOf,
  mapOf,
  matching,
  odd,
  openRecordOf,
  optional,
  type Reader,
  recordOf,
} from '../../script/core/readers';
import type { DeviceInfo } from '../../script/core/records';

export { DoorBird, type DoorBirdCamera, Ring, type RingCamera } from './cameras';

export type CloudDone<R = unknown> = (error: unknown, result?: R) => void;

const HOST = /^[\w-]+(\.[\w-]+)+(:\d+)?$/;

/**
 * The host of each module; one without a domain is served by the main cloud. The account's login is sent there, so only
 * a plain host name counts.
 */
const modulesInfo = mapOf(openRecordOf({ domain: optional(matching(HOST)) }));
export type ModulesInfo = Record<string, { domain?: string }>;

/** Clouds tell a connection as a record, or by its number alone. */
function connectionsIn(told: unknown): unknown[] {
  if (!isRecord(told)) return odd('list');
  return Object.values(told).filter((one) => one !== null && one !== '');
}
/** Empty when the account has no connection to this cloud. */
export const moduleInfo = recordOf({ connections: connectionsIn });
export type ModuleInfo = ReturnType<typeof moduleInfo>;

/** Devices by connection and id. */
const moduleStates = mapOf(mapOf(recordOf({ online: optional(asState), states: optional(mapOf(asState)) })));
export type ModuleStates = ReturnType<typeof moduleStates>;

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

const device = openRecordOf({
  id: asId as Reader<string>,
  name: optional(asText),
  type: optional(asText),
  ...{ states: optional(mapOf(asAnything)), commands: optional(mapOf(asAnything)) },
});
/** A list, or records by their ids. */
const devicesIn: Reader<ReturnType<typeof device>[]> = (told) =>
  listOf(device)(
    Array.isArray(told)
      ? told
      : Object.entries(mapOf(asAnything)(told)).map(([id, one]) => isRecord(one) && { id, ...one }),
  );
const devicesByConnection = mapOf(devicesIn);

const API = '/eapi/v1/';
/** The outside cloud wakes the device first. */
const COMMAND_TIMEOUT = 30_000;

export class CloudService {
  /** Scripts outside pass a second argument, which says nothing. */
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
    this.call({ path: `${API}modules` }, modulesInfo, done);
  }
  getModuleInfo(module: string, done: CloudDone<ModuleInfo>): void {
    this.call({ path: route(module, 'info') }, moduleInfo, done);
  }
  getDeviceList(module: string, done: CloudDone<CloudDevice[]>): void {
    const read: Reader<CloudDevice[]> = (told) =>
      Object.entries(devicesByConnection(told)).flatMap(([connection, devices]) =>
        // The cloud wants the connection's number back as it has told it.
        devices.map((one) => ({ connection, ...one, sys: 'cloudservice', module })),
      );
    this.call({ path: route(module, 'devices') }, read, done);
  }
  getModuleStates(module: string, done: CloudDone<ModuleStates>): void {
    this.call({ path: route(module, 'states') }, moduleStates, done);
  }
  executeModuleCommand(module: string, command: ModuleCommand, done: CloudDone): void {
    this.call({ path: route(module, 'command'), json: { ...command }, timeout: COMMAND_TIMEOUT }, asAnything, done);
  }
  /** The token with which a gateway's actions are reached by link; `isNew` makes one when there is none yet. */
  getAccessToken(sid: string, isNew: boolean, done: CloudDone<string | undefined>): void {
    this.call({ path: '/service/accessToken', query: { sid, ...(isNew && { create: 1 }) } }, optional(asWord), done);
  }
  /** The caller reads the answer. */
  _doJsonRequest(
    method: 'GET' | 'POST',
    path: string,
    query: Record<string, unknown> | null,
    body: Record<string, unknown> | null,
    done: CloudDone,
  ): void {
    this.call({ method, path, query: query ?? undefined, json: body ?? undefined }, asAnything, done);
  }

  /** Calls back once, whatever the cloud answers. */
  private call<R>(operation: ServiceOperation, read: Reader<R>, done: CloudDone<R>): void {
    calledBack(this.ask(operation).then(read), done);
  }
  private async ask(operation: ServiceOperation): Promise<unknown> {
    if (MDemoHandler.isDemo()) throw new Error('no requests in demo mode');
    const authorization = this.mail ? `Basic ${BASE64.encode(`${this.mail}:${this.password ?? ''}`)}` : null;
    const reply = await send(`https://${this.host}`, { ...operation, reply: 'json' }, authorization);
    const envelope = envelopeOf(reply);
    if ('XC_SUC' in envelope) return envelope.XC_SUC;
    throw envelope.XC_ERR ?? new RequestFailure(200, JSON.stringify(reply));
  }
}

const route = (module: string, name: string): string => `${API}${encodeURIComponent(module)}/${name}`;
