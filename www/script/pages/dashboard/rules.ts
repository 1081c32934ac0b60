/** Reads, repairs and stores the rules of the primary gateway for the dashboards. */
import { Rules } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { sameContent } from '../../core/format';
import { type GatewayObject, gatewayError, type Reply } from '../../core/gateway';
import { own } from '../../core/own';
import { type DeviceReference, SIGNAL, withoutDevices } from '../../services/alarm';
import { MGateway } from '../../services/gateway';

export type Records = Record<string, Reply>;
/** The numbers under which the primary has no gateway any more; see `findGone`. */
export type GoneGateways = ReadonlySet<string>;
export type Saved = (error: unknown, reply?: Reply) => void;

const NONE: GoneGateways = new Set();
const isEmpty = (record: unknown): boolean => !record || Object.keys(record).length === 0;

/** The phone's own number for the primary is no gateway's, and means that one. */
export const isThere = (gateway: unknown, gone: GoneGateways): boolean =>
  !gone.has(String(gateway)) || String(gateway) === String(MGateway.getLocalPrimary()?.index);

/** The lists of a record that are there, changed. */
const each = (record: Reply, names: string[], change: (list: Reply[]) => Reply[]): Reply =>
  Object.fromEntries(names.filter((name) => Array.isArray(record[name])).map((name) => [name, change(record[name])]));

/** Checks give the repaired record, or an empty one when there is nothing to repair. */
const checked = (rule: Reply, repaired: Reply): Reply => (sameContent(rule, repaired) ? {} : repaired);

export const MKxRulesHandler = {
  _rules: new Rules(),

  /** A link without its source, or with no target left, is none, and goes. */
  save(id: string | null | undefined, gateway: GatewayObject | null, rule: Reply | null, done: Saved): void {
    const { id: own = id, ...record } = rule ?? {};
    const refusal = !own ? 'missing id' : !gateway ? 'missing uxa' : isEmpty(record) ? 'empty rule' : null;
    if (refusal) return done(gatewayError('', refusal));
    const source = record.link?.device;
    const isLoose = isEmpty(source) || ('device' in source && isEmpty(source.device));
    const isGone = record.type === 'link' && (!record.devices?.length || isLoose);
    MKxRulesHandler._rules.save(own, gateway!, isGone ? null : record, done);
  },

  /** A gateway may have no rules; without an answer there is an error. */
  getAllRulesForGatway(gateway: GatewayObject, done: (error: unknown, rules?: Records) => void): void {
    MKxRulesHandler._rules.getRulesbyGw(gateway, null, (error, rules) =>
      rules ? done(null, { ...rules }) : done(error ?? gatewayError('', 'no rules')),
    );
  },
  /** Those of a type, or all but those of another. */
  filterRules(rules: Records | null | undefined, type?: string | null, excluded?: string): Records | undefined {
    if (isEmpty(rules)) return undefined;
    const wanted = type ?? (excluded ? undefined : 'rule');
    const isWanted = (found: unknown): boolean => found === wanted || (!!excluded && found !== excluded);
    return Object.fromEntries(Object.entries(rules!).filter(([, rule]) => isWanted(rule.type)));
  },

  checkForCorruptedRules(rules: Records, gone: GoneGateways = NONE): Records {
    const found = Object.entries(rules).map(([id, rule]) => [id, own(CHECKS, rule.type)?.(rule, gone)] as const);
    return Object.fromEntries(found.filter(([, repaired]) => !isEmpty(repaired))) as Records;
  },

  checkForCorruptedLink(rule: Reply, gone: GoneGateways = NONE): Reply {
    const { link } = rule;
    const isLost = !isThere(link?.device?.device?.gateway, gone);
    return checked(rule, {
      ...rule,
      ...each(rule, ['devices'], (list) => list.filter(({ device }) => isThere(device?.gateway, gone))),
      ...(isLost && { link: { ...link, device: { ...link.device, device: {} } } }),
    });
  },

  checkForCorrptedRule(rule: Reply, gone: GoneGateways = NONE): Reply {
    const isKept = ({ gateway }: Reply): boolean => isThere(gateway, gone);
    const isWatched = ({ state }: Reply): boolean =>
      !Array.isArray(state?.devices) || state.devices.every(({ device }: Reply) => isThere(device?.gateway, gone));
    // Without any condition the block would run always.
    const conditions = (list: Reply[]): Reply[] => (list.some(isWatched) ? list.filter(isWatched) : list);
    const block = (entry: Reply): Reply => ({
      ...entry,
      if: { ...entry.if, ...each(entry.if, ['and'], conditions) },
      ...each(entry, ['then', 'else'], (list) => list.filter(isKept)),
    });
    const action = (entry: Reply): Reply =>
      entry.if ? block(entry) : MKxRulesHandler.checkForDeviceInConfig(entry, gone);
    return checked(rule, {
      ...rule,
      ...each(rule, ['actions'], (list) => list.filter(isKept).map(action)),
      ...each(rule, ['trigger'], (list) => list.filter(isWatched)),
    });
  },

  checkForCorruptedAlarm(rule: Reply, gone: GoneGateways = NONE): Reply {
    const isKept = (entry: Reply): boolean => isThere(entry.gateway, gone);
    const isGone = ({ device }: DeviceReference): boolean => !isThere(device?.gateway, gone);
    // The first two are a pause and the signal's command: what follows must not take its place.
    const signals = (list: Reply[]): Reply[] =>
      list.length > SIGNAL + 1
        ? list.flatMap((entry, index) => (isKept(entry) ? [entry] : index > SIGNAL ? [] : [{}]))
        : list;
    return checked(rule, {
      ...rule,
      ...MKxRulesHandler.checkForCorrptedRule(rule, gone),
      // Sensors that share a trigger guard on without the one that is gone.
      ...each(rule, ['trigger'], (list) => list.flatMap((trigger) => withoutDevices(trigger, isGone))),
      ...each(rule, ['onactivation', 'ondeactivation'], signals),
    });
  },

  /** A command to a device of the primary itself names no gateway; phones once wrote their own number for it. */
  checkForDeviceInConfig(action: Reply, gone: GoneGateways = NONE): Reply {
    const { gateway, ...plain } = action;
    const own = MGateway.getLocalPrimary()?.index;
    const sid = action.value?.id;
    if (sid === undefined || String(gateway) !== String(own) || !gone.has(String(gateway))) return action;
    const isOwn = SystemData.getDevices(
      ({ info }) => String(info.sid) === String(sid) && Number(info.gateway) === own,
    ).length;
    return isOwn ? plain : action;
  },
};

const CHECKS: Record<string, (rule: Reply, gone: GoneGateways) => Reply> = {
  link: MKxRulesHandler.checkForCorruptedLink,
  rule: MKxRulesHandler.checkForCorrptedRule,
  alarm: MKxRulesHandler.checkForCorruptedAlarm,
};
