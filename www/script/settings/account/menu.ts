/** All that belongs to the account, and the ways out of it. */
import { APP } from '../../core/app';
import { CFG } from '../../core/config';
import { fittingStorage } from '../../core/storage';
import { View } from '../../core/view';
import { type MenuEntry, offered, openEntry } from '../../pages/entries';
import { drawTiles } from '../../pages/tiles';
import { MAccountHandler } from '../../services/account';
import { MGateway, primaryGateway, takesChanges } from '../../services/gateway';
import { MBackupInfoDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { MButtonView } from '../../ui/widgets';

/**
 * Shows the account's menu as tiles, with the mail address of the login and the button for
 * deleting the account below them. The configuration decides through each entry's when() which
 * tiles are offered, and a tile either opens a screen by its name or runs a method of the view.
 * Two tiles do more than open a screen: the messages need a primary gateway that takes changes,
 * and logging out starts the app's interface again.
 */
const LOGOUT_TIME = 300;

export class MAccountView extends View {
  private entries(): MenuEntry[] {
    const { account, defaults } = CFG;
    // All three must hold: the account has messages, they aren't stored on the gateway, and there
    // is a candidate for the primary gateway.
    const messagesInAccount = (): boolean =>
      account.hasMessages && !defaults.storesTaskManagerMessagesOnGateway && MGateway.hasPrimaryCandidates();
    return [
      { key: 'configurations', icon: 'settings/configurations.png', opens: 'configs', when: () => account.hasConfig },
      {
        key: 'pushdevices',
        icon: 'settings/pushdevices.png',
        opens: 'push-devices',
        when: () => account.hasPushdevices,
      },
      {
        key: 'cloud_connections',
        icon: 'settings/cloud.png',
        opens: 'cloud-connections',
        when: () => account.hasCloudConnections,
      },
      {
        key: 'messages',
        icon: 'alarm/messages.png',
        opens: () => this.openMessages(),
        when: messagesInAccount,
      },
      { key: 'privacy', icon: 'settings/privacy.png', opens: 'privacy', when: () => account.hasDataprotection },
      { key: 'change_password', icon: 'menu/alarm.png', opens: 'forgot', when: () => account.hasChangePassword },
      {
        key: 'authentication',
        icon: 'alarm/pin.png',
        opens: 'account-authenticate',
        when: () => account.hasAccountAuthentication,
      },
      { key: 'logout', icon: 'settings/logout.png', opens: () => this.logOut(), when: () => account.hasLogout },
    ];
  }

  render(container: HTMLElement): void {
    drawTiles(container, offered(this.entries()), (entry) => openEntry(entry));
    const about = el(
      'footer',
      { class: 'account-about' },
      el('p', null, text('t_logged_in'), el('strong', null, fittingStorage.getItem('accountEmail'))),
      el('p', { class: 'hint' }, text('t_hint_delete_account')),
    );
    new MButtonView()
      .setText(text('delete_account'))
      .setType('red')
      .setCallback(() => openScreen('delete-account'))
      .render(about);
    container.append(about);
    // Render ends here without the backup reminder, so anything that the menu needs in every case
    // has to come before this line.
    if (!CFG.defaults.hasBackupReminder) return;
    new MBackupInfoDlg().canDisplay((reminder) => reminder.show(text('reminder_system_backup'), true));
  }

  /** They lie on the primary gateway, which must be there and unlocked. */
  private async openMessages(): Promise<void> {
    // Both obstacles give null, but only the missing primary is told here; when takesChanges says
    // no, this method adds no notice of its own.
    const ready = await busy(null, async () => {
      const primary = await primaryGateway();
      if (!primary) {
        MNoty.warning(text('t_error_getting_gw_info'));
        return null;
      }
      return (await takesChanges(primary)) ? primary : null;
    });
    // The user may have left the menu during the wait; without the check the messages would open
    // over whatever is shown by then.
    if (ready && !this.scope.ended) openScreen('messages-settings', ready);
  }

  private async logOut(): Promise<void> {
    new MAccountHandler().logout();
    // The login is dropped before this wait, and the interface starts again only after it, so the
    // new start already finds the user logged out.
    await busy(null, () => this.scope.pause(LOGOUT_TIME));
    APP.startUI(true);
  }
}
