/** What both lists of automations do: they read, show what there is, and follow what is changed. */
import type { Task } from '../../../modules/taskmanager';
import { View } from '../../core/view';
import { gatewayWithMac, uxaGateways } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { settle } from '../../ui/settle';
import { LongList, MEmptyListView } from '../../ui/widgets';
import type { ListedRule } from '../model/rules';
import { addAutomation } from './changes';
import { Gathering, type Reading } from './gathering';
import { type Automation, type Automations, askForAutomations, inOwnOrder, tellUnread } from './reading';

/** Where there is only one gateway, its name says nothing. */
export const gatewayNameOf = ({ uxa }: Task): string | undefined =>
  uxaGateways().length > 1 ? uxa._gateway?.name : undefined;
/** Most are the primary's. */
export const otherGatewayOf = ({ mac }: ListedRule): string | undefined => {
  const gateway = gatewayWithMac(mac);
  return gateway?.info._secondary ? gateway.name : undefined;
};

export abstract class AutomationListView extends View {
  protected readonly place = el('div', { class: 'automation-list device-rows' });
  private readonly list = new LongList(this.place, this.scope);
  protected found: Automations = { tasks: [], rules: [] };
  /** Says that there is nothing yet. */
  protected abstract readonly nothing: TextKey;
  private readonly gathering = new Gathering<Automation>(this.scope, {
    ask: () => this.ask(),
    cover: (work) => this.cover(work),
    show: (found, hasFailed, target) => this.take(found, hasFailed, target),
    tellMissing: tellUnread,
  });

  /** Makes their rows, in their order. */
  protected abstract rowsOf(found: Automations): (() => HTMLElement)[];
  /** The row to show after a rule was changed or deleted. */
  protected rowNear?(rule: number): number | undefined;
  protected ask(): Reading<Automation>[] {
    return askForAutomations();
  }
  protected cover(work: () => Promise<void>): Promise<void> {
    return busy(null, work, this.place);
  }

  render(container: HTMLElement): void {
    container.append(this.place);
    const { TASK_EDITED, TASK_DELETED } = MEvents;
    const follow = (_event: unknown, target?: unknown, switched?: Automation): void => {
      if (!switched || !this.shows(switched)) this.refresh(target);
    };
    this.scope.add(MEvents.on(TASK_EDITED, TASK_DELETED, follow));
    this.gathering.follow();
    this.refresh();
  }
  /** Whether it was switched in this list, whose row shows that already. */
  private shows(automation: Automation): boolean {
    const { tasks, rules } = this.found;
    return [...tasks, ...rules].includes(automation);
  }
  private refresh(target?: unknown): void {
    const { tasks, rules } = this.found;
    // That there is nothing may have just changed.
    if (!tasks.length && !rules.length) this.place.replaceChildren();
    this.gathering.refresh(target);
  }
  onAdd(): void {
    void addAutomation(this.found);
  }

  private take(found: Automation[], hasFailed: boolean, target: unknown): void {
    this.found = inOwnOrder(found);
    // What a finger was about to hit may be something else now.
    if (this.place.childElementCount) settle();
    const rows = this.rowsOf(this.found);
    this.list.show(rows.map((row) => (place) => place.append(row())));
    if (!rows.length) this.drawEmpty(hasFailed);
    const row = target === undefined ? undefined : this.rowNear?.(Number(target));
    if (row !== undefined) this.list.scrollTo(row);
  }
  private drawEmpty(hasFailed: boolean): void {
    const empty = new MEmptyListView().setTitle(text('tasks'));
    if (hasFailed) empty.setDescription(text('errorgettingtasks'));
    else {
      empty.setDescription(text(this.nothing)).setActionText(text('add_task'));
      empty.setCallback(() => this.onAdd());
    }
    empty.render(this.place);
  }
}
