/** The contract between the app and its gateways: requests, replies and errors, whoever carries them. */
import type { DeviceCommand, DeviceInfo, GatewayInfo, GatewayRecord, StateMap, ToldDevice } from './records';

/** `code` holds six hexadecimal digits. Gateways say `msg`, the app's own failures `message`; both are always set. */
export interface GatewayError {
  code: string;
  msg: string;
  message: string;
}

// biome-ignore lint/suspicious/noExplicitAny: replies differ by request; each caller checks the fields that it reads.
export type Reply = Record<string, any>;
export type Params = Record<string, unknown>;
export type Done<R = Reply> = (error: GatewayError | null, reply?: R, id?: string) => void;

export interface RequestOptions {
  method?: 'GET' | 'POST';
  timeout?: number;
}

/** One gateway as the app speaks to it, made anew by `MGateway.getUXA` for every use. */
export interface GatewayObject {
  readonly _ip: string;
  readonly _mac: string;
  readonly _hwv: string;
  _at?: string;
  _token?: string;
  _gateway?: GatewayRecord;
  /** Milliseconds for the next system call on this object. */
  timeout?: number;
  /** Sends one request: a path ("/info") or a function name ("GetSI"). Calls back exactly once. */
  _executeRequest(target: string, params: Params | null, options: RequestOptions | null, done: Done): void;
  /** The K2+ speaks another dialect: `data` on success, else `error`. */
  executeRequestK2Plus(params: Params, done: (answer: { data?: Reply; error?: GatewayError }) => void): void;
  setRemoteUrl(url: string): void;
  setCloudAccess(on: boolean): void;
  executeCommandCravlon(device: DeviceInfo | null, command: DeviceCommand, done?: Done): void;
  addDevice(record: Params, done: Done): void;
  setDevice(id: string, record: Params, done: Done): void;
  getStates(handler: unknown, options: unknown, done: Done<StateMap>): void;
  getFiles(folder: string, done: Done): void;
  /** The second argument is a file of the phone. */
  setFile(name: string, file: string, done: Done): void;
}

/** How the devices of a family speak with their gateways, and what editors of tasks and rules must know of it. */
export interface Speech {
  /** Commands travel as a record with the device's gateway id; those of others as text. */
  takesRecords?: boolean;
  /** Triggers test a state; those of others wait for a telegram. Conditions of rules may leave them out all the same. */
  testsStates?: boolean | 'not in rules';
  /** Triggers of rules test a state, though those of tasks wait for a telegram. */
  testsStatesInRules?: boolean;
  /** States come as "STA", some of them coded as one text; others report events, which begin with the device's address. */
  tellsStates?: boolean | 'coded';
  /** How tasks name the device; by default by the first eight characters of its address. */
  storedAddress?(address: string, asked: AddressQuestion): string;
  /** Whether a task means this device, where the address doesn't tell. */
  isMeant?(wanted: Partial<DeviceInfo>, info: DeviceInfo): boolean;
  /** The telegrams for which rules listen, where rules store them in another form. */
  telegramsInRules?: {
    stored(telegram: string): string;
    isFrom(info: DeviceInfo, stored: string): boolean;
  };
  /** The range of a state, such as "0-3000", where products of one kind differ in it. */
  rangeOf?(state: string, info: Partial<DeviceInfo>): string | undefined;
  /** A command may be told to overrule the device's lock. */
  knowsPriority?: boolean;
  /** The alarm names the system beside the device's number. */
  isNamedInAlarm?: boolean;
  /** Takes seconds to tell its states. */
  isSlow?: boolean;
  /** Tells its state only when the gateway is made to ask it by radio, which takes long. */
  isAskedByRadio?: boolean;
  /** Whether lists of sensors have the device; by default they have all that tell something. */
  isSensor?(info: Partial<DeviceInfo>): boolean;
}
export interface AddressQuestion {
  info: Partial<DeviceInfo>;
  isKx: boolean;
  /** The kind of device that the address is compared with. */
  candidate?: string;
}

/** What a radio system or a LAN vendor adds to the gateway module: one row of `Systems`. All parts are optional. */
export interface GatewaySystem {
  speech?: Speech;
  /** Devices on the LAN of these types tell nothing by themselves: how many seconds old a state that is shown may be. */
  polled?: { types: readonly string[]; period: number };
  /** Turns a coded state message into named states. */
  _handleState?(info: DeviceInfo, message: StateMessage): StateMap;
  _handleUdpState?(info: DeviceInfo, message: StateMessage): StateMap;
  _resolveAddress?(data: unknown): string | { address: string } | undefined;
  learn?(gateway: GatewayObject, params: Params | null, done: Done): void;
  /**
   * The types under which gateways list what this system teaches in, where not its own. None, where their list doesn't tell
   * what the app must know of a device: such devices answer the next teach-in again.
   */
  listedAs?: readonly string[];
  delSensor?(gateway: GatewayObject, address: string, done: Done): void;
  forceDelSensor?(gateway: GatewayObject, address: string, done: Done): void;
  addGateway?(gateway: GatewayObject, hub: GatewayInfo, done: Done): void;
  updateGateway?(gateway: GatewayObject, hub: GatewayInfo, done: Done): void;
  deleteGateway?(gateway: GatewayObject, hub: GatewayInfo, done: Done): void;
  addDevice?(gateway: GatewayObject, device: ToldDevice, done: Done): void;
  updateDevice?(gateway: GatewayObject, device: ToldDevice, done: Done): void;
  setPassword?(gateway: GatewayObject, id: string, password: string, done: Done): void;
  executeCommandCravlon?(gateway: GatewayObject, device: DeviceInfo, command: DeviceCommand, done: Done): void;
  getStatesCravlon?(gateway: GatewayObject, device: DeviceInfo, done: Done<StateMap>): void;
  /** Operations that one family alone uses; the family gives them their types. */
  // biome-ignore lint/suspicious/noExplicitAny: see above.
  [operation: string]: any;
}

/** A datagram of a gateway, as the listeners hand it on. */
export interface StateMessage {
  type?: string;
  sid?: string;
  adr?: string;
  id?: string | number;
  state?: StateMap | string;
  data?: unknown;
  gateway?: number;
  _ver?: string;
  [field: string]: unknown;
}
export type MessageKind = 'STA' | 'EVT' | 'K2PLUS_MESSAGE' | (string & {});

export function gatewayError(code: string, message: string): GatewayError {
  return { code, msg: message, message };
}

/** Requests that never reached the gateway, or got no answer in time. */
export const NO_ANSWER = 'FFFFFF';

/** A lost answer is no refusal: then `isDone` looks whether the request was carried out. Gives the failure that is left. */
export async function unlessDone<E>(error: E, isDone: () => Promise<boolean>): Promise<E | null> {
  const isLost = Object(error).code === NO_ANSWER;
  return isLost && (await isDone().catch(() => false)) ? null : error;
}
