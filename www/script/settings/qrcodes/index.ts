/** The archive of the QR codes on the user's devices, by the names under which others open its screens. */
import type { QrCodeRecord } from '../../core/records';
import type { TextKey } from '../../texts/keys';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { addPages } from '../../ui/page-table';
import { addRoutes } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';

/**
 * Registers the archive's list and its forms as routes, and the loading of codes from a
 * configuration as pages. Each view's module is imported only when its screen opens.
 */
const icon = 'settings/qr_code.png';

/**
 * Adding and editing share one view and differ here in id and title. The view tells them apart by
 * `code`, which is undefined when a code is added.
 */
const editor =
  (id: string, title: TextKey) =>
  async (code?: Partial<QrCodeRecord>): Promise<void> => {
    const view = new (await import('./edit')).MAddQrCodeView(code);
    openOnce({ id, icon, title: text(title), view });
  };

addRoutes({
  'qr-archive': async () => {
    const view = new (await import('./list')).MQrCodeArchiveView();
    // The callback needs the view itself, which is why the view is created before the page opens.
    const iconRight = { icon: 'icons/add.png', label: MUI.text('add'), callback: () => view.addSelection() };
    openOnce({ id: 'qr-archive', icon, title: text('qr_archive'), view, iconRight });
  },
  'qr-archive-add': editor('qr-archive-add', 'add_qr'),
  'qr-archive-edit': editor('qr-archive-edit', 'edit_qr'),
});

addPages({
  'qr-archive-load': [icon, 'load_qr_codes', async () => new (await import('./load')).MLoadQrCodesConfigView()],
  'load-qr-code-config': [icon, 'load_qr_codes', async (name) => new (await import('./load')).MLoadQrCodesView(name)],
});
