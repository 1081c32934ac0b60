/** The backups of the gateways, by the names under which others open their screens. */
import { addPages } from '../../ui/page-table';

const icon = 'settings/gateway_backup.png';

addPages({
  'gateway-backup-list': [icon, 'gateway_backup', async () => new (await import('./list')).MGatewayBackupListView()],
  'gateway-backup': [icon, 'gateway_backup', async () => new (await import('./create')).MGatewayBackup()],
  'gateway-backup-restore': [
    icon,
    'gateway_backup',
    async (entry) => new (await import('./restore')).MGatewayBackupRestore(entry),
  ],
});
