/** The screens through which the app is entered, and on which it is used every day. */
import { addRootRoutes } from '../ui/routes';
import { MDashboardPage } from './dashboard/page';
import { MEulaPage } from './eula';
import { openLogin } from './login';
import './routes-lists';
import './routes-settings';

addRootRoutes({
  eula: (actions) => new MEulaPage(actions),
  login: openLogin,
  setup: async (...gateway) => (await import('./setup')).openSetup(...gateway),
  dashboard: () => new MDashboardPage(),
});
