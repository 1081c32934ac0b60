/** Opens the screen on which devices are added to a room. */
import { addRoutes } from '../../ui/routes';

addRoutes({
  'add-device': async (...place) => (await import('./page')).openAddDevice(...place),
});
