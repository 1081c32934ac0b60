/**
 * The alarm's keys. Each mode has two rules for all of them: what arms stands in one, what disarms in the other. Both
 * name the key's device, by which its two presses are found again.
 */
import type { GatewayRecord } from '../../../core/records';
import {
  type AlarmMode,
  type AlarmRule,
  type AlarmTrigger,
  MKxAlarmHandler2,
  type RulesById,
} from '../../../services/alarm';
import { MGateway, uxaGateways } from '../../../services/gateway';
import type { GatewayIds } from '../../../services/gateway-ids';
import { asList, isReadable } from '../../model/readable';
import { type DeviceReference, sameDevice } from '../../model/references';
import type { StateTest } from '../../model/rules';
import { referencesIn } from '../stored';

export interface Press {
  /** What the key reports, such as "btn1pressShort". */
  status: string;
  value: string;
}
export interface Key {
  device: DeviceReference;
  arming?: Press;
  disarming?: Press;
}

interface StoredRule {
  /** None for a rule that the gateway doesn't have yet. */
  id: string | null;
  rule: AlarmRule;
}
interface Pair {
  arming: StoredRule;
  disarming: StoredRule;
}

type Command = 'activate' | 'deactivate';

function newRule(mode: AlarmMode, command: Command): StoredRule {
  const { alarm, prealarm } = MKxAlarmHandler2.ids[mode];
  const rules = MKxAlarmHandler2.hasPreAlarmDevices() ? [prealarm, alarm] : [alarm];
  const actions = rules.map((rule) => ({ rule, command }));
  return { id: null, rule: { ...MKxAlarmHandler2.alarmActivationRuleSkeleton(), actions } };
}

/** A rule belongs to the mode whose alarm it switches. What the gateway lacks is new. */
export function pairIn(rules: RulesById, mode: AlarmMode): Pair {
  const { alarm } = MKxAlarmHandler2.ids[mode];
  const stored = (isArming: boolean): StoredRule | undefined => {
    const found = Object.entries(rules).findLast(([, { actions = [] }]) => {
      const action = actions.find(({ rule, command }) => Number(rule) === alarm && command);
      return action && (action.command === 'activate') === isArming;
    });
    return found && { id: found[0], rule: found[1] };
  };
  return {
    arming: stored(true) ?? newRule(mode, 'activate'),
    disarming: stored(false) ?? newRule(mode, 'deactivate'),
  };
}

const deviceIn = (trigger: AlarmTrigger): DeviceReference => referencesIn(trigger)[0] ?? {};

function pressIn(trigger: AlarmTrigger): Press {
  const [test] = asList((isReadable(trigger) && trigger.state?.data) as StateTest[]);
  return { status: test?.value ?? '', value: String(test?.states?.[0] ?? '') };
}

/** Also those of which only one rule knows: they can be mended or removed. */
export function keysIn({ arming, disarming }: Pair, ids: GatewayIds): Key[] {
  const keys: Key[] = [];
  for (const [name, { rule }] of [
    ['arming', arming],
    ['disarming', disarming],
  ] as const) {
    for (const trigger of asList(rule.trigger)) {
      const device = deviceIn(trigger);
      const known = keys.find((key) => sameDevice(key.device, device, ids));
      if (known) known[name] = pressIn(trigger);
      else keys.push({ device, [name]: pressIn(trigger) });
    }
  }
  return keys;
}

/**
 * The pair with a key put in the place of `before`, or added, or with none taken out. One that seemed not to be saved may
 * be there already, when the answer got lost.
 */
export function withKey(pair: Pair, before: DeviceReference | null, key: Key | null, ids: GatewayIds): Pair {
  const put = ({ id, rule }: StoredRule, press?: Press): StoredRule => {
    const triggers = asList(rule.trigger);
    const known = before ?? key?.device;
    const place = known ? triggers.findIndex((trigger) => sameDevice(deviceIn(trigger), known, ids)) : -1;
    const changed = key && press ? [triggerFor(key.device, press)] : [];
    const trigger = [...triggers];
    trigger.splice(place < 0 ? triggers.length : place, 1, ...changed);
    return { id, rule: { ...rule, trigger } };
  };
  const arming = put(pair.arming, key?.arming);
  return {
    arming: { ...arming, rule: withLocks(arming.rule, ids) },
    disarming: put(pair.disarming, key?.disarming),
  };
}

const triggerFor = (device: DeviceReference, { status, value }: Press): AlarmTrigger =>
  ({ state: { devices: [inKeyForm(device)], data: [{ value: status, states: [value] }] } }) as AlarmTrigger;

/** In rules for keys a gateway's id is a number; in all others it is a text. */
function inKeyForm({ device, ...others }: DeviceReference): DeviceReference {
  const gateway = Number(device?.gateway);
  return { ...others, device: gateway ? { ...device, gateway } : device };
}

/** Who arms by a key locks the gateways as well. Those that only other phones know stay as they are. */
export function withLocks(rule: AlarmRule, ids: GatewayIds): AlarmRule {
  const { actions = [] } = rule;
  if (!actions.some((action) => action.rule !== undefined && action.command === 'activate')) return rule;
  const isForeign = (gateway: unknown): boolean =>
    ids.has(gateway as string) && ids.indexOf(gateway as string) === undefined;
  const others = actions.filter(({ command, gateway }) => command !== '/lock' || isForeign(gateway));
  const idOf = ({ index }: GatewayRecord): string | null => ids.idOf(index);
  const secondaries = uxaGateways().filter((record) => MGateway.hasAlarm2(record) && idOf(record));
  const locks = secondaries.map((record) => ({ command: '/lock', gateway: idOf(record)! }));
  return { ...rule, actions: [...others, { command: '/lock' }, ...locks] };
}
