/** Timer tasks: listed on a page and on the dashboards, and edited. */
import { views } from '../../core/registry';
import { addRoutes } from '../../ui/routes';

views.registerLazy(() => import('./simple'), 'MSimpleTaskListView');
addRoutes({
  'task-list': async () => (await import('./pages')).openTasks(),
  'task-edit': async (...task) => (await import('./pages')).openTask(...task),
});
