/** The user's account at the maker: signing in and out, and what the app keeps of it. */
import { SystemData } from '../../../modules/systemdata';
import { calledBack } from '../../core/async';
import { BASE64 } from '../../core/base64';
import { CFG } from '../../core/config';
import type { RequestFailure } from '../../core/operations';
import { credentials, fittingStorage, runStorage } from '../../core/storage';
import type { TextKey } from '../../texts/keys';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { registerSids } from './gateways';
import { MLegacyWebserviceHandler } from './legacy';
import type { AccountRecord } from './records';
import { registeredSids } from './sids';
import { MWebserviceHandler, service } from './webservice';

export type { AccountRecord };
export { MLegacyWebserviceHandler, MWebserviceHandler, registeredSids, registerSids };
export interface LoginCallbacks {
  success?: (record: AccountRecord) => void;
  failure?: (failure: RequestFailure) => void;
}
interface Login {
  auth: string;
  staysLoggedIn: boolean;
  silent: boolean;
  /** The user has just given the password. */
  isTyped?: boolean;
}

const SCHEME = 'Basic ';
/** The account's menu opens without the password. */
const FREE = 'accountAuthenticated';
/** The overlay has faded out by then. */
const NOTICE_DELAY = 500;

/** What the service says, and what the user reads. */
const ERRORS: [part: string, key: TextKey][] = [
  ['Bad credentials', 'login_fail'],
  ['User is disabled', 'login_fail_inactive'],
];

export class MAccountHandler {
  loginWithCredentials(
    mail: string,
    password: string,
    staysLoggedIn: boolean,
    callbacks: LoginCallbacks = {},
    silent = false,
  ): void {
    const auth = SCHEME + this.b64EncodeUnicode(`${mail}:${password}`);
    this.login({ auth, staysLoggedIn, silent, isTyped: true }, callbacks);
  }
  loginWithAuth(auth: string, staysLoggedIn: boolean, callbacks: LoginCallbacks = {}, silent = false): void {
    this.login({ auth, staysLoggedIn, silent }, callbacks);
  }

  private login(login: Login, { success, failure }: LoginCallbacks): void {
    const { auth, silent } = login;
    const before = this.getAuth();
    const work = silent ? ask(auth) : busy(text('login'), () => ask(auth));
    calledBack<AccountRecord, RequestFailure>(work, (error, record) => {
      if (error || !record) {
        failure?.(error as RequestFailure);
        if (!silent) setTimeout(() => MNoty.info(this._resolveErrorMessage(error)), NOTICE_DELAY);
        return;
      }
      // Who has signed out while the stored login was checked stays signed out.
      if (auth !== before || auth === this.getAuth()) this.store(login, record, auth !== before);
      registerSids();
      success?.(record);
    });
  }

  private store(
    { auth, staysLoggedIn, isTyped }: Login,
    { name, surname, account }: AccountRecord,
    isNew: boolean,
  ): void {
    const isOther = loginOf(auth)?.mail !== this.getMail();
    if (isOther) registeredSids.clear();
    const data = {
      accountAuth: auth,
      accountUsername: name && surname ? `${name} ${surname}` : name,
      accountEmail: account ?? loginOf(auth)?.mail,
    };
    for (const [key, value] of Object.entries(data)) fittingStorage.setItem(key, value ?? '', staysLoggedIn);
    // The user may have switched it off; only a password that was typed switches it on again.
    if (isTyped || isNew) {
      // At a check it opens for this run; what the user has chosen for good stays.
      if (isOther || !staysLoggedIn) fittingStorage.setItem(FREE, 'true', staysLoggedIn);
      else if (!this.getAccountAuth()) runStorage.setItem(FREE, 'true');
    }
    this.updateCloudServicesPassword();
  }

  /** Only asks whether the login is valid, and stores nothing. */
  checkCredentials(
    auth: string | null,
    callback: (failure: RequestFailure | null, record?: AccountRecord | null, message?: Child) => void,
  ): void {
    calledBack<AccountRecord, RequestFailure>(ask(auth), (failure, record) => {
      if (failure) return callback(failure, null, this._resolveErrorMessage(failure));
      this.updateCloudServicesPassword();
      callback(null, record);
    });
  }

  getPrivacy(callback: (failure: RequestFailure | null, privacy?: boolean, message?: Child) => void): void {
    this.checkCredentials(this.getAuth(), (failure, record, message) => callback(failure, record?.privacy, message));
  }
  /** A failure has been shown to the user when the callback gets it. */
  setPrivacy(choice: boolean, callback?: (failure?: RequestFailure) => void): void {
    const failed = (failure: RequestFailure): void => {
      MNoty.info(text('t_error_account_privacysettings'), 9000);
      callback?.(failure);
    };
    service().setPrivacy(choice, failed, () => callback?.());
  }

  logout(): void {
    for (const key of ['accountAuth', 'accountUsername', FREE]) fittingStorage.removeItem(key);
    registeredSids.clear();
    // The cloud's stand-in among the gateways has the password too; the next login gives it back.
    for (const record of SystemData.getGateways(({ info }) => info.sys === 'cloudservice')) {
      const { password: _password, ...info } = record.info;
      SystemData.saveGateway({ ...record, info });
    }
  }

  getAuth = (): string | null => fittingStorage.getItem('accountAuth');
  getMail = (): string | null => loginOf(this.getAuth())?.mail ?? null;
  getPassword = (): string | null => loginOf(this.getAuth())?.password ?? null;
  getUsername = (): string | null => fittingStorage.getItem('accountUsername');
  /** "true" when the account menu opens without the password. */
  getAccountAuth = (): string | null => fittingStorage.getItem(FREE);
  /** A login for this run comes before one that lasts, and must not be made to last by its next check. */
  isPermanentlyLoggedIn = (): boolean => !!credentials.get('accountAuth') && !runStorage.getItem('accountAuth');

  b64EncodeUnicode = (plain: string): string => BASE64.encode(plain);
  b64DecodeUnicode = (encoded: string): string => BASE64.decode(encoded);

  /** The cloud's stand-in among the gateways signs in as the account does. */
  updateCloudServicesPassword(): void {
    const login = loginOf(this.getAuth());
    if (!login) return;
    const { mail: username, password } = login;
    for (const record of SystemData.getGateways(({ info }) => info.sys === 'cloudservice')) {
      if (record.info.username === username && record.info.password === password) continue;
      SystemData.saveGateway({ ...record, info: { ...record.info, username, password } });
    }
  }

  _resolveErrorMessage(failure?: RequestFailure | null): Child {
    if (!failure?.status) return text('login_fail_inet');
    try {
      const { error, error_code } = JSON.parse(failure.responseText);
      const known = ERRORS.find(([part]) => error.includes(part));
      return known ? text(known[1]) : `${error}(${error_code})`;
    } catch {
      return text('unknown_error');
    }
  }
}

function ask(auth: string | null): Promise<AccountRecord> {
  return new Promise((resolve, reject) => {
    const success = (_none: null, record: AccountRecord): void => resolve(record);
    if (CFG.defaults.hasLegacyWebserviceApi) new MLegacyWebserviceHandler(auth).login(reject, success);
    else new MWebserviceHandler(auth).getUserData(reject, success);
  });
}

function loginOf(auth: string | null): { mail: string; password: string } | null {
  if (!auth) return null;
  const login = BASE64.decode(auth.slice(SCHEME.length));
  const colon = login.indexOf(':');
  return { mail: login.slice(0, colon), password: login.slice(colon + 1) };
}
