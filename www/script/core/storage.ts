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

/** Lasts until it is removed. */
class KeyValueStorage {
  getItem(key: StoredKey): string | null {
    return globalThis.localStorage?.getItem(key) ?? null;
  }
  /** A stored text that is not JSON counts as missing: one damaged entry must not stop the app. */
  getJson<T>(key: StoredKey): T | null {
    const text = this.getItem(key);
    if (text === null) return null;
    try {
      return JSON.parse(text) as T;
    } catch {
      return null;
    }
  }
  setItem(key: StoredKey, value: unknown): void {
    globalThis.localStorage?.setItem(key, String(value));
  }
  setJson(key: StoredKey, value: unknown): void {
    globalThis.localStorage?.setItem(key, JSON.stringify(value));
  }
  removeItem(key: StoredKey): void {
    globalThis.localStorage?.removeItem(key);
  }
}

export const storage = new KeyValueStorage();

/**
 * Lasts until the app ends, also when the page is loaded again: the host keeps it. Browsers write what they hold for a
 * tab to the disk, and this has the account's password.
 */
class RunStorage {
  private entries = new Map<string, string>();

  load(entries: Record<string, string>): void {
    this.entries = new Map(Object.entries(entries));
  }
  getItem(key: string): string | null {
    return this.entries.get(key) ?? null;
  }
  setItem(key: string, value: string): void {
    this.entries.set(key, value);
    XC.callHost('credentials', 'hold', { key, value });
  }
  removeItem(key: string): void {
    if (this.entries.delete(key)) XC.callHost('credentials', 'hold', { key });
  }
}

export const runStorage = new RunStorage();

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
    runStorage.load((reply.ofRun ?? {}) as Record<string, string>);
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
    if (lasting) {
      runStorage.removeItem(key);
      credentials.set(key, value);
    } else {
      credentials.remove(key);
      runStorage.setItem(key, value);
    }
  },
  removeItem(key: string): void {
    runStorage.removeItem(key);
    credentials.remove(key);
  },
};
