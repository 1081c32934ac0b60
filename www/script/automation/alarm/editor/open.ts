/** Opens the editor with the rule as it is now. */
import type { AlarmMode } from '../../../services/alarm';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { MViewPage } from '../../../ui/viewpage';
import { RulesHome } from '../../rules/home';
import { type AlarmKind, readRule, ruleIdOf } from '../stored';
import { headOf } from './events';
import { MEditAlarmView } from './view';

export async function openAlarmEditor({ ids, gateway }: RulesHome, mode: AlarmMode, kind: AlarmKind): Promise<void> {
  // A failed read becomes null and ends in the same warning as a rule that isn't there. Several
  // taps can wait here at once, so the look for an open page has to come after it, with no further
  // wait before the page is made.
  const rule = await busy(text('pleasewait'), () => readRule(gateway, ruleIdOf(mode, kind)).catch(() => null));
  if (!rule) return MNoty.warning(text('t_error_getting_alarmrules'));
  // An impatient second tap opens no second editor.
  if (MPageHandler.has('edit-alarm')) return;
  // The editor gets a home of its own, with the ids and gateway of the one handed in.
  const view = new MEditAlarmView(new RulesHome(ids, gateway, [], 'alarm'), mode, kind, rule);
  new MViewPage({ id: 'edit-alarm', ...headOf(mode), view, floatingActionButton: true });
}
