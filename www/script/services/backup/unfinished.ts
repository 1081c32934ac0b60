/** A restore that ended with the app has left its gateway half empty. The next start says so. */
import { storage } from '../../core/storage';
import { MConfirmDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';

const KEY = 'unfinishedRestore';

/** The result is to be called when the restore has ended, whatever came of it. A full storage keeps nobody from it. */
export function noteRestore(gateway: string): () => void {
  try {
    storage.setItem(KEY, gateway);
  } catch {}
  return () => storage.removeItem(KEY);
}

/** `next` follows in any case. */
export function tellUnfinished(next: () => void): void {
  const gateway = storage.getItem(KEY);
  if (gateway === null) return next();
  const callback = (): void => {
    storage.removeItem(KEY);
    next();
  };
  new MConfirmDlg({ body: text('restore_incomplete', gateway), noCancel: true, callback }).show();
}
