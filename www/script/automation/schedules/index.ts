/** Heating schedules, which the gateways run. */
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { addRoutes } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';

/**
 * The list, and the editor with it, is loaded when the page is opened; a static import would load
 * both along with the route.
 */
async function openSchedules(): Promise<void> {
  const { MHeatingScheduleListView } = await import('./list');
  const view = new MHeatingScheduleListView();
  const add = { icon: 'icons/add.png', label: MUI.text('add'), callback: () => void view.onAdd() };
  const icon = 'menu/heating_schedules.png';
  openOnce({ id: 'heating-schedules', icon, title: text('heating_schedules'), view, iconRight: add });
}

// Runs on import, so loading this module is what registers the route.
addRoutes({ 'heating-schedules': openSchedules });
