/** Opens the list of the phones that get the account's push messages. */
import { addPages } from '../../ui/page-table';

addPages({
  'push-devices': [
    'settings/pushdevices.png',
    'pushdevices',
    async () => new (await import('./list')).MPushDevicesListView(),
  ],
});
