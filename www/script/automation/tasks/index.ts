/** Timer tasks: listed on a page and on the dashboards, and edited. */
import { views } from '../../core/registry';
import { addRoutes, type OpenScreen } from '../../ui/routes';

type Pages = typeof import('./pages');
const page =
  (name: keyof Pages): OpenScreen =>
  async (...args) =>
    ((await import('./pages'))[name] as OpenScreen)(...args);

views.registerLazy(() => import('./simple'), 'MSimpleTaskListView');
addRoutes({ 'task-list': page('openTasks'), 'task-edit': page('openTask') });
