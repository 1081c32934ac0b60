/** The pages of the imports. The menu of the configurations opens them by these names. */
import type { View } from '../../../core/view';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { addRoutes } from '../../../ui/routes';
import { openOnce } from '../../../ui/viewpage';

const open = (id: TextKey, load: () => Promise<View>) => async (): Promise<void> => {
  openOnce({ id, view: await load(), icon: 'settings/zireridi_migration.png', title: text(id) });
};

addRoutes({
  pct14_import_export: open(
    'pct14_import_export',
    async () => new (await import('./pct14-screens')).MPCT14ImportExportView(),
  ),
  migrate_eltako_zireridi: open(
    'migrate_eltako_zireridi',
    async () => new (await import('./zireridi')).MZireRidiImport(),
  ),
});
