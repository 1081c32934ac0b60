/** The pages of the imports. The menu of the configurations opens them by these names. */
import { addPages } from '../../../ui/page-table';

const icon = 'settings/zireridi_migration.png';

addPages({
  pct14_import_export: [
    icon,
    'pct14_import_export',
    async () => new (await import('./pct14-screens')).MPCT14ImportExportView(),
  ],
  migrate_eltako_zireridi: [
    icon,
    'migrate_eltako_zireridi',
    async () => new (await import('./zireridi')).MZireRidiImport(),
  ],
});
