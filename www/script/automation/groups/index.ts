/** Device groups: several devices of one kind, which the primary gateway switches as one. */
import { views } from '../../core/registry';
import { addRoutes } from '../../ui/routes';

views.registerLazy(() => import('./settings'), 'MGroupSettingsView');
addRoutes({ 'add-group': async (...args: [number, never]) => (await import('./settings')).openNewGroup(...args) });
