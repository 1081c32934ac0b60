/** The screens through which the app is entered, and on which it is used every day. */
import { addRootRoutes } from '../ui/routes';
import { type EulaActions, MEulaPage } from './eula';
import { openLogin } from './login';
import './routes-dashboard';
import './routes-lists';
import './routes-settings';
import './routes-setup';

addRootRoutes({
  eula: (actions: EulaActions) => new MEulaPage(actions),
  login: openLogin,
});
