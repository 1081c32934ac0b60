/** Opens the screens of the account's cloud connections. */
import type { View } from '../../core/view';
import { text } from '../../ui/markup';
import { addRoutes, openScreen } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';

const icon = 'settings/cloud.png';
const WIZARD = 'add-cloud-connection';

addRoutes({
  'cloud-connections': async () => {
    // The view is imported when the route is opened, so its code isn't loaded along with the
    // routes.
    const { MCloudConnectionsView } = await import('./list');
    const add = { icon: 'icons/add.png', label: text('add').toString(), callback: () => openScreen(WIZARD) };
    open('cloud-connections', new MCloudConnectionsView(), { iconRight: add });
  },
  [WIZARD]: async () => open(WIZARD, new (await import('./wizard')).MAddCloudConnectionView()),
});

/**
 * Set only after `addRoutes` has run, so no route may be called during that call. `more` is spread
 * last and can replace the icon or the title.
 */
const open = (id: string, view: View, more: Partial<Parameters<typeof openOnce>[0]> = {}): unknown =>
  openOnce({ id, view, icon, title: text('cloud_connections'), ...more });
