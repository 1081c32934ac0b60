/** The account service in its older form, which this edition uses. */
import { CFG } from '../../core/config';
import { envelopeOf, send } from '../../core/operations';
import { type AccountOperation, clientOf } from './client';
import { account, backups, names, pushDevices } from './records';
import { registration } from './sids';

const { vendorName: app, retailerID } = CFG.defaults;
/** Shorter than usual: the user waits for it. */
const LOGIN_TIMEOUT = 10_000;
/**
 * The three backup operations that list, save and delete share this one value for their failures;
 * getBackup leaves it out.
 */
const WITHOUT_DETAIL = ['error'];
/**
 * Gives an empty list whatever the answer was, whereas setPrivacy hands its answer on in a list of
 * one.
 */
const nothing = (): unknown[] => [];

interface Registration {
  first: string;
  last: string;
  email: string;
  pw: string;
}
interface Backup {
  name: string;
  info: string;
  encryptedData: string;
  hwv: string;
}
type PushId = { pushid: string; uuid?: string | null; name?: string };

/**
 * An endpoint goes by its uuid if it has one and otherwise by its name, never by both. A uuid of
 * null or an empty string counts as none: { pushid: 't', uuid: null, name: 'Phone' } becomes {
 * app, pushid: 't', name: 'Phone' }. The newer form of the service builds its query with this too,
 * so a change here reaches both.
 */
export const pushIdOf = ({ pushid, uuid, name }: PushId) => ({ app, pushid, ...(uuid ? { uuid } : { name }) });

const OPERATIONS = {
  login: () => ({ path: 'account/login', timeout: LOGIN_TIMEOUT, reply: 'json', follow: account }),
  // The retailer goes in the address and the person's data in the form, so the password stays out
  // of the address.
  register: ({ first, last, email, pw }: Registration) => ({
    path: `account/regist2?retailer=${retailerID}`,
    form: { name: first, surname: last, username: email, password: pw, survey: '' },
    isPublic: true,
  }),
  requestReset: (username: string) => ({ path: 'account/reqreset', query: { username }, isPublic: true }),
  resendActivation: (username: string) => ({ path: 'account/resendActivation', query: { username }, isPublic: true }),
  deleteUser: () => ({ path: 'account/delete' }),
  setPrivacy: (privacy: boolean) => ({
    path: 'account/setprivacy',
    query: { privacy },
    timeout: LOGIN_TIMEOUT,
    gives: (answer) => [answer],
  }),

  getConfigList: () => ({ path: 'tqconfig/getconfigs', query: { app }, reply: 'json', follow: names }),
  /** The route names the field: "tqconfig/getdevices", "tqconfig/getmacros" or "tqconfig/getcodes". */
  getConfig: (route: string, name: string) => ({ path: route, query: { app, name }, reply: 'text' }),
  // The fields go out as they come: unlike its neighbours, this operation adds no app, so the
  // caller has to put it among them.
  saveConfig: (fields: Record<string, string>) => ({ path: 'tqconfig/savedata', form: fields }),
  deleteConfig: (name: string) => ({ path: 'tqconfig/deleteconfig', query: { app, name } }),

  listSnsEndpoints: () => ({ path: 'sns/getEndpoints', query: { app }, reply: 'json', follow: pushDevices }),
  saveSnsEndpoint: ({ name, pushType: type, token }: { name: string; pushType: string; token: string }) => ({
    path: 'sns/setEndpoint',
    json: { name, type, token, app },
  }),
  // Shares its route with saveSnsEndpoint. The id in the body is what tells a renaming from a new
  // endpoint, which is sent with type, token and app instead.
  renameSnsEndpoint: ({ deviceId: id, deviceName: name }: { deviceId: string | number; deviceName: string }) => ({
    path: 'sns/setEndpoint',
    json: { id, name },
  }),
  deleteSnsEndpoint: (id: string | number) => ({ path: 'sns/deleteEndpoint', query: { id } }),
  updateSnsPushId: (endpoint: PushId) => ({ path: 'sns/updateSNSPushId', query: pushIdOf(endpoint) }),

  listBackups: () => ({ path: 'uxagatewaybackup/getbackups', reply: 'json', follow: backups, fails: WITHOUT_DETAIL }),
  // The service has its own names for three of the fields: info goes as gatewayinfo, encryptedData
  // as data and hwv as gatewaytype.
  saveBackup: ({ name, info, encryptedData, hwv }: Backup) => ({
    path: 'uxagatewaybackup/savebackup',
    form: { name, gatewayinfo: info, data: encryptedData, gatewaytype: hwv },
    fails: WITHOUT_DETAIL,
    gives: nothing,
  }),
  getBackup: (id: string | number) => ({ path: 'uxagatewaybackup/getbackupdata', query: { id }, reply: 'text' }),
  deleteBackup: (id: string | number) => ({
    path: 'uxagatewaybackup/deletebackup',
    query: { id },
    fails: WITHOUT_DETAIL,
    gives: nothing,
  }),

  /** The cloud answers this one: its refusals come in an envelope, and with the status of a success. */
  connectSID: registration(`${CFG.links.cloudServer}/service/connectSID`, (answer) => 'XC_SUC' in envelopeOf(answer)),
} satisfies Record<string, (...args: never[]) => AccountOperation>;

export class MLegacyWebserviceHandler extends clientOf(OPERATIONS) {
  /**
   * Public operations, such as register and requestReset, are sent without credentials because
   * they must work before anybody has signed in. An operation without isPublic gets the handler's
   * own.
   */
  execute(operation: AccountOperation): Promise<unknown> {
    return send(CFG.links.webservice, operation, operation.isPublic ? null : this._auth);
  }
}
