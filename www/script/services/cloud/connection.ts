/** The link between the user's account and one outside cloud: setting it up, reading through it, removing it. */
import { moduleInfo } from '../../../modules/cloudservice';
import { calledBack } from '../../core/async';
import { CFG } from '../../core/config';
import { MDemoHandler } from '../../core/modes';
import { envelopeOf, type ServiceOperation, send } from '../../core/operations';
import { asText, isRecord } from '../../core/readers';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MAccountHandler } from '../account';

type Parameters = Record<string, unknown>;
// biome-ignore lint/suspicious/noExplicitAny: each route has a result of its own, read by its one caller.
type Result = any;
/** The result first; without one, the error says why. */
type ConnectionDone = (result: Result | null, error?: unknown) => void;

interface Route {
  /** Goes into the address. */
  query?(parameters: Parameters): Parameters;
  /** What the caller wants of a successful answer. */
  read?(success: Result, parameters: Parameters | null): Result;
}

/** Answers are keyed by the number of the connection, and an account has one of each kind. */
const FIRST = '1';
function ofFirst(success: Result): Result {
  if (!isRecord(success[FIRST])) throw new Error("{msg : 'no_conn'}");
  return success[FIRST];
}

const ROUTES = {
  auth: { query: (parameters) => parameters },
  info: { read: (success, parameters) => (parameters ? asText(success.state) : moduleInfo(success).connections) },
  states: { read: ofFirst },
  devices: { read: ofFirst },
  disconnect: { query: ({ id }) => ({ id }) },
} satisfies Record<string, Route>;

type ConnectionRoute = keyof typeof ROUTES;

const COMMAND_TIMEOUT = 30_000;

export class MCloudConnection {
  readonly urls: Record<ConnectionRoute | 'command', string>;
  private readonly _auth = new MAccountHandler().getAuth();

  constructor(
    readonly type: string,
    readonly domain: string = CFG.links.cloudUrl,
  ) {
    const base = `https://${domain}/eapi/v1/${encodeURIComponent(type)}/`;
    this.urls = {
      auth: `${base}connect?`,
      info: `${base}info`,
      states: `${base}states`,
      command: `${base}command`,
      devices: `${base}devices`,
      disconnect: `${base}disconnect`,
    };
  }

  /** "info" with an id asks for the state of that connection, without parameters for the list of all. */
  executeRequest(name: ConnectionRoute, parameters: Parameters | null, done: ConnectionDone): void {
    const { query, read }: Route = ROUTES[name];
    const below = name === 'info' && parameters ? `/${encodeURIComponent(String(parameters.id))}` : '';
    const answer = this.ask({ path: this.urls[name] + below, query: query?.(parameters ?? {}) });
    tell(
      answer.then((success) => (read ? read(success, parameters) : success)),
      done,
    );
  }

  executeCommand(command: string, { connection }: { connection?: unknown } = {}, done?: ConnectionDone): void {
    tell(this.ask({ path: this.urls.command, json: { command, connection }, timeout: COMMAND_TIMEOUT }), done);
  }

  private async ask(operation: ServiceOperation): Promise<Result> {
    if (MDemoHandler.isDemo()) throw new Error('no requests in demo mode');
    if (!this._auth) {
      MNoty.info(text('t_error_login_to_use'));
      throw new Error('not signed in');
    }
    const { XC_SUC, XC_ERR } = envelopeOf(
      await send('', { ...operation, contentType: 'application/json', reply: 'json' }, this._auth),
    );
    if (XC_SUC) return XC_SUC;
    throw XC_ERR ?? new Error('error');
  }
}

function tell(work: Promise<Result>, done?: ConnectionDone): void {
  calledBack(work, (error, result) => done?.(error ? null : result, error));
}
