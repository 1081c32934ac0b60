/** The editor of a scene that the gateway plays. Its commands are the actions of rules. */
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import { CFG } from '../../core/config';
import { sameContent } from '../../core/format';
import type { ActionRecord } from '../../core/records';
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { carryOut } from '../editor/carry-out';
import { Container } from '../editor/container';
import { Merger, type Side } from '../editor/merge';
import { type EditedRule, editRule, MRulesStore } from '../editor/rule-store';
import { MRulesSkeletons, type RuleAction } from '../model/rules';
import { addNameTo, alwaysContainer, isComplete } from '../rules/editor';
import { MRulesEditElements } from '../rules/elements';
import type { RulesHome } from '../rules/home';
import { deleteScene, saveRow, storedScenes, storeScene } from './gateway-scenes';

export const MActionEditElements = {
  actions: (home: RulesHome) => MRulesEditElements.actions(home, CFG.actions.elements),
};

/** What is opened: for a new scene, its row has no id yet. */
export interface OpenedScene {
  row: Partial<ActionRecord> & { name: string };
  commands: RuleAction[];
}

export class MActionEditView extends View {
  private readonly guard = new Guard(() => [MRulesStore.getState(), this.isFavorite]);
  private readonly container: Container;
  private readonly merger: Merger<RuleAction[], { commands?: RuleAction[] }>;
  private isFavorite: boolean;
  /** The scenes that were there before a new one was sent. */
  private known?: string[];

  constructor(
    private readonly home: RulesHome,
    private readonly opened: OpenedScene,
  ) {
    super();
    const { row, commands } = opened;
    editRule({ ...MRulesSkeletons.rule(), name: row.name, actions: commands } as EditedRule);
    this.merger = new Merger(this.commands, (commands) => ({ commands }), { names: { commands: 'actions' } });
    this.isFavorite = !!row.fav;
    const { config } = alwaysContainer(home, () => MActionEditElements.actions(home));
    this.container = new Container({ ...config, title: text('actions') });
  }
  private get commands(): RuleAction[] {
    return (MRulesStore.getState()?.actions ?? []) as RuleAction[];
  }

  render(container: HTMLElement): void {
    const { row } = this.opened;
    const parts = el('div', { class: 'automation' });
    const buttons = new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save());
    if (row.id !== undefined) buttons.addButton('delete', text('delete'), 'red', () => void this.delete());
    const form = addNameTo(new MFormBuilder(), row.name).build();
    container.append(el('div', { class: 'scene-editor' }, form, parts, buttons.build()));
    this.show(this.container, parts);
    // The page's star tells what it has become.
    const starred = (_event: unknown, isOn: boolean): void => {
      this.isFavorite = isOn;
    };
    this.scope.add(MEvents.on(MEvents.FAVORITE_ADDED, MEvents.FAVORITE_DELETED, starred));
    this.guard.begin();
  }
  override canDestroy = (): boolean => this.guard.mayLeave();
  override onFab(): void {
    void this.container.add();
  }

  private async save(): Promise<void> {
    if (!isComplete(this.container.problems())) return;
    const { primary } = this.home;
    const saved = await carryOut({ gateway: primary, request: (side) => this.store(side), done: 'success_general' });
    if (!saved) return;
    const id = Number(saved.result);
    const [known] = SystemData.getActions((row) => isSameIndex(row.id, id) && isSameIndex(row.gateway, primary.index));
    const name = MRulesStore.getState()?.name ?? '';
    saveRow(primary, { id, name, fav: this.isFavorite, order: known?.order });
    this.guard.release();
    MPageHandler.back();
    MEvents.trigger(MEvents.SCENE_EDITED, id);
  }

  /** Gives the scene's id. What another phone has changed meanwhile stays. */
  private async store(side?: Side): Promise<string> {
    const { home, merger, known, opened } = this;
    const stored = await storedScenes(home.gateway);
    // It is there already when only the answer got lost.
    const made = known && Object.keys(stored).find((key) => !known.includes(key) && merger.isOwn(stored[key]!));
    const id = made ?? String(opened.row.id);
    const now = Object.hasOwn(stored, id) ? stored[id] : null;
    // A scene that is gone gets a new id: its old one may be another's by now.
    if (!now) this.known = Object.keys(stored);
    const { commands = [] } = merger.merge(this.commands, now, side);
    return sameContent(commands, now) ? id : storeScene(home.gateway, now ? id : null, commands);
  }

  private async delete(): Promise<void> {
    await deleteScene(this.opened.row as ActionRecord, this.home.primary, () => {
      this.guard.release();
      MPageHandler.back();
    });
  }
}
