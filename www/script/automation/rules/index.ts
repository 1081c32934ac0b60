/** The page on which a rule is made or changed. */
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { addRoutes } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import type { ListedRule, Rule } from '../model/rules';

/** With a rule of a list, or with a new one that already has some fields; `rules` are those of the list. */
async function openRule(listed?: Rule & Partial<ListedRule>, rules?: readonly ListedRule[]): Promise<void> {
  const isWaitedFor = MPageHandler.staying();
  const [{ MRuleEditView }, { openHome }, { carryOut }, { keepRule }, { MRulesSkeletons, completedRule }] =
    await Promise.all([
      import('./editor'),
      import('./home'),
      import('../editor/carry-out'),
      import('../model/rule-keeper'),
      import('../model/rules'),
    ]);
  const home = await openHome(listed, rules);
  if (!home) return;
  const { id, mac } = listed ?? {};
  // Another phone may have changed it since it was listed.
  const request = (): Promise<Rule> => keepRule(home.gateway, listed!).current();
  const gone = (): void => MEvents.trigger(MEvents.TASK_DELETED);
  const stored = id && (await carryOut({ request, failed: 'error_getting_task_data', gone }));
  if (id && !stored) return;
  const rule = stored ? { ...completedRule(stored.result), id, mac } : listed;
  // An impatient second tap opens no second editor.
  if (!isWaitedFor()) return;
  new MViewPage({
    id: 'rule-edit',
    icon: 'menu/tasks.png',
    title: rule?.id ? rule.name : text('new_task'),
    view: new MRuleEditView(home, rule ?? MRulesSkeletons.rule()),
    floatingActionButton: true,
  });
}

addRoutes({ 'rule-edit': openRule });
