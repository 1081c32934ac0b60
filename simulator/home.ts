/** The simulated home: gateways with their devices, and the web services that the app uses, in one private network. */
import type { HttpReply } from '../shell/network';
import { isAlarmRule } from '../www/modules/gateway/records';
import { ACCESS_POINT, type Datagram, PORTS } from '../www/modules/gateway/wire';
import { gatewayIndex } from './config';
import { controlPage } from './control';
import { DEVICES } from './families';
import { SimulatedDevice } from './gateway/device';
import { families } from './gateway/family';
import { SimulatedGateway, type Surroundings } from './gateway/gateway';
import { GATEWAYS, type GatewayKey, HOME_WIFI } from './household';
import { Journal } from './journal';
import type { Memory } from './memory';
import { HomeNetwork } from './network';
import { type AppRecords, NO_RECORDS } from './recognising';
import { addServices } from './services';
import type { Services } from './services/state';
import type { WebHandler, WebRequest } from './web';

type Phone = HomeNetwork & {
  /** What its app has stored, where this computer can see it. */
  app: AppRecords;
};

/** Another phone of the family, in the same home. */
class OtherPhone extends HomeNetwork {
  app = NO_RECORDS;
  constructor(private readonly home: Home) {
    super(SECOND_PHONE, home);
  }
  joinWifi(ssid: string, password: string): Promise<void> {
    return this.home.joinWifi(ssid, password, this);
  }
}

/** The own network of a new device that is no gateway. There it is reached at the same address as they are. */
interface AccessPoint {
  ssid: string;
  password: string;
  /** What the user has to type. */
  about: readonly { label: string; text: string }[];
  answer: WebHandler;
}

interface HomeOptions {
  /** The gateways already know their roles, as the stored configuration of this home says. */
  isFurnished?: boolean;
  /** Milliseconds that a gateway needs to restart, to learn or to join a network; tests take less. */
  patience?: number;
}

const RULE_WORDS = { on: 'switched on', off: 'switched off', run: 'has run' };
const ALARM_WORDS = { on: 'armed', off: 'disarmed', run: 'has gone off' };

const SECOND_PHONE = '10.23.42.3';
const PATIENCE = 6000;
const NETWORKS = [{ ssid: HOME_WIFI.ssid }, { ssid: 'Neighbour & Sons' }, { ssid: 'Café' }];

export class Home extends HomeNetwork implements Surroundings {
  readonly gateways = {} as Record<GatewayKey, SimulatedGateway>;
  readonly patience: number;
  /** The web services' accounts and files. */
  readonly services: Services;
  readonly phones: readonly Phone[] = [this, new OtherPhone(this)];
  readonly accessPoints: AccessPoint[] = [];
  memory: Memory = {};
  /** What hubs, fans and speakers on the LAN remember, by name. */
  readonly peers: Record<string, object> = {};
  readonly journal = new Journal();
  app = NO_RECORDS;
  /** To be called once the home stands as it was kept: gateways and services begin to watch the time. */
  readonly resumed: (() => void)[] = [];
  private readonly watchers = new Set<(port: number, text: string) => void>();

  constructor({ patience = PATIENCE, isFurnished = false }: HomeOptions = {}) {
    super();
    this.patience = patience;
    for (const [key, about] of Object.entries(GATEWAYS) as [GatewayKey, (typeof GATEWAYS)[GatewayKey]][]) {
      const gateway = new SimulatedGateway(about, this);
      this.gateways[key] = gateway;
      this.resumed.push(() => gateway.automation.resume());
      for (const ip of gateway.addresses) {
        this.addHost(ip, (request) => this.reach(gateway.ip === ip ? gateway : undefined, request));
        this.addWebSocket(ip, (_url, events, wifi) => {
          if (gateway.ip !== ip || gateway.isAway || !this.isInReach(gateway, wifi))
            throw new Error(`nobody is at ${ip}`);
          return gateway.update.listen(events);
        });
      }
    }
    for (const { name, room, gateway, info, states, reaction } of DEVICES) {
      const { sid, ...told } = info;
      // Those on the LAN are known by their records instead.
      const isOnLan = !!info.mod && !!info.id;
      const own = { name, place: room, sid: isOnLan ? '' : String(sid), isIp: info._ver === 'k2+' };
      const about = { type: '', address: '', ...told, ...own };
      this.gateways[gateway].devices.push(new SimulatedDevice(about, { ...states }, reaction));
      if (isOnLan) this.gateways[gateway].records.dev.set(String(info.id), { ...told, name });
    }
    this.addHost(ACCESS_POINT, (request) => {
      const own = this.accessPoints.find(({ ssid }) => ssid === request.wifi);
      return own ? own.answer(request) : this.reach(this.accessPoint(request), request);
    });
    this.addListener(PORTS.search, (_question, answer, wifi) => {
      for (const gateway of this.others()) {
        if (gateway.isAway || !this.isInReach(gateway, wifi)) continue;
        answer(JSON.stringify({ kind: 'FOUND', message: gateway.found() } satisfies Datagram), gateway.ip);
      }
    });
    this.addHost('home.sim', controlPage(this));
    this.services = addServices(this);
    for (const { furnish } of families.all()) furnish?.(this);
    if (isFurnished) this.assignRoles();
  }

  private assignRoles(): void {
    for (const [key, { about, files }] of Object.entries(this.gateways)) {
      if (!about.role) continue;
      files.set('config/nubra/config.json', JSON.stringify({ type: about.role }));
      if (about.role === 'primary') continue;
      const entry = { type: 'uxa', address: about.ip, legacy: false, mac: about.mac };
      this.gateways.home.records.gtw.set(String(gatewayIndex(key as GatewayKey)), entry);
    }
  }

  /** Gives a hub or device its memory back, to be changed in place: plain data, which is kept with the home. */
  keep<T extends object>(name: string, thing: T): T {
    this.peers[name] = thing;
    return thing;
  }
  others(): SimulatedGateway[] {
    return Object.values(this.gateways);
  }
  /** A gateway that runs a network of its own is alone in it with the phone: neither hears of the home meanwhile. */
  private isInReach(gateway: SimulatedGateway, wifi: string | undefined): boolean {
    return wifi === (gateway.isAccessPoint ? gateway.accessPointName : HOME_WIFI.ssid);
  }
  /** All of them have the same address: the phone reaches the one whose network it is in. */
  private accessPoint({ wifi }: WebRequest): SimulatedGateway | undefined {
    return this.others().find((gateway) => gateway.isAccessPoint && this.isInReach(gateway, wifi));
  }
  private async reach(gateway: SimulatedGateway | undefined, request: WebRequest): Promise<HttpReply> {
    if (!gateway || !this.isInReach(gateway, request.wifi)) throw new Error(`nobody is at ${request.url.hostname}`);
    return gateway.answer(request);
  }

  async commandCloud({ sid, hasCloudAccess }: SimulatedGateway, module: string, command: object): Promise<void> {
    if (!hasCloudAccess) throw new Error('cloud access is off');
    const account = this.services.sids.get(sid) ?? this.services.accounts[0];
    if (!account) throw new Error('the gateway belongs to no account');
    const { mail, password } = account;
    const authorization = `Basic ${btoa(`${mail}:${password}`)}`;
    const body = new TextEncoder().encode(JSON.stringify(command));
    const url = `https://cloud.sim/eapi/v1/${module}/command`;
    const request = { method: 'POST', url, headers: { authorization }, body, allowRedirect: false };
    const { XC_ERR } = JSON.parse(new TextDecoder().decode((await this.http(request)).body));
    if (XC_ERR) throw new Error(XC_ERR.msg);
  }

  noted(gateway: SimulatedGateway, device: SimulatedDevice): void {
    // A lamp that tells nothing is still seen to go on. A device that only confirms a command has nothing to tell.
    const states = { ...device.seen, ...device.latest };
    if (Object.keys(states).length) this.journal.add({ gateway, device, states });
  }
  report(gateway: SimulatedGateway, datagram: Datagram, turned?: 'on' | 'off'): void {
    if (datagram.kind === 'RULE') this.noteRule(gateway, Object(datagram.message).id, turned);
    if (!gateway.isRunning) return;
    const port = datagram.kind === 'K2PLUS_MESSAGE' ? PORTS.events : PORTS.states;
    const text = JSON.stringify(datagram);
    for (const phone of this.phones)
      if (this.isInReach(gateway, phone.phoneWifi)) phone.tell(port, text, { address: gateway.ip, port });
    if (this.isInReach(gateway, this.phoneWifi)) for (const watcher of this.watchers) watcher(port, text);
  }
  private noteRule(gateway: SimulatedGateway, id: unknown, turned: 'on' | 'off' | 'run' = 'run'): void {
    const { name } = Object(gateway.records.rle.get(String(id))) as { name?: string };
    const what = (isAlarmRule(id) ? ALARM_WORDS : RULE_WORDS)[turned];
    if (name) this.journal.add({ gateway, rule: name, what });
  }
  /** Sees every report, as on real sockets. */
  watch(watcher: (port: number, text: string) => void): () => void {
    this.watchers.add(watcher);
    return () => this.watchers.delete(watcher);
  }

  /** A phone falls back into the home's network when the one that it is in goes. */
  moved(gateway: SimulatedGateway): void {
    if (gateway.isAccessPoint) return;
    for (const phone of this.phones) if (phone.phoneWifi === gateway.accessPointName) phone.phoneWifi = HOME_WIFI.ssid;
  }
  canJoin(ssid: string, password: string): boolean {
    return ssid === HOME_WIFI.ssid && password === HOME_WIFI.password;
  }
  networks(): { ssid: string }[] {
    return NETWORKS;
  }

  /** Takes a phone into another network: the home's, the open one of a new gateway, or another device's own. */
  async joinWifi(ssid: string, password: string, phone: HomeNetwork = this): Promise<void> {
    const own = this.accessPoints.find((one) => one.ssid === ssid);
    const isOpen = this.others().some((gateway) => gateway.isAccessPoint && gateway.accessPointName === ssid);
    if (!isOpen && !own && ssid !== HOME_WIFI.ssid) throw new Error(`There is no network "${ssid}" here.`);
    if (!isOpen && !(own ? own.password === password : this.canJoin(ssid, password)))
      throw new Error('The network does not take this password.');
    phone.phoneWifi = ssid;
  }
}

export function createHome(options?: HomeOptions): Home {
  return new Home(options);
}
