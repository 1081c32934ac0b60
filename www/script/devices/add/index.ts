/** Opens the screen on which devices are added to a room. */
import { addRoutes } from '../../ui/routes';

addRoutes({
  'add-device': async (room: number, category?: string) => (await import('./page')).openAddDevice(room, category),
});
