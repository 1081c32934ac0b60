/** Takes out of the primary gateway's rules and scenes what belonged to gateways that are gone. */
import { Actions, Rules } from '../../../modules/gateway';
import type { GatewayObject, Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import { findGone } from './gone';

type Records = Record<string, Reply>;
type IsGone = (gateway: unknown) => boolean;

/** Every alarm rule begins its signals with a pause and one command. */
const OWN_SIGNALS = 2;

export async function repairRecords(primary: GatewayObject, rules: Records, scenes: Records): Promise<void> {
  const gone = await findGone(primary, { rules, scenes });
  if (!gone.size) return;
  const isGone: IsGone = (gateway) => gone.has(String(gateway));
  const [ruleStore, sceneStore] = [new Rules(), new Actions()];
  for (const [id, rule] of changed(rules, (record) => repairRule(record, isGone))) {
    await saved((done) => ruleStore.save(id, primary, rule, done));
  }
  for (const [id, commands] of changed(scenes, (record) => repairScene(record, isGone))) {
    await saved((done) => sceneStore.save(id, primary, commands, done));
  }
}

/** Null as the new record deletes the old one. */
function changed(records: Records, repair: (record: Reply) => Reply | null): [id: string, record: Reply | null][] {
  return Object.entries(records)
    .map(([id, record]): [string, Reply | null, Reply] => [id, repair(record), record])
    .filter(([, repaired, record]) => JSON.stringify(repaired) !== JSON.stringify(record))
    .map(([id, repaired]) => [id, repaired]);
}

const saved = (save: (done: (error: unknown) => void) => void): Promise<void> =>
  new Promise((resolve) =>
    save((error) => {
      if (error) XC.debugf('A repaired rule was not saved', 'warn');
      resolve();
    }),
  );

function repairRule(rule: Reply, isGone: IsGone): Reply | null {
  if (rule.type === 'link') return repairLink(rule, isGone);
  if (rule.type !== 'rule' && rule.type !== 'alarm') return rule;
  const isKept = (entry: Reply): boolean => !isGone(entry.gateway);
  const isWatched = (entry: Reply): boolean =>
    !entry.state?.devices?.some((reference: Reply) => isGone(reference.device?.gateway));
  const signals = (list: Reply[]): Reply[] => (list.length > OWN_SIGNALS ? list.filter(isKept) : list);
  const block = (entry: Reply): Reply =>
    entry.if
      ? {
          ...entry,
          if: { ...entry.if, ...each(entry.if, ['and'], (list) => list.filter(isWatched)) },
          ...each(entry, ['then', 'else'], (list) => list.filter(isKept)),
        }
      : entry;
  return {
    ...rule,
    ...each(rule, ['actions'], (list) => list.filter(isKept).map(block)),
    ...each(rule, ['trigger'], (list) => list.filter(isWatched)),
    ...(rule.type === 'alarm' && each(rule, ['onactivation', 'ondeactivation'], signals)),
  };
}

/** A link without its source, or with no target left, is none. */
function repairLink(rule: Reply, isGone: IsGone): Reply | null {
  const targets: Reply[] = rule.devices ?? [];
  const left = targets.filter(({ device }) => !isGone(device?.gateway));
  if (isGone(rule.link?.device?.device?.gateway)) return null;
  if (left.length === targets.length) return rule;
  return left.length ? { ...rule, devices: left } : null;
}

/** A scene isn't saved without commands: the user deletes it. */
function repairScene(commands: Reply, isGone: IsGone): Reply {
  if (!Array.isArray(commands)) return commands;
  const left = commands.filter(({ gateway }: Reply) => !isGone(gateway));
  return left.length ? left : commands;
}

/** The lists of a record that are there, changed. */
const each = (record: Reply, names: string[], change: (list: Reply[]) => Reply[]): Reply =>
  Object.fromEntries(names.filter((name) => Array.isArray(record[name])).map((name) => [name, change(record[name])]));
