/** Scenes: played from the dashboards and the favourites, made and changed on pages of their own. */
import { views } from '../../core/registry';
import { addRoutes } from '../../ui/routes';
import { MSimpleSceneListItemView } from './rows';

views.register({ MSimpleSceneListItemView });
views.registerLazy(() => import('./list'), 'MSimpleScenesListView');
addRoutes({
  'scene-list': async () => (await import('./pages')).openScenes(),
  'scenes-edit': async (scene) => (await import('./pages')).openSceneEditor(scene),
  'action-edit': async (row) => (await import('./pages')).addAction(row),
});
