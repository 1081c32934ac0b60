/** Whatever can be added to a rule or a task has a picture, and a card that shows it. */
import { beforeEach, expect, it } from 'vitest';
import { homeConfig } from '../../../simulator/config';
import { useHome } from '../../../simulator/test-road';
import { hasPicture } from '../../../tools/pictures/check';
import { SystemData } from '../../modules/systemdata';
import { MGateway } from '../services/gateway';
import { GatewayIds } from '../services/gateway-ids';
import type { CardKind } from './editor/card';
import type { ElementKind } from './editor/container';
import { MRulesStore } from './editor/rule-store';
import { isReadable } from './model/readable';
import { MRulesSkeletons } from './model/rules';
import * as rules from './rules/elements';
import { RulesHome } from './rules/home';
import * as tasks from './tasks/elements';
import { TaskHome } from './tasks/home';

useHome();
/** Without devices there is nothing to choose, so nobody is asked. The K2+ has the most kinds of actions. */
beforeEach(() => SystemData.save({ ...homeConfig(['workshop']), devices: [], scenes: [] }));

/**
 * Creates every offered element and follows it to the card that would show it. `elements` and
 * `cards` must belong to the same part of the editor, for instance triggers with triggers.
 */
async function check(elements: ElementKind[], cards: CardKind[]): Promise<void> {
  // Without this an empty list would pass, because the loop would have nothing to check.
  expect(elements).not.toEqual([]);
  for (const { icon, value, create } of elements) {
    expect(hasPicture(icon), icon).toBe(true);
    // `create` may give one entry or a list of them, at once or later; `await` and `flat` treat
    // these alike. Empty results are skipped.
    for (const entry of [await create()].flat()) {
      if (!entry) continue;
      // The first match wins, and a card without `matches` takes any entry, so the order of
      // `cards` counts.
      const card = cards.find(({ matches }) => matches?.(entry) ?? true);
      // `value` stands on both sides only to name the element when the comparison fails. If no
      // card was found, the third item is undefined and the check fails too.
      expect([value, isReadable(entry), card && hasPicture(`taskmanager/${card.icon}.png`)]).toEqual([
        value,
        true,
        true,
      ]);
    }
  }
}

it('of rules', async () => {
  const [primary] = SystemData.getGateways();
  const home = new RulesHome(new GatewayIds(primary!, []), MGateway.getUXA(primary)!);
  // The skeleton comes first in the spread, so `active` is 1 whatever the skeleton says. Triggers
  // and conditions are given this store, actions are not.
  const rule = new MRulesStore({ ...MRulesSkeletons.rule(), active: 1 });
  const { trigger, conditions, actions } = rules.MRulesEditElements;
  await check(trigger(home, rule), rules.MRulesEditElementFactory.trigger(home));
  await check(conditions(home, rule), rules.MRulesEditElementFactory.conditions(home));
  await check(actions(home), rules.MRulesEditElementFactory.actions(home));
});

it('of tasks', async () => {
  const home = new TaskHome(SystemData.getGateways()[0]!);
  const { triggers, conditions, actions } = tasks.MTaskEditElements;
  await check(triggers(home), tasks.MTaskEditElementFactory.triggers(home));
  await check(conditions(home), tasks.MTaskEditElementFactory.conditions(home));
  await check(actions(home), tasks.MTaskEditElementFactory.actions(home));
  // `check` looks only at what is offered and wouldn't notice a missing action, so this one is
  // asked for by name.
  expect(actions(home).map(({ value }) => value)).toContain('action_http');
});
