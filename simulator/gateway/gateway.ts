/** One simulated gateway: answers requests, keeps its records and reports the states of its devices. */
import type { HttpReply } from '../../shell/network';
import { accessHash } from '../../www/modules/gateway/hash';
import { newKeyPair, publicKeyOf, type Sealed, seal, sharedKey, unseal } from '../../www/modules/gateway/secure';
import { ACCESS_POINT, CODES, type Datagram, type FoundGateway, type WireReply } from '../../www/modules/gateway/wire';
import type { GatewayData } from '../household';
import type { Journal } from '../journal';
import type { Memory } from '../memory';
import { json, reply, type WebRequest } from '../web';
import { Automation } from './automation';
import type { SimulatedDevice } from './device';
import { formOf } from './forms';
import { functionNamed, pathNamed } from './functions';
import { fail, pause, Refusal } from './refusal';
import { newHomematicKey, newRadios } from './restoring';
import { findDevice, type Standing } from './standing';
import { FirmwareUpdate } from './updating';

export type Values = Record<string, unknown>;

/** What a gateway needs of the home around it. */
export interface Surroundings {
  /** Tells everyone in the network. Of a rule, whether it was turned on or off instead of run. */
  report(gateway: SimulatedGateway, datagram: Datagram, turned?: 'on' | 'off'): void;
  /** A device has told something, or was asked and has changed. */
  noted(gateway: SimulatedGateway, device: SimulatedDevice): void;
  /** A gateway has changed its network. */
  moved(gateway: SimulatedGateway): void;
  /** Whether this network lets it in. */
  canJoin(ssid: string, password: string): boolean;
  networks(): { ssid: string }[];
  /** All gateways of the home, the asking one among them. */
  others(): SimulatedGateway[];
  /** Has the cloud command a device behind it, for the gateway's owner. */
  commandCloud(gateway: SimulatedGateway, module: string, command: object): Promise<void>;
  /** Milliseconds that a restart, a teach-in or joining a network take. */
  readonly patience: number;
  readonly journal: Journal;
}

type RecordKind = 'dev' | 'gtw' | 'rle' | 'grp' | 'act';

export const FACTORY_PIN = '4861';
export const GREEN = '01';
const CLOUD_OFF = 0x40;
const MOVED_BY = 100;
const silence = (): Promise<never> => new Promise(() => {});
/** The K2+ comes with them. The others get theirs from the app. */
const SOUNDS = [1, 2, 3].map((number) => `public/alert${number}.mp3`);
/** What a locked gateway still does: tell about itself and its devices, carry out device commands, be unlocked. */
const ALLOWED_WHILE_LOCKED =
  /^(\/info|\/unlock|\/lock|\/pwd|\/scan|\/api\/.*|get\w+|send\w+|refreshsc|command|readstates|ingetstate|zwavepoll|zwavenodes|rulestates|rulecommand|runaction|taskcommand|nextruleid|savegroup|setalarmactive)$/;
/** What arms the alarm, or switches rules and tasks. From outside the owner has to allow it first. */
const SWITCHING = /^(rulecommand|taskcommand|savegroup|setalarmactive)$/;
const RUNNING = ['execute', 'run'];

export class SimulatedGateway {
  password: string | null = null;
  pin = FACTORY_PIN;
  isLocked = false;
  /** Switched off by hand. */
  isSilent = false;
  /** Restarts or joins a network; its light flashes. */
  isStarting = false;
  /** When it did so last, in milliseconds. */
  started = Date.now();
  /** The home's router has given it another address. */
  hasMoved = false;
  /** Does what it is asked, and its answers get lost. */
  losesAnswers = false;
  /** The colour of its light, as the app sends it. */
  light = GREEN;
  isInRecovery = false;
  /** Milliseconds before every answer. */
  delay = 0;
  isAccessPoint: boolean;
  wifi = '';
  /** As its owner has set it. */
  hasCloudAccess = true;
  settings: Values = { TZ: '21', LAT: '01F5', LONG: '0057', IV: { repeater: '0' } };
  radio: string;
  sid: string;
  /** The cloud's access token for links to its actions; none until one was asked for. */
  token: string | null = null;
  firmware: string;
  readonly update = new FirmwareUpdate();
  /** Runs its rules and tasks. */
  readonly automation = new Automation(this, (gateway, name, values) => functionNamed(name)?.(gateway, values));
  /** How often the EnOcean radio may still get another address. */
  remainingBaseAdrChanges = 10;
  radios = newRadios();
  /** Opens the radio traffic of its Homematic IP devices. */
  homematicKey = newHomematicKey();
  tasks: Values[] = [];
  /** The older alarm; without a PIN nobody has set it up. */
  alarm: { pin?: string; active?: boolean; delay?: number; guardsFrom?: number } = {};
  memory: Memory = {};
  /** The highest numbers that devices ever had here. */
  highest = { sid: 1000, dev: 0 };
  /** Devices that a reset has taken from it. */
  forgotten: Standing[] = [];
  /** Until when sirens sound, by their addresses. */
  sounding: Record<string, number> = {};
  /** When its automation last looked at the clock. */
  lastStrike = 0;
  readonly devices: SimulatedDevice[] = [];
  /** What is plugged into its USB ports: "enocean", "zigbee", "zwave". */
  readonly sticks = new Set(['enocean']);
  readonly files = new Map<string, string>();
  readonly records: Record<RecordKind, Map<string, unknown>> = {
    dev: new Map(),
    gtw: new Map(),
    rle: new Map(),
    grp: new Map(),
    act: new Map(),
  };
  /** Kinds of which it has ever kept a record. */
  readonly begun = new Set<RecordKind>();
  private readonly keys = newKeyPair();

  constructor(
    readonly about: GatewayData,
    readonly home: Surroundings,
  ) {
    this.isAccessPoint = !!about.isNew;
    this.radio = about.radio;
    this.sid = about.sid;
    this.firmware = about.firmware;
    if (about.hwv === 'EA') Object.assign(this.settings, { LAT: '1392', LONG: '0366' });
  }

  /** Takes requests and never answers. */
  get isAway(): boolean {
    return this.isSilent || this.isStarting;
  }
  /** It hears its devices, tells of them and runs its rules. */
  get isRunning(): boolean {
    return !this.isAway && !this.isInRecovery;
  }
  /** Those that the home's router may give it. */
  get addresses(): readonly [usual: string, other: string] {
    const { ip } = this.about;
    return [ip, ip.replace(/\d+$/, (last) => String(Number(last) + MOVED_BY))];
  }
  get ip(): string {
    return this.isAccessPoint ? ACCESS_POINT : this.addresses[this.hasMoved ? 1 : 0];
  }
  get accessPointName(): string {
    return `UXAGATEWAY-${this.about.mac.replaceAll('-', '').slice(-6)}`;
  }
  /** Without a password it lets nobody in from outside, and one that is off isn't there. */
  get isAtCloud(): boolean {
    return this.hasCloudAccess && !!this.password && !this.isAway;
  }
  /** Bit 64 is set while cloud access is off. */
  get cfg(): string {
    return (this.isAtCloud ? 0 : CLOUD_OFF).toString(16).padStart(2, '0');
  }

  /** Its answer to the app's search. */
  found(): FoundGateway {
    const { mac, hwv, name } = this.about;
    const router = this.isAccessPoint ? this.ip : '10.23.42.1';
    return {
      MAC: mac,
      IP: this.ip,
      GW: router,
      HWV: hwv,
      NAME: name,
      VER: this.firmware,
      SN: mac.slice(-5),
      VID: '01',
      DNS: router,
    };
  }

  async answer(request: WebRequest): Promise<HttpReply> {
    if (this.delay) await pause(this.delay);
    if (this.isAway) return silence();
    const reply = await this.replyTo(request);
    return this.losesAnswers ? silence() : reply;
  }
  private async replyTo(request: WebRequest): Promise<HttpReply> {
    const { at = null, ...query } = Object.fromEntries(request.query);
    const form = formOf(this.about.hwv, request);
    try {
      if (request.path.startsWith('/secure/')) return json({ XC_SUC: await this.answerSecurely(request) });
      if (request.path.startsWith('/file/')) return this.answerFile(request, at);
      const values = request.body ? parse(request.body) : Object.keys(query).length ? query : null;
      if (request.url.hostname !== this.ip) this.checkSwitching(values);
      return form.accept(await this.carryOut(request.path, request.method, values, at));
    } catch (error) {
      if (!(error instanceof Refusal)) throw error;
      return form.refuse(error);
    }
  }

  async carryOut(path: string, method: string, values: Values | null, at: unknown): Promise<unknown> {
    const { XC_FNC, ...parameters } = values ?? {};
    const name = (path === '/cmd' ? String(XC_FNC ?? '') : path).toLowerCase();
    if (name !== '/scan') this.checkAccess(at);
    if (this.isInRecovery && !['/info', '/restart'].includes(name)) throw new Refusal(CODES.invalid, 'invalid request');
    const isReading = method === 'GET' && name.startsWith('/data/');
    if (this.isLocked && !isReading && !ALLOWED_WHILE_LOCKED.test(name))
      throw new Refusal(CODES.locked, 'gateway locked');
    const [, kind, id = ''] = /^\/data\/(\w+)\/([^/]*)$/.exec(path) ?? [];
    if (kind) return this.keep(kind as RecordKind, id, method, values);
    const run = path === '/cmd' ? functionNamed(name) : pathNamed(name);
    if (!run) throw new Refusal(CODES.invalid, 'invalid request');
    return run(this, parameters);
  }

  private checkAccess(at: unknown): void {
    if (this.password && at !== accessHash(this.password)) throw new Refusal(CODES.password, 'access denied');
  }

  /** Gateways of the older generation have no such setting. */
  private checkSwitching(values: Values | null): void {
    const { XC_FNC, command } = values ?? {};
    const isSwitching = SWITCHING.test(String(XC_FNC).toLowerCase()) && !RUNNING.includes(String(command));
    if (isSwitching && this.settings.rcs !== 1 && !/^E\d/.test(this.about.hwv))
      throw new Refusal(CODES.invalid, 'cloud activation is off');
  }

  /** Records by kind. Posting nothing removes one, posting without an id makes a new one. */
  private keep(kind: RecordKind, id: string, method: string, record: Values | null): unknown {
    const records = this.records[kind];
    if (!records) throw new Refusal(CODES.invalid, 'invalid request');
    if (method === 'GET') return records.get(id) ?? fail(CODES.noFile, 'not found');
    const key = id || this.nextId(kind);
    if (kind === 'dev') {
      this.highest.dev = Math.max(this.highest.dev, Number(key) || 0);
      this.drive(key, record);
    }
    if (!record) {
      records.delete(id);
      return {};
    }
    this.begun.add(kind);
    records.set(key, record);
    if (kind === 'rle') this.automation.take(record);
    return { id: key };
  }
  /** A device on the LAN whose record was posted is driven from then on, until the record is removed. */
  private drive(id: string, record: Values | null): void {
    const known = this.devices.findIndex(({ about }) => about.id === id);
    const address = String(record?.address ?? this.devices[known]?.about.address ?? '');
    const told = record && { ...record, address };
    const changed = record?.mod ? [findDevice(this, { type: '', sid: '', ...record, address, id })] : [];
    if (known < 0) this.devices.push(...changed);
    else if (told) Object.assign(this.devices[known]!.about, told);
    else this.devices.splice(known, 1);
  }
  nextId(kind: RecordKind): string {
    // Secondary gateways are registered under numbers that the app chooses, hubs of other vendors get theirs here.
    let id = kind === 'gtw' ? 100 : 1;
    // What names a deleted device must not mean the next one.
    if (kind === 'dev') id = this.highest.dev + 1;
    while (this.records[kind].has(String(id))) id++;
    return String(id);
  }
  /** The number of a new device, which no other one had. */
  nextSid(): string {
    do this.highest.sid++;
    while (this.devices.some(({ about }) => about.sid === String(this.highest.sid)));
    return String(this.highest.sid);
  }
  /** The device may bring its number along. */
  add(device: SimulatedDevice): void {
    this.highest.sid = Math.max(this.highest.sid, Number(device.about.sid) || 0);
    this.devices.push(device);
  }

  private answerFile({ method, path, body }: WebRequest, at: unknown): HttpReply {
    this.checkAccess(at);
    const name = path.slice('/file/'.length);
    if (method !== 'GET') {
      if (this.isLocked) throw new Refusal(CODES.locked, 'gateway locked');
      this.files.set(name, body);
      return json({ XC_SUC: {} });
    }
    const content = this.files.get(name);
    if (content !== undefined) return reply(content, 'application/json');
    const sounds = this.about.hwv === 'EA' ? SOUNDS : [];
    const below = [...sounds, ...this.files.keys()].filter((file) => file.startsWith(name));
    if (below.length || !name || name.endsWith('/')) return json({ XC_SUC: below });
    throw new Refusal(CODES.noFile, 'failed to open file: not found');
  }

  /** The older generation has no secure interface. */
  private async answerSecurely({ url, path, body }: WebRequest): Promise<unknown> {
    if (/^E\d/.test(this.about.hwv)) throw new Refusal(CODES.invalid, 'invalid request');
    const keys = await this.keys;
    if (path === '/secure/key') return { key: await publicKeyOf(keys) };
    const { key: peer, ...sealed } = JSON.parse(body) as Sealed & { key: string };
    const hash = this.password ? accessHash(this.password) : '';
    const key = await sharedKey(keys, peer, hash);
    const asked = await unseal(key, sealed).catch(() => fail(CODES.password, 'access denied'));
    const carryOut = async (): Promise<unknown> => {
      if (url.hostname !== this.ip) this.checkSwitching(asked.data);
      return { XC_SUC: await this.carryOut(asked.path, 'POST', asked.data, hash) };
    };
    return seal(key, await carryOut().catch(refused));
  }

  deviceBy(test: (device: SimulatedDevice) => boolean): SimulatedDevice {
    return this.devices.find(test) ?? fail(CODES.noAnswer, 'device does not answer');
  }
  report(device: SimulatedDevice): void {
    const message = device.message();
    if (message) this.home.report(this, message);
    this.home.noted(this, device);
    this.automation.reported(device);
  }

  /** Away for a while, as after a restart. */
  async rest(): Promise<void> {
    this.isStarting = true;
    await pause(this.home.patience);
    this.isStarting = false;
    this.started = Date.now();
  }
  async join(ssid: string, password: string): Promise<void> {
    await this.rest();
    this.isAccessPoint = !this.home.canJoin(ssid, password);
    this.wifi = this.isAccessPoint ? '' : ssid;
    this.home.moved(this);
  }
}

function parse(body: string): Values {
  try {
    return JSON.parse(body);
  } catch {
    return fail(CODES.invalid, 'invalid request');
  }
}

function refused(error: unknown): WireReply {
  if (!(error instanceof Refusal)) throw error;
  return { XC_ERR: { code: error.code, msg: error.message } };
}
