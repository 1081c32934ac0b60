/** What the simulated web services keep. */
import { loginOf, type WebRequest } from '../web';
import { cloudDevices } from './cloud-devices';

export interface PushEndpoint {
  id: string;
  uuid: string;
  name: string;
  pushid: string;
  type: string;
}
interface Backup {
  id: number;
  name: string;
  backupDate: string;
  info: string;
  hwv: string;
  data: string;
}

export class Account {
  privacy = false;
  readonly endpoints: PushEndpoint[] = [];
  readonly backups: Backup[] = [];
  /** Texts by path, the folder first: "config/Home". Both forms of the service read the same configurations. */
  readonly files = new Map<string, string>();
  /** The outside clouds that the account is linked to. Some of these take no new users any more. */
  readonly connections = new Set(['hue', 'netatmo', 'nuki', 'ivideon', 'lightify', 'nest', 'somfy']);
  /** For which the weather's cloud is asked, by name. */
  readonly places = new Set<string>();
  /** What was exported for voice assistants, by kind. */
  readonly exports = new Map<string, unknown>();

  constructor(
    readonly mail: string,
    readonly password: string,
    readonly name: string,
    readonly surname: string,
  ) {}

  /** What a login is answered. */
  about(): Record<string, unknown> {
    const { mail: account, name, surname, privacy } = this;
    return { account, name, surname, privacy };
  }
}

export class Services {
  /** Devices behind the outside clouds, by module. */
  readonly cloud = cloudDevices();
  /** The home's control page names the first account. */
  readonly accounts: Account[] = [new Account('home@example.com', 'home', 'Alex', 'Home')];
  /** The ids of gateways that an account has registered with the cloud. */
  readonly sids = new Map<string, Account>();
  lastId = 0;

  nextId(): number {
    return ++this.lastId;
  }
  /** Whose login the request carries. */
  accountOf(request: WebRequest): Account | undefined {
    return this.find(loginOf(request));
  }
  /** By mail address, a colon and the password. */
  find(login: string): Account | undefined {
    return this.accounts.find(({ mail, password }) => login === `${mail}:${password}`);
  }
  /** False when the address is taken. */
  register(mail: string, password: string, name: string, surname = ''): boolean {
    if (this.accounts.some((account) => account.mail === mail)) return false;
    this.accounts.push(new Account(mail, password, name, surname));
    return true;
  }
  remove(account: Account): void {
    this.accounts.splice(this.accounts.indexOf(account), 1);
    for (const [sid, owner] of this.sids) if (owner === account) this.sids.delete(sid);
  }
}
