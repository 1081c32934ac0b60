/** The lists of scenes. They open with what the app knows, and follow the gateway. */
import { MRemoteHandler } from '../../core/modes';
import type { Scope } from '../../core/scope';
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { settle } from '../../ui/settle';
import { type DrawRow, LongList, MEmptyListView } from '../../ui/widgets';
import { type ListedScene, Scenes, scenePrimary } from './listed';
import { MSimpleSceneListItemView } from './rows';

/** New scenes are the primary gateway's, which everybody in the home can play. Only without one they are the app's. */
async function addScene(): Promise<void> {
  if (MRemoteHandler.isRemote()) return MNoty.info(text('t_not_in_remotemode'));
  try {
    const primary = await busy(null, scenePrimary);
    openScreen(primary ? 'action-edit' : 'scenes-edit');
  } catch {
    MNoty.warning(text('errorgettingscenes2'));
  }
}

export abstract class SceneListView extends View {
  protected readonly scenes = new Scenes();
  protected abstract readonly place: HTMLElement;
  /** Ends with the rows that are shown now. */
  protected shown?: Scope;
  private drawn = '';
  private refreshes = 0;

  private list?: LongList;

  protected abstract rowOf(scene: ListedScene): DrawRow;
  /** The scene that was changed, or what stands where one was. */
  protected sceneNear?(target: number): ListedScene | undefined;

  render(container: HTMLElement): void {
    this.list = new LongList(this.place, this.scope);
    container.append(this.place);
    const refresh = (_event: unknown, target?: number): void => void this.refresh(target);
    this.scope.add(MEvents.on(MEvents.SCENE_EDITED, MEvents.SCENE_DELETED, refresh));
    void this.refresh();
  }
  onAdd(): void {
    void addScene();
  }

  protected async refresh(target?: number): Promise<void> {
    const refresh = ++this.refreshes;
    const isKnown = this.scenes.all().length > 0;
    if (isKnown) this.draw();
    const scene = target === undefined ? undefined : this.sceneNear?.(Number(target));
    if (scene) this.list?.scrollTo(this.scenes.all().indexOf(scene));
    const load = (): Promise<void> => this.scenes.load();
    await (isKnown ? load() : busy(null, load, this.place));
    if (!this.scope.ended && refresh === this.refreshes) this.draw();
  }

  /** Nothing moves under a finger when nothing has changed. */
  private draw(): void {
    const scenes = this.scenes.all();
    const state = JSON.stringify([scenes, this.scenes.hasFailed]);
    if (state === this.drawn) return;
    if (this.drawn) settle();
    this.drawn = state;
    this.shown?.end();
    this.shown = this.scope.child();
    this.list?.show(scenes.map((scene) => this.rowOf(scene)));
    if (!scenes.length) this.drawEmpty();
  }
  private drawEmpty(): void {
    const empty = new MEmptyListView().setTitle(text('scenes'));
    if (this.scenes.hasFailed) empty.setDescription(text('errorgettingscenes2'));
    else empty.setDescription(text('no_scenes')).setCallback(() => this.onAdd());
    empty.render(this.place);
  }
}

/** For playing them. */
export class MSimpleScenesListView extends SceneListView {
  protected readonly place = el('div', { class: 'task-list-view device-rows' });

  protected rowOf(scene: ListedScene): DrawRow {
    return (place) => {
      const row = new MSimpleSceneListItemView(scene, this.scenes.primary);
      this.shown?.onEnd(() => row.scope.end());
      row.render(place);
    };
  }
}
