/** The account service in its newer form: every answer has an envelope, configurations and backups are files. */
import { CFG } from '../../core/config';
import { type Envelope, envelopeOf, RequestFailure, send } from '../../core/operations';
import { own } from '../../core/own';
import { text } from '../../ui/markup';
import { type AccountOperation, clientOf } from './client';
import { MLegacyWebserviceHandler, pushIdOf } from './legacy';
import { account, names, pushDevices } from './records';
import { registration } from './sids';

const { vendorName: app } = CFG.defaults;

interface FileOperation extends AccountOperation {
  /** A file or folder of the account; the handler's own folder comes before it. */
  file?: string;
}
type PushId = Parameters<typeof pushIdOf>[0];

const OPERATIONS = {
  /** The service wants the password in the address, so the address must not be logged. */
  registerUser: ({ name, user, pwd }: { name: string; user: string; pwd: string }) => ({
    path: 'service/registerUser',
    query: { name, user, pwd },
    isPublic: true,
  }),
  resetPassword: (user: string) => ({ path: 'service/resetPassword', query: { user }, isPublic: true }),
  getUserData: () => ({ path: 'service/getUserData', timeout: 10_000, follow: account }),
  deleteUserData: () => ({ path: 'service/deleteUser' }),
  setPrivacy: (privacy: boolean) => ({ path: `${CFG.links.webservice}account/setprivacy`, query: { privacy } }),

  listSnsEndpoints: () => ({ path: 'service/getSNSEndpoints', query: { app }, follow: pushDevices }),
  saveSnsEndpoint: ({ name, pushid, type }: { name: string; pushid: string; type: string }) => ({
    path: 'service/setSNSEndpoint',
    query: { app, name, pushid, type },
  }),
  renameSnsEndpoint: ({ name, newname }: { name: string; newname: string }) => ({
    path: 'service/renameSNSEndpoint',
    query: { app, name, newname },
  }),
  deleteSnsEndpoint: (name: string) => ({ path: 'service/deleteSNSEndpoint', query: { app, name } }),
  updateSnsPushId: (endpoint: PushId) => ({ path: 'service/updateSNSPushId', query: pushIdOf(endpoint) }),

  listFiles: (folder: string) => ({ path: 'service/listData', file: folder, follow: names }),
  getFile: (name: string) => ({ path: 'service/getFileURL', file: name, follow: receiveFile }),
  /** Without data the file goes. */
  setFile: (name: string, data: string | Record<string, string> | null) => ({
    path: 'service/setData',
    method: 'POST',
    file: name,
    ...(typeof data === 'string' ? { text: data } : data && { form: data }),
  }),

  connectSID: registration('service/connectSID'),
} satisfies Record<string, (...args: never[]) => FileOperation>;

/** The fields of a stored configuration, in the order in which they are written. */
const RECORD =
  /app=(?<app>.*?)&name=(?<name>.*?)&devices=(?<devices>.*)&macros=(?<macros>.*)&ircodes=(?<ircodes>.*)&crypto=(?<crypto>.*)/s;

export class MWebserviceHandler extends clientOf(OPERATIONS) {
  _url = CFG.links.webservice;
  _filePath = CFG.defaults.webserviceFilePath ?? '';

  _setCustomUrl(address: string): void {
    this._url = address;
  }
  _setFilePath(prefix: string): void {
    this._filePath = prefix;
  }

  /** A value may hold the names of the fields, as a device's address does: the last possible place counts. */
  resolveConfigFile(record: string, field: string): string | undefined {
    const fields = RECORD.exec(record)?.groups ?? {};
    return own(fields, field);
  }

  async execute({ file, ...operation }: FileOperation): Promise<unknown> {
    const query = file === undefined ? operation.query : { path: this._filePath + file };
    const reply = await send(this._url, { ...operation, query }, operation.isPublic ? null : this._auth);
    const envelope = envelopeOf(reply);
    if ('XC_SUC' in envelope) return envelope.XC_SUC;
    throw refusal(envelope.XC_ERR);
  }
}

/** The form that this edition uses, for operations that both have alike. */
export const service = (): MLegacyWebserviceHandler | MWebserviceHandler =>
  CFG.defaults.hasLegacyWebserviceApi ? new MLegacyWebserviceHandler() : new MWebserviceHandler();

/** In the form of a failed HTTP request, as the older service would have answered. */
function refusal(told: Envelope['XC_ERR']): RequestFailure {
  const { msg, code } = told ?? {};
  const error = !msg ? text('unknown_error').toString() : msg.includes('access denied') ? 'Bad credentials' : msg;
  const isTaken = msg?.includes('username exists');
  return new RequestFailure(400, JSON.stringify({ error, error_code: isTaken ? 1 : (code ?? 'undefined') }));
}

async function receiveFile(answer: unknown): Promise<string> {
  const { url } = (answer ?? {}) as { url?: string };
  if (!url) return Promise.reject();
  const content = (await send('', { path: url, reply: 'text' })) as string;
  return content ? decoded(content) : Promise.reject(true);
}
/** Files that the app didn't write itself may hold a "%" that encodes nothing. */
function decoded(content: string): string {
  try {
    return decodeURIComponent(content);
  } catch {
    return content;
  }
}
