/** The editor of a scene that the gateway plays. Its commands are the actions of rules. */
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import { CFG } from '../../core/config';
import type { ActionRecord } from '../../core/records';
import { View } from '../../core/view';
import type { Side } from '../../services/keeping';
import { keepScene } from '../../services/scene-keeper';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { carryOut } from '../editor/carry-out';
import { Container } from '../editor/container';
import { type EditedRule, MRulesStore } from '../editor/rule-store';
import { MRulesSkeletons, type RuleAction } from '../model/rules';
import { addNameTo, isComplete, MRulesActionsAlwaysContainerView } from '../rules/editor';
import { MRulesEditElements } from '../rules/elements';
import type { RulesHome } from '../rules/home';
import { deleteScene, saveRow } from './gateway-scenes';

export const MActionEditElements = {
  actions: (home: RulesHome) => MRulesEditElements.actions(home, CFG.actions.elements),
};

/** What is opened: for a new scene, its row has no id yet. */
interface OpenedScene {
  row: Partial<ActionRecord> & { name: string };
  commands: RuleAction[];
}

export class MActionEditView extends View {
  private readonly edited: MRulesStore;
  private readonly guard = new Guard(() => [this.edited.getState(), this.isFavorite]);
  private readonly container: Container;
  private readonly keeper: ReturnType<typeof keepScene<RuleAction>>;
  /** Changed by the star of its page. */
  isFavorite: boolean;

  constructor(
    private readonly home: RulesHome,
    private readonly opened: OpenedScene,
  ) {
    super();
    const { row, commands } = opened;
    this.edited = new MRulesStore({ ...MRulesSkeletons.rule(), name: row.name, actions: commands } as EditedRule);
    this.keeper = keepScene(home.gateway, row.id === undefined ? null : String(row.id), this.commands);
    this.isFavorite = !!row.fav;
    const { config } = MRulesActionsAlwaysContainerView(home, this.edited, () => MActionEditElements.actions(home));
    this.container = new Container({ ...config, title: text('actions') });
  }
  private get commands(): RuleAction[] {
    return (this.edited.getState()?.actions ?? []) as RuleAction[];
  }

  render(container: HTMLElement): void {
    const { row } = this.opened;
    const parts = el('div', { class: 'automation' });
    const buttons = new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save());
    if (row.id !== undefined) buttons.addButton('delete', text('delete'), 'red', () => void this.delete());
    const form = addNameTo(new MFormBuilder(), this.edited).build();
    container.append(el('div', { class: 'scene-editor' }, form, parts, buttons.build()));
    this.show(this.container, parts);
    this.guard.begin();
  }
  override canDestroy = (): boolean => this.guard.mayLeave();
  override onFab(): void {
    void this.container.addElement();
  }

  private async save(): Promise<void> {
    if (!isComplete(this, this.edited, this.container.problems())) return;
    const { primary } = this.home;
    const request = (side?: Side): Promise<string> => this.keeper.save(this.commands, side);
    const saved = await carryOut({ request, canBeNew: true, done: 'success_general' });
    if (!saved) return;
    const id = Number(saved.result);
    const [known] = SystemData.getActions((row) => isSameIndex(row.id, id) && isSameIndex(row.gateway, primary.index));
    const name = this.edited.getState()?.name ?? '';
    saveRow(primary, { id, name, fav: this.isFavorite, order: known?.order });
    this.guard.release();
    MPageHandler.back();
    MEvents.trigger(MEvents.SCENE_EDITED, id);
  }

  private async delete(): Promise<void> {
    await deleteScene(this.opened.row as ActionRecord, this.home.primary, this.keeper, () => {
      this.guard.release();
      MPageHandler.back();
    });
  }
}
