/** The two places where the app keeps data: plain key-value storage, and the platform's protected credentials. */
import { XC } from './host';

/** Keys of the plain storage that a factory reset removes. Only older versions have written those of the last line. */
export const RESET_KEYS = [
  ...['system', 'scenes', 'eulaAccepted', 'theme', 'language', 'weatherData', 'delayedUpdates', 'isInRemote'],
  ...['errorLog', 'viewedBackupInfo', 'push_device_uuid', 'pct14_data', 'auto_use_cloud_access'],
  ...['multiGatewayActivated', 'multi_gateway_configs', 'showMultiGatewayOnInit'],
] as const;
/** Those that outlast it. */
const LASTING_KEYS = [
  ...['sgroups', 'weatherLocation', 'weatherCity', 'whatsnew', 'confirmedAlarmHint', 'dont_show_somfy_hint'],
  ...['registered_sids', 'gatewayIds', 'deletedRecords', 'separateHomes', 'unfinishedRestore'],
  ...['alarmActivationDelayStart', 'alarmActivationOf', 'requestLog', 'app_init'],
] as const;
/** What belongs to the account login. Older versions kept it in the plain storage. */
const ACCOUNT = ['accountAuth', 'accountUsername', 'accountEmail', 'accountAuthenticated'] as const;
export type StoredKey = (typeof RESET_KEYS)[number] | (typeof LASTING_KEYS)[number] | (typeof ACCOUNT)[number];

class KeyValueStorage<Key extends string = string> {
  constructor(private readonly area: () => Storage | undefined) {}

  getItem(key: Key): string | null {
    return this.area()?.getItem(key) ?? null;
  }
  /** A stored text that is not JSON counts as missing: one damaged entry must not stop the app. */
  getJson<T>(key: Key): T | null {
    const text = this.getItem(key);
    if (text === null) return null;
    try {
      return JSON.parse(text) as T;
    } catch {
      return null;
    }
  }
  setItem(key: Key, value: unknown): void {
    this.area()?.setItem(key, String(value));
  }
  setJson(key: Key, value: unknown): void {
    this.area()?.setItem(key, JSON.stringify(value));
  }
  removeItem(key: Key): void {
    this.area()?.removeItem(key);
  }
}

/** Lasts until it is removed. */
export const storage = new KeyValueStorage<StoredKey>(() => globalThis.localStorage);
/** Lasts until the app ends. */
export const runStorage = new KeyValueStorage(() => globalThis.sessionStorage);

/**
 * Passwords, access hashes, tokens and the account login. They are read once at start, so that readers need not wait,
 * and every change goes to the host at once.
 */
class CredentialStore {
  private entries = new Map<string, string>();

  async load(): Promise<void> {
    if (!XC.type) return;
    const reply = await XC.ask('credentials', 'load');
    this.entries = new Map(Object.entries((reply.entries ?? {}) as Record<string, string>));
    // The app was open in another window before.
    for (const [key, value] of Object.entries(reply.ofRun ?? {})) runStorage.setItem(key, value);
    for (const key of ACCOUNT) this.takeOver(key);
  }
  private takeOver(key: StoredKey): void {
    const plain = storage.getItem(key);
    if (plain === null) return;
    if (plain && !this.entries.has(key)) this.set(key, plain);
    storage.removeItem(key);
  }
  get(key: string): string | null {
    return this.entries.get(key) ?? null;
  }
  set(key: string, value: string): void {
    if (this.entries.get(key) === value) return;
    this.entries.set(key, value);
    XC.callHost('credentials', 'write', { key, value });
  }
  remove(key: string): void {
    if (!this.entries.delete(key)) return;
    XC.callHost('credentials', 'remove', { key });
  }
  keys(): string[] {
    return [...this.entries.keys()];
  }
}

export const credentials = new CredentialStore();

/** Changes that can't be written so far, or a damaged file that the host has set aside. */
const NOTICES = ['unsaved', 'storage', 'credentials'] as const;
type RecordsNotice = (typeof NOTICES)[number];

/** Passes on what the host has to say about the records, now and later. */
export function watchRecords(tell: (notice: RecordsNotice) => void): void {
  XC.callHost('records', 'watch', undefined, (reply) => {
    const notice = NOTICES.find((name) => name === reply?.notice);
    if (notice) tell(notice);
  });
}

/** Account data, in one place only: for one run when the user does not stay logged in, else with the credentials. */
export const fittingStorage = {
  getItem(key: string): string | null {
    return runStorage.getItem(key) || credentials.get(key);
  },
  setItem(key: string, value: string, lasting: boolean): void {
    XC.callHost('credentials', 'hold', lasting ? { key } : { key, value });
    if (lasting) {
      runStorage.removeItem(key);
      credentials.set(key, value);
    } else {
      credentials.remove(key);
      runStorage.setItem(key, value);
    }
  },
  removeItem(key: string): void {
    XC.callHost('credentials', 'hold', { key });
    runStorage.removeItem(key);
    credentials.remove(key);
  },
};
