/** Device groups: several devices of one kind, which the primary gateway switches as one. */
import { views } from '../../core/registry';
import { addRoutes } from '../../ui/routes';

views.registerLazy(() => import('./settings'), 'MGroupSettingsView');
addRoutes({ 'add-group': async (...place) => (await import('./settings')).openNewGroup(...place) });
