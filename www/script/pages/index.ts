/** The screens through which the app is entered, and on which it is used every day. */
import { addRootRoutes } from '../ui/routes';
import { MDashboardPage } from './dashboard/page';
import { type EulaActions, MEulaPage } from './eula';
import { openLogin } from './login';
import './routes-lists';
import './routes-settings';

addRootRoutes({
  eula: (actions: EulaActions) => new MEulaPage(actions),
  login: openLogin,
  /** With a model key it opens above other pages, for a further gateway. */
  setup: async (model?: string, done?: () => void) => (await import('./setup')).openSetup(model, done),
  dashboard: () => new MDashboardPage(),
});
