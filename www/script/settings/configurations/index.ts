/** The screens that save the app's configuration and load it again, by the names under which others open them. */
import { text } from '../../ui/markup';
import { addPages } from '../../ui/page-table';
import { addRoutes } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';

const icon = 'settings/configurations.png';

addPages({
  configs: [icon, 'configurations', async () => new (await import('./menu')).MConfigurationsView()],
  'list-configs': [
    'settings/load-from-cloud.png',
    'load_config_cloud',
    async () => new (await import('./list')).MConfigurationsListView(),
  ],
  'save-config': [
    'settings/save-to-cloud.png',
    'save_config_cloud',
    async (name) => new (await import('./saving')).MSaveConfigView(name),
  ],
  cloud_export: [
    'settings/cloud-export.png',
    'cloud_export',
    async () => new (await import('./export')).MCloudExportView(),
  ],
});

addRoutes({
  /** In place of setting a gateway up, when there are no settings yet. */
  'load-config': async () => {
    const view = new (await import('./first-run')).MLoadConfigsMenuView();
    openOnce({ id: 'configs', icon, title: text('load_config'), view });
  },
});
