/** The page on which scenes are put into order, copied, changed and deleted. */
import { SystemData } from '../../../modules/systemdata';
import type { ActionRecord } from '../../core/records';
import { deletionConfirmed } from '../../devices/confirm';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { openScreen } from '../../ui/routes';
import { tap } from '../../ui/touch';
import { type DrawRow, picture } from '../../ui/widgets';
import { isReady } from '../tasks/gateways';
import { copyScene, deleteScene } from './gateway-scenes';
import { SceneListView } from './list';
import { copyName, type ListedScene, moveScene, sceneName } from './listed';
import { type AppScene, isAppScene } from './records';

type Controls = readonly [icon: string, label: TextKey, run: () => unknown][];

const idOf = (scene: ListedScene): string => (isAppScene(scene) ? String(scene.index) : `action-${scene.id}`);

export class MSceneListView extends SceneListView {
  protected readonly place = el('div', { class: 'scene-cards' });

  protected rowOf(scene: ListedScene): DrawRow {
    return (place) => place.append(this.card(scene));
  }

  private card(scene: ListedScene): HTMLElement {
    const controls: Controls = [
      ['icons/arrow_down.png', 'move_down', () => this.move(scene, 1)],
      ['icons/arrow_up.png', 'move_up', () => this.move(scene, -1)],
      ...(isAppScene(scene) ? this.appControls(scene) : this.gatewayControls(scene)),
    ];
    const header = el('header', null, picture('scenes/scene.png'), el('h2', { class: 'caps' }, sceneName(scene)));
    const buttons = controls.map(([icon, label, run]) =>
      tap(el('div', { class: 'task-item-button', 'aria-label': String(text(label)) }, picture(icon)), () => void run()),
    );
    const row = el('div', { class: 'task-item-buttons' }, ...buttons);
    return el('article', { class: 'task-list-item scene-card', id: idOf(scene) }, header, row);
  }

  private move(scene: ListedScene, by: 1 | -1): void {
    moveScene(this.scenes.all(), scene, by);
    void this.refresh(isAppScene(scene) ? undefined : Number(scene.id));
  }

  private appControls(scene: AppScene): Controls {
    return [
      ['scenes/copy.png', 'copy', () => this.copy(scene)],
      ['scenes/edit.png', 'edit', () => openScreen('scenes-edit', scene)],
      [
        'scenes/delete.png',
        'delete',
        async () => {
          if (!(await deletionConfirmed(text('t_delete_scene_confirm'), scene.name))) return;
          SystemData.deleteScenes(({ index }) => index === scene.index);
          MEvents.trigger(MEvents.SCENE_DELETED);
        },
      ],
    ];
  }
  private copy({ index: _index, order: _order, ...scene }: AppScene): void {
    const names = SystemData.getScenes().map(({ name }) => name);
    SystemData.addScene({ ...structuredClone(scene), name: copyName(scene.name, MUI.text('copy'), names) });
    void this.refresh();
  }

  private gatewayControls(row: ActionRecord): Controls {
    const primary = this.scenes.primary!;
    return [
      [
        'scenes/copy.png',
        'copy',
        async () => {
          const id = await copyScene(row, primary);
          if (id !== undefined && !this.scope.ended) void this.refresh(id);
        },
      ],
      ['scenes/edit.png', 'edit', () => openScreen('action-edit', row)],
      ['scenes/delete.png', 'delete', async () => (await isReady(primary)) && deleteScene(row, primary)],
    ];
  }

  /** After a deletion, what stands near the place of the scene that is gone. */
  protected override sceneNear(target: number): ListedScene | undefined {
    const scenes = this.scenes.all().filter((scene) => !isAppScene(scene));
    const below = Array.from({ length: Math.max(target - 1, 0) }, (_, index) => target - 1 - index);
    const near = [target, target + 1, ...below].map((id) => scenes.find((scene) => Number(scene.id) === id));
    return near.find((scene) => scene);
  }
}
