/** What the cloud watches for the gateways: when a device of an outside cloud reports a state, it has a gateway act. */
import { type GatewayError, type GatewayObject, gatewayError, NO_ANSWER, type Reply } from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import { envelopeOf, send } from '../../script/core/operations';

type Id = string | number;

export interface CloudTrigger {
  /** The state and what it is compared with. */
  event: unknown;
}
export interface CloudAction {
  sys: 'vantrel';
  data: { ccs: string; cmd: string; data: Record<string, unknown>; token?: string };
  internal: true;
}
type Told = (error: GatewayError | null, reply?: Reply) => void;

const PORT = 443;
const PATH = 'service/cloudTask';

export class CloudTasks {
  /** The host through which the gateways are reached. */
  host = '';
  authorization: string | null = null;

  /** Without triggers and actions the cloud forgets the entry. */
  saveRuleTrigger(
    { cloudTaskIds, uxa }: { cloudTaskIds: (Id | null | undefined)[]; uxa: GatewayObject },
    triggers: Record<string, CloudTrigger[]>,
    actions: CloudAction[],
    done: Told,
  ): void {
    if (MDemoHandler.isDemo()) return done(gatewayError(NO_ANSWER, 'no requests in demo mode'));
    const [known] = cloudTaskIds;
    const events = triggers[String(known ?? '')] ?? Object.values(triggers)[0] ?? [];
    // The token opens the gateway: it goes in the body, which nobody logs.
    const json = { ...(known && { id: known }), gateway: uxa._mac, triggers: events, actions };
    void send(`https://${this.host}/`, { path: PATH, json }, this.authorization)
      .then(envelopeOf)
      .then(
        ({ XC_ERR, XC_SUC }) => {
          const error = XC_ERR && gatewayError(String(XC_ERR.code ?? NO_ANSWER), XC_ERR.msg ?? 'refused');
          return [error ?? null, XC_SUC as Reply | undefined] as const;
        },
        (error: Error) => [gatewayError(NO_ANSWER, error.message)] as const,
      )
      .then(([error, reply]) => done(error, reply));
  }

  /** Has the cloud run a task; the result is its new entry, if there is still one. */
  keepTask(
    uxa: GatewayObject,
    task: string,
    known: Id | undefined,
    triggers: object[],
  ): Promise<[GatewayError] | [null, Id | undefined]> {
    const data = { ccs: `${this.host}:${PORT}`, cmd: 'api/task', data: { task, command: 'run' }, token: uxa._token };
    const actions: CloudAction[] = triggers.length ? [{ sys: 'vantrel', data, internal: true }] : [];
    const events = { [String(known ?? '')]: triggers.map((event) => ({ event })) };
    return new Promise((resolve) =>
      this.saveRuleTrigger({ cloudTaskIds: [known], uxa }, events, actions, (error, reply) =>
        resolve(error ? [error] : [null, triggers.length ? (reply?.id ?? known) : undefined]),
      ),
    );
  }
  async forget(uxa: GatewayObject, ids: readonly Id[]): Promise<GatewayError | null> {
    for (const id of ids) {
      const [error] = await this.keepTask(uxa, '', id, []);
      if (error) return error;
    }
    return null;
  }
}
