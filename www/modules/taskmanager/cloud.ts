/** What the cloud watches for the gateways: when a device of an outside cloud reports a state, it has a gateway act. */
import { type Done, type GatewayObject, gatewayError, NO_ANSWER, type Reply } from '../../script/core/gateway';
import { MDemoHandler } from '../../script/core/modes';
import { envelopeOf, send } from '../../script/core/operations';

type Id = string | number;

interface CloudTrigger {
  /** The state and what it is compared with. */
  event: unknown;
}
interface CloudAction {
  sys: 'vantrel';
  data: { ccs: string; cmd: string; data: Record<string, unknown>; token?: string };
  internal: true;
}
/** How the cloud has the gateway start the record. */
interface Start {
  cmd: string;
  data: Record<string, unknown>;
}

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
    done: Done,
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

  /**
   * Has the cloud watch just these events for a record of the gateway, in one entry. Without any it forgets the record,
   * and an entry that it doesn't have any more is no failure. Gives the entry that is left.
   */
  async watch(uxa: GatewayObject, known: readonly Id[], events: readonly unknown[], start: Start): Promise<Id[]> {
    const [first, ...more] = known;
    for (const id of more) await this.saveEntry(uxa, id, [], start);
    if (!events.length && first === undefined) return [];
    const kept = await this.saveEntry(uxa, first, events, start);
    return kept === undefined ? [] : [kept];
  }
  private async saveEntry(
    uxa: GatewayObject,
    known: Id | undefined,
    events: readonly unknown[],
    { cmd, data }: Start,
  ): Promise<Id | undefined> {
    // The cloud could never start the record.
    if (events.length && !uxa._token) throw gatewayError(NO_ANSWER, 'no access token');
    // Without an account it takes no orders. What it starts can be changed and deleted all the same.
    if (!events.length && !this.authorization) return undefined;
    const action = { ccs: `${this.host}:${PORT}`, cmd, data, token: uxa._token };
    const actions: CloudAction[] = events.length ? [{ sys: 'vantrel', data: action, internal: true }] : [];
    const triggers = { [String(known ?? '')]: events.map((event) => ({ event })) };
    const [error, reply] = await new Promise<Parameters<Done>>((resolve) =>
      this.saveRuleTrigger({ cloudTaskIds: [known], uxa }, triggers, actions, (...answer) => resolve(answer)),
    );
    const isUnknown = !!error && known !== undefined && /not found/i.test(error.msg);
    if (isUnknown) return events.length ? this.saveEntry(uxa, undefined, events, { cmd, data }) : undefined;
    if (error) throw error;
    return events.length ? (reply?.id ?? known) : undefined;
  }
}
