/** Takes out of the primary gateway's rules and scenes what belonged to gateways that are gone. */
import { Actions } from '../../../modules/gateway';
import type { GatewayObject, Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import { findKnown } from './gone';
import { isThere, type Known, MKxRulesHandler, type Records, type Saved } from './rules';

/** A scene isn't saved without commands: the user deletes it. */
function repairedScenes(scenes: Records, known: Known): [id: string, commands: Reply[]][] {
  return Object.entries(scenes).flatMap(([id, commands]): [string, Reply[]][] => {
    if (!Array.isArray(commands)) return [];
    const left = commands.filter(({ gateway }: Reply) => isThere(gateway, known));
    return left.length && left.length < commands.length ? [[id, left]] : [];
  });
}

export async function repairRecords(primary: GatewayObject, rules: Records, scenes: Records): Promise<void> {
  const known = await findKnown(primary, { rules, scenes });
  if (!known) return;
  for (const [id, rule] of Object.entries(MKxRulesHandler.checkForCorruptedRules(rules, known))) {
    await saved((done) => MKxRulesHandler.save(id, primary, rule, done));
  }
  const actions = new Actions();
  for (const [id, commands] of repairedScenes(scenes, known)) {
    await saved((done) => actions.save(id, primary, commands, done));
  }
}

const saved = (save: (done: Saved) => void): Promise<void> =>
  new Promise((resolve) =>
    save((error) => {
      if (error) XC.debugf('A repaired rule was not saved', 'warn');
      resolve();
    }),
  );
