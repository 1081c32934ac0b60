/** Scenes: played from the dashboards and the favourites, made and changed on pages of their own. */
import { views } from '../../core/registry';
import { addRoutes, type OpenScreen } from '../../ui/routes';
import { MSimpleSceneListItemView } from './rows';

type Pages = typeof import('./pages');
const page =
  (name: keyof Pages): OpenScreen =>
  async (...args) =>
    ((await import('./pages'))[name] as OpenScreen)(...args);

views.register({ MSimpleSceneListItemView });
views.registerLazy(() => import('./list'), 'MSimpleScenesListView');
addRoutes({
  'scene-list': page('openScenes'),
  'scenes-edit': page('openSceneEditor'),
  'action-edit': page('openActionEditor'),
});
