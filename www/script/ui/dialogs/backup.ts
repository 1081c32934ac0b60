/** Reminds once of backups, when there is enough at home to lose. */
import { SystemData } from '../../../modules/systemdata';
import { storage } from '../../core/storage';
import { type Child, el } from '../dom';
import { MUI } from '../mui';
import { MConfirmDlg } from './confirm';

/**
 * Offers a reminder with a single button and keeps a mark in storage, after which `canDisplay`
 * stays silent.
 */
const SEEN = 'viewedBackupInfo';
const ENOUGH_DEVICES = 10;

export class MBackupInfoDlg {
  /**
   * Hands the dialog over instead of opening it, so the caller supplies the message.
   */
  canDisplay(show: (dialog: MBackupInfoDlg) => void): void {
    if (storage.getItem(SEEN) === null && SystemData.getDevices().length >= ENOUGH_DEVICES) show(this);
  }

  show(message: Child, remember = false): void {
    const body = el(
      'div',
      { class: 'dialog-reminder' },
      el('img', { src: MUI.icon('icons/help.png'), alt: '' }),
      el('p', null, message),
    );
    // The mark is stored only on the button's tap, and only with `remember`.
    new MConfirmDlg({ body, noCancel: true, callback: () => remember && this.setItem() }).show();
  }

  setItem(): void {
    storage.setItem(SEEN, true);
  }
}
