/** Hands devices and scenes to the maker's cloud, where voice assistants find them. */
import { own } from '../../core/own';
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { MAccountHandler } from '../../services/account';
import { MCloudExportHandler } from '../../services/export';
import type { TextKey } from '../../texts/keys';
import { MFormBuilder } from '../../ui/forms';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';

/** What the user can do about it, by the words of the cloud's module. */
const REMEDIES: Record<string, TextKey> = {
  'gateway has no sid': 'gw_active_cloud_access',
  'gateway cloud server is deactivated': 'gw_active_cloud_access',
  'gateway has no password': 'gw_no_password',
};
/** The gateway doesn't let the cloud in. */
const REFUSED = /\b401$/;
/**
 * Part of a message that is worth showing in full, since it tells the user which account is in the
 * way.
 */
const FOREIGN = 'belongs to another account';

/** An answer within this time needs no spinner. */
const QUICK = 300;

export class MCloudExportView extends View {
  /**
   * Keeps a second tap from starting another export while one is under way.
   */
  private isRunning = false;

  render(container: HTMLElement): void {
    new MFormBuilder()
      .addInfo(text('cloud_export_required_cloud_access_info'))
      .addButton('start-export', text('start_export'), 'blue', () => void this.start())
      .appendTo(container);
  }

  private async start(): Promise<void> {
    if (this.isRunning || !(await confirmed(text('cloud_export_confirm')))) return;
    this.isRunning = true;
    const exporting = exportAll();
    // The export goes on whichever side wins. After 300 ms the spinner is put around the same
    // promise, so nothing is sent twice.
    const isQuick = await Promise.race([exporting.then(() => true), this.scope.pause(QUICK)]);
    const error = await (isQuick ? exporting : busy(null, () => exporting));
    // Cleared before the result is told, so the user can try again after an error.
    this.isRunning = false;
    if (error) return tell(error);
    MNoty.success(text('request_success'));
    // The user may have left meanwhile, and going back would then close some other page.
    if (!this.scope.ended) MPageHandler.back();
  }
}

/**
 * An error arrives as the resolved value, not as a rejection; null or undefined means success.
 */
function exportAll(): Promise<Error | null | undefined> {
  const account = new MAccountHandler();
  const login = { username: account.getMail(), password: account.getPassword() };
  return new Promise((callback) => MCloudExportHandler.start({ ...login, callback }));
}

function tell({ message }: Error): void {
  // An exact message comes first, then the ending: 'error 401' matches, 'error 1401' doesn't, as
  // the number must stand alone.
  const remedy = own(REMEDIES, message) ?? (REFUSED.test(message) && 'gw_invalid_endpoint');
  if (remedy) MNoty.info(text(remedy));
  else MNoty.error(message.includes(FOREIGN) ? join(text('request_error'), ': ', message) : text('request_error'));
}
