/** Opens the pages of scenes. */
import { SystemData } from '../../../modules/systemdata';
import type { ActionRecord } from '../../core/records';
import { takesChanges } from '../../services/gateway';
import { listedScene } from '../../services/scene-keeper';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { MViewPage, openOnce, type ViewPageConfig } from '../../ui/viewpage';
import { carryOut } from '../editor/carry-out';
import type { RuleAction } from '../model/rules';
import { openHome } from '../rules/home';
import { MActionEditView } from './action-editor';
import { MEditSceneView } from './editor';
import { scenePrimary } from './listed';
import { MSceneListView } from './manage';
import type { AppScene } from './records';

const icon = 'menu/scenes.png';

export function openScenes(): void {
  const view = new MSceneListView();
  const add = { icon: 'icons/add.png', label: MUI.text('add'), callback: () => view.onAdd() };
  openOnce({ id: 'scene-list', icon, title: text('scenes'), view, iconRight: add });
}

/** A page with a star for favourites in its header. */
function openStarred(config: ViewPageConfig, isFavorite: boolean, toggled: (isOn: boolean) => void): void {
  let isOn = isFavorite;
  const callback = (): void => {
    isOn = !isOn;
    page.header?.showStar(isOn);
    toggled(isOn);
  };
  const star = { icon: 'favorites/inactive.png', label: MUI.text('favorites'), callback };
  const page = new MViewPage({ ...config, iconRight: star });
  page.header?.showStar(isOn);
}

/** The event tells the index of an app's scene. One of the gateway may be new and have none yet: there it is the star. */
const tellStarred = (isOn: boolean, told: number | boolean): void =>
  MEvents.trigger(isOn ? MEvents.FAVORITE_ADDED : MEvents.FAVORITE_DELETED, told);

/** Without a scene, for a new one. */
export function openSceneEditor(scene?: AppScene): void {
  const view = new MEditSceneView(scene);
  const config = { id: 'scenes-edit', icon, title: scene?.name ?? text('new_scene'), view };
  if (!scene) return void openOnce(config);
  openStarred(config, !!scene._isFav, (_isFav) => {
    const [stored] = SystemData.getScenes(({ index }) => index === scene.index);
    if (stored) SystemData.saveScene({ ...stored, _isFav });
    tellStarred(_isFav, scene.index);
  });
}

/** With the row of a scene that the gateway keeps, or for a new one. It opens as it is on the gateway now. */
export async function addAction(row?: ActionRecord): Promise<void> {
  const isWaitedFor = MPageHandler.staying();
  const primary = await busy(null, () => scenePrimary().catch(() => null));
  if (!primary) return MNoty.warning(text('errorgettingscenes2'));
  const home = await busy(null, async () => (await takesChanges(primary)) && openHome({ mac: primary.info.mac }));
  if (!home) return;
  const request = (): Promise<RuleAction[]> => listedScene<RuleAction>(primary, row!).current();
  const gone = (): void => MEvents.trigger(MEvents.SCENE_DELETED);
  const read = row && (await carryOut({ request, failed: 'errorgettingscenes2', gone }));
  if ((row && !read) || !isWaitedFor()) return;
  const commands = read?.result ?? [];
  const name = row?.name ?? MUI.text('new_scene');
  const view = new MActionEditView(home, { row: { ...row, name }, commands });
  openStarred({ id: 'action-edit', icon, title: name, view, floatingActionButton: true }, !!row?.fav, (isOn) => {
    view.isFavorite = isOn;
    tellStarred(isOn, isOn);
  });
}
