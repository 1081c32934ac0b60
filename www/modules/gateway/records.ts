/** Rules and action scenes: records that the gateways keep, each kind under its own path. */
import {
  type Done,
  type GatewayError,
  type GatewayObject,
  gatewayError,
  NO_ANSWER,
  type Params,
  type Reply,
} from '../../script/core/gateway';
import { storage } from '../../script/core/storage';
import { held, released } from './held';
import { isMissing } from './replies';
import { CODES, recordPath } from './wire';

type Id = string | number;
type Records = Record<string, Reply>;
type Saved = (error: GatewayError | null, reply?: Reply, id?: string) => void;

/** The ids of records that this phone has deleted, by their gateway and kind. Other phones may go on showing them. */
const DELETED = 'deletedRecords';
const allDeleted = (): Record<string, string[]> => storage.getJson(DELETED) ?? {};
export const deletedIds = ({ _mac }: GatewayObject, kind: string): string[] => allDeleted()[`${_mac} ${kind}`] ?? [];
function noteDeleted(gateway: GatewayObject, kind: string, id: string): void {
  const ids = [...new Set([...deletedIds(gateway, kind), id])];
  try {
    storage.setJson(DELETED, { ...allDeleted(), [`${gateway._mac} ${kind}`]: ids });
  } catch {
    // A full storage takes no note, which is no reason to keep the record.
  }
}

/** Without an id the record is new, without a record the one with that id goes. */
export function saveRecord(
  kind: Parameters<typeof recordPath>[0],
  id: Id | null | undefined,
  gateway: GatewayObject,
  record: unknown,
  done: Saved,
): void {
  // Also when the answer gets lost.
  if (!record) noteDeleted(gateway, kind, String(id));
  gateway._executeRequest(
    recordPath(kind, id),
    released(record ?? null) as Params | null,
    { method: 'POST' },
    (error, reply) => {
      const known = reply?.id ?? id;
      if (error) done(error, reply);
      // Nothing could refer to a new record without an id.
      else if (known === undefined || known === null) done(gatewayError(CODES.invalid, 'no id'));
      else done(null, reply, String(known));
    },
  );
}

/** The rules by which a gateway runs its alarm: pre-alarm and alarm, for presence and for absence. */
export const ALARM_RULE_IDS = [9996, 9997, 9998, 9999] as const;
/** Some tell an id as a number, others as text. */
export const isAlarmRule = (id: unknown): boolean => ALARM_RULE_IDS.some((known) => String(known) === String(id));

/** A gateway arms its alarm rules by their ids, whatever type another program has stored with them. */
const typedAs = (id: string, rule: Reply): Reply => (isAlarmRule(id) ? { ...rule, type: 'alarm' } : rule);

const LISTS = ['trigger', 'actions', 'devices', 'periods'];
/** Of the alarm: their entries have fixed places. */
const SIGNALS = ['onactivation', 'ondeactivation', 'oncheckfail', 'onchecksuccess'];
const TEXTS = ['name', 'days'];
const DATES = ['start', 'end'];

/** Other phones and programs write rules too. A field that can't be what it says counts as left out. */
export function ruleIn(record: Reply): Reply {
  const fields = Object.entries(record).flatMap(([name, value]): [string, unknown][] => {
    if (LISTS.includes(name)) return Array.isArray(value) ? [[name, value.map(held)]] : [];
    if (SIGNALS.includes(name)) return Array.isArray(value) ? [[name, value.map((entry) => entry ?? {})]] : [];
    const isOdd = typeof value !== 'string' && (TEXTS.includes(name) || (DATES.includes(name) && value !== null));
    return isOdd ? [] : [[name, value]];
  });
  return Object.fromEntries(fields);
}

export interface RuleCommand {
  rule: Id;
  command: 'activate' | 'deactivate' | 'execute';
  pin?: string;
}

/**
 * A gateway in which nothing was ever kept has no list yet: who shows it or adds to it takes it for an empty one. It is no
 * proof that a record has gone.
 */
export const orEmpty =
  (done: Done): Done =>
  (error, reply) =>
    error && isMissing(error) ? done(null, {}) : done(error, reply);

export class Rules {
  /** Asks all gateways at once. Errors and rules are keyed by the gateway's MAC address. */
  getAll(
    gateways: GatewayObject[],
    kind: string | null,
    done: (errors: Record<string, GatewayError>, rules: Record<string, Records>) => void,
  ): void {
    const errors: Record<string, GatewayError> = {};
    const rules: Record<string, Records> = {};
    let open = gateways.length;
    if (!open) done(errors, rules);
    for (const gateway of gateways) {
      this.getRulesbyGw(gateway, kind, (error, found) => {
        if (error) errors[gateway._mac] = error;
        else rules[gateway._mac] = found ?? {};
        if (--open === 0) done(errors, rules);
      });
    }
  }
  getRulesbyGw(gateway: GatewayObject, kind: string | null | undefined, done: Done<Records>, isProof = false): void {
    const read: Done = (error, reply) => {
      // Who finds no rules may write new ones: nothing at all is no empty list.
      if (error || !reply) return done(error ?? gatewayError(NO_ANSWER, 'no rules'));
      const rules = Object.entries(reply as Records).map(([id, rule]) => [id, typedAs(id, ruleIn(rule))] as const);
      done(null, Object.fromEntries(rules.filter(([, rule]) => !kind || (rule.type ?? 'rule') === kind)));
    };
    gateway._executeRequest('/api/rules', null, null, isProof ? read : orEmpty(read));
  }
  getNextId(gateway: GatewayObject, done: Done<string>): void {
    gateway._executeRequest('nextRuleId', null, null, (error, reply) => done(error, reply?.id));
  }
  save(id: Id | null | undefined, gateway: GatewayObject, rule: unknown, done: Saved): void {
    saveRecord('rle', id, gateway, rule, done);
  }
  deleteById(id: Id, gateway: GatewayObject, done: Done): void {
    saveRecord('rle', id, gateway, null, done);
  }
  executeRuleCommand(gateway: GatewayObject, command: RuleCommand, done: Done): void {
    gateway._executeRequest('ruleCommand', { ...command }, null, done);
  }
  getRuleStatebyGw(
    gateway: GatewayObject,
    asked: { rules: Id[] },
    done: Done<Record<string, { active: boolean }>>,
  ): void {
    gateway._executeRequest('ruleStates', asked, null, done);
  }
}

/** The rules with the configuration store, as scripts outside the app know them. */
export class RulesManager extends Rules {
  constructor(readonly store: unknown) {
    super();
  }
}

export class Actions {
  getActionsByGw(gateway: GatewayObject, done: Done<Records>, isProof = false): void {
    const read: Done = (error, reply) => {
      if (error || !reply) return done(error, undefined);
      // A scene is the list of its actions.
      const scenes = Object.entries(reply as Records).map(([id, scene]) => [
        id,
        Array.isArray(scene) ? scene.map(held) : scene,
      ]);
      done(null, Object.fromEntries(scenes));
    };
    gateway._executeRequest('/api/actions', null, null, isProof ? read : orEmpty(read));
  }
  executeAction(id: Id, gateway: GatewayObject, done: Done): void {
    gateway._executeRequest('runAction', { action: id }, null, done);
  }
  save(id: Id | null | undefined, gateway: GatewayObject, actions: unknown, done: Saved): void {
    saveRecord('act', id, gateway, actions, done);
  }
}
