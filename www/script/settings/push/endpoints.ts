/** The endpoints that the account service keeps: one for each phone that gets push messages. */
import { Push } from '../../../modules/push';
import { inTime, promised } from '../../core/async';
import { CFG } from '../../core/config';
import { storage } from '../../core/storage';
import { MLegacyWebserviceHandler, MWebserviceHandler } from '../../services/account';
import { orMade } from '../../services/account/client';
import { MPushHandler, PUSH_DEVICE_KEY, type PushDevice } from '../../services/account/push';
import { service } from '../../services/account/webservice';
import { text } from '../../ui/markup';

const HIGHEST_NUMBER = 99;
const TOKEN_TIME = 20_000;

type Answer<R> = (error: unknown, result?: R) => void;
type Callbacks<R> = [failure: (error?: unknown) => void, success: (none: null, result?: R) => void];
const outcomes = <R>(done: Answer<R>): Callbacks<R> => [
  (error) => done(error ?? true),
  (_none, result) => done(null, result),
];
const answer = <R = unknown>(call: (...callbacks: Callbacks<R>) => void): Promise<R> =>
  promised<R>((done) => call(...outcomes(done)));

/** An endpoint without an id is nobody's own: this phone may not be registered either. */
export const isOwn = ({ uuid }: PushDevice): boolean => !!uuid && uuid === storage.getItem(PUSH_DEVICE_KEY);
export const titleOf = (endpoint: PushDevice): string =>
  endpoint.name + (isOwn(endpoint) ? ` (${text('your_device')})` : '');

export const isNameTaken = (name: string, endpoints: PushDevice[]): boolean =>
  endpoints.some((endpoint) => endpoint.name?.toLowerCase() === name.toLowerCase());

export function freeName(endpoints: PushDevice[]): string {
  const base = text('new_device').toString();
  for (let number = 1; number < HIGHEST_NUMBER; number++) {
    const name = number === 1 ? base : `${base} ${number}`;
    if (!isNameTaken(name, endpoints)) return name;
  }
  return `${base} ${HIGHEST_NUMBER}`;
}

export interface PushToken {
  error?: unknown;
  token?: string;
}
/** From the platform's push service, which may have none. */
export const pushToken = (): Promise<PushToken> =>
  new Promise((resolve) => Push.getDeviceToken((error, token) => resolve({ error, token })));

/** Null when the push service says nothing in time. A token that comes later still reaches whoever waits for `asked`. */
export const heardInTime = (asked: Promise<PushToken>): Promise<PushToken | null> =>
  inTime(asked, TOKEN_TIME).catch(() => null);

export const listEndpoints = (): Promise<PushDevice[]> => answer((...told) => service().listSnsEndpoints(...told));

export function registerPhone(name: string, token: string): Promise<PushDevice | undefined> {
  const type = MPushHandler.pushType();
  return answer((...told) => {
    if (CFG.defaults.hasLegacyWebserviceApi)
      new MLegacyWebserviceHandler().saveSnsEndpoint({ name, pushType: type, token }, ...told);
    else new MWebserviceHandler().saveSnsEndpoint({ name, pushid: token, type }, ...told);
  });
}

export function renameEndpoint(endpoint: PushDevice, newname: string): Promise<unknown> {
  const { id = '', name } = endpoint;
  const renamed = answer((...told) => {
    if (CFG.defaults.hasLegacyWebserviceApi)
      new MLegacyWebserviceHandler().renameSnsEndpoint({ deviceId: id, deviceName: newname }, ...told);
    else new MWebserviceHandler().renameSnsEndpoint({ name, newname }, ...told);
  });
  return orMade(renamed, async () => {
    const list = await listEndpoints();
    const known = list.find(sameAs(endpoint));
    return known ? known.name === newname : list.some((one) => one.name === newname);
  });
}

export function removeEndpoint(endpoint: PushDevice): Promise<unknown> {
  const { id = '', name } = endpoint;
  const removed = answer((...told) => {
    if (CFG.defaults.hasLegacyWebserviceApi) new MLegacyWebserviceHandler().deleteSnsEndpoint(id, ...told);
    else new MWebserviceHandler().deleteSnsEndpoint(name, ...told);
  });
  return orMade(removed, async () => !(await listEndpoints()).some(sameAs(endpoint)));
}
/** Two phones that were registered at the same time have the same name. */
const sameAs =
  ({ id, name }: PushDevice) =>
  (one: PushDevice): boolean =>
    id && one.id ? String(one.id) === String(id) : one.name === name;

export const updateToken = ({ uuid = '', name }: PushDevice, pushid: string): Promise<PushDevice | undefined> =>
  answer((...told) => service().updateSnsPushId({ name, pushid, uuid: uuid || null }, ...told));

/** The service may refuse in an answer that succeeds: with an error and, at times, words of its own. */
export function pushRefusalIn(reply: unknown): { message?: string } | null {
  const { error, message } = (typeof reply === 'object' && reply ? reply : {}) as { error?: unknown; message?: string };
  return error ? { message } : null;
}
