/** What both lists of automations do: they read, show what there is, and follow what is changed. */
import type { Task } from '../../../modules/taskmanager';
import { View } from '../../core/view';
import { uxaGateways } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { settle } from '../../ui/settle';
import { LongList, MEmptyListView } from '../../ui/widgets';
import { addAutomation } from './changes';
import { type Automations, readAutomations, refresher } from './reading';

/** Where there is only one gateway, its name says nothing. */
export const gatewayNameOf = ({ uxa }: Task): string | undefined =>
  uxaGateways().length > 1 ? uxa._gateway?.name : undefined;

export abstract class AutomationListView extends View {
  protected readonly place = el('div', { class: 'automation-list device-rows' });
  private readonly list = new LongList(this.place, this.scope);
  protected found: Automations = { tasks: [], rules: [], hasFailed: false };
  /** Says that there is nothing yet. */
  protected abstract readonly nothing: TextKey;
  protected readonly refresh = refresher(
    this.scope,
    () => this.cover(() => this.read()),
    (found, target) => this.take(found, target),
  );

  /** Makes their rows, in their order. */
  protected abstract rowsOf(found: Automations): (() => HTMLElement)[];
  /** The row to show after a rule was changed or deleted. */
  protected rowNear?(rule: number): number | undefined;
  protected read(): Promise<Automations> {
    return readAutomations();
  }
  protected cover<T>(work: () => Promise<T>): Promise<T> {
    return busy(null, work, this.place);
  }

  render(container: HTMLElement): void {
    container.append(this.place);
    const refresh = (_event: unknown, target?: unknown): void => void this.refresh(target);
    this.scope.add(MEvents.on(MEvents.TASK_EDITED, MEvents.TASK_DELETED, refresh));
    void this.refresh();
  }
  onAdd(): void {
    void addAutomation(this.found);
  }

  private take(found: Automations, target: unknown): void {
    this.found = found;
    if (found.hasFailed) MNoty.warning(text('errorgettingtasks'));
    // What a finger was about to hit may be something else now.
    if (this.place.childElementCount) settle();
    const rows = this.rowsOf(found);
    this.list.show(rows.map((row) => (place) => place.append(row())));
    if (!rows.length) this.drawEmpty(found.hasFailed);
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
