/** Takes out of the primary gateway's rules and scenes what belonged to gateways that are gone. */
import { Actions } from '../../../modules/gateway';
import { sameContent } from '../../core/format';
import type { GatewayObject, Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import { findGone } from './gone';
import { type GoneGateways, isThere, MKxRulesHandler, type Records, type Saved } from './rules';

/** Scenes without the commands to gateways that are gone. One that would be left empty stays: the user deletes it. */
function checkForCorruptedActions(scenes: Records, gone: GoneGateways): [id: string, commands: Reply[]][] {
  return Object.entries(scenes).flatMap(([id, commands]): [string, Reply[]][] => {
    if (!Array.isArray(commands)) return [];
    const left = commands.filter(({ gateway }: Reply) => isThere(gateway, gone));
    return left.length && left.length < commands.length ? [[id, left]] : [];
  });
}

/**
 * Each record is read again right before it is changed: somebody may have armed the alarm meanwhile, and the old record
 * would disarm it. One that was edited is left to the next start.
 */
export async function repairRecords(primary: GatewayObject, rules: Records, scenes: Records): Promise<void> {
  const gone = await findGone(primary, { rules, scenes });
  if (!gone) return;
  for (const [id, rule] of Object.entries(MKxRulesHandler.checkForCorruptedRules(rules, gone))) {
    const present = (await rulesOn(primary))?.[id];
    if (!present || !sameContent(withoutState(present), withoutState(rules[id]!))) continue;
    await saved((done) => MKxRulesHandler.save(id, primary, { ...rule, ...stateOf(present) }, done));
  }
  const actions = new Actions();
  for (const [id, commands] of checkForCorruptedActions(scenes, gone)) {
    if (!sameContent((await scenesOn(primary))?.[id], scenes[id])) continue;
    await saved((done) => actions.save(id, primary, commands, done));
  }
}

const withoutState = ({ active: _active, ...rule }: Reply): Reply => rule;
const stateOf = ({ active }: Reply): Reply => (active === undefined ? {} : { active });

const records = (read: (done: (error: unknown, found?: Records) => void) => void): Promise<Records | null> =>
  new Promise((resolve) => read((error, found) => resolve(error ? null : (found ?? null))));
/** What a gateway has stored; null when it doesn't tell. */
export const rulesOn = (gateway: GatewayObject): Promise<Records | null> =>
  records((done) => MKxRulesHandler.getAllRulesForGatway(gateway, done));
export const scenesOn = (gateway: GatewayObject): Promise<Records | null> =>
  records((done) => new Actions().getActionsByGw(gateway, done));

const saved = (save: (done: Saved) => void): Promise<void> =>
  new Promise((resolve) =>
    save((error) => {
      if (error) XC.debugf('A repaired rule was not saved', 'warn');
      resolve();
    }),
  );
