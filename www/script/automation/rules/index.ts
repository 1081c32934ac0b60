/** The page on which a rule is made or changed. */
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { addRoutes } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import type { ListedRule, Rule } from '../model/rules';

/** With a rule of a list, or with a new one that already has some fields; `rules` are those of the list. */
async function openRule(listed?: Rule & Partial<ListedRule>, rules?: readonly ListedRule[]): Promise<void> {
  const isWaitedFor = MPageHandler.staying();
  const [{ MRuleEditView }, { openHome, rulesOf }, { MRulesSkeletons, completed }] = await Promise.all([
    import('./editor'),
    import('./home'),
    import('../model/rules'),
  ]);
  const home = await openHome(listed, rules);
  if (!home) return;
  const { id, mac } = listed ?? {};
  // Another phone may have changed it since it was listed.
  const stored = id && (await busy(text('pleasewait'), () => rulesOf(home.gateway, 'rule')).catch(() => null))?.[id];
  if (id && !stored) return MNoty.error(text('error_getting_task_data'));
  const rule = stored ? { ...completed(stored), id, mac } : listed;
  // An impatient second tap must not take the first one's rule out of the editor's store.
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
