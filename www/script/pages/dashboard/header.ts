/** The header of the dashboard: the way to the menu, how the gateways are, and on tablets the weather. */
import { XC } from '../../core/host';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { uxaGateways } from '../../services/gateway';
import { MHeartbeat } from '../../services/heartbeat';
import { MWeatherHandler } from '../../services/weather';
import type { TextKey } from '../../texts/keys';
import { MConfirmDlg, MViewDlg } from '../../ui/dialogs';
import { append, el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { iconButton } from '../../ui/header';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import { tap } from '../../ui/touch';
import { MWeatherView } from '../../ui/weather';
import { MListView } from '../../ui/widgets';

/**
 * The three buttons are made as fields, also in demo mode, where the constructor doesn't put them
 * into the bar. So follow and refresh can set them without asking for the mode.
 */
export class DashboardHeader {
  private readonly offline = indicator('gateway_disconnect', 'unreachable_gateways', showOffline);
  private readonly locked = indicator('gateway_locked', 'locked_gateways', showLocked);
  private readonly remote = iconButton(MRemoteHandler.resolveStateIcon(), MUI.text('cloud_access'), () =>
    this.switchRemote(),
  );

  constructor(scope: Scope, container: HTMLElement, openMenu: () => void) {
    const logo = el('img', { class: 'dashboard-logo', src: MUI.icon('logo_icon.png'), alt: '' });
    if (XC.type === 'node-webkit') tap(logo, () => location.reload());
    // The menu looks for the class menu-trigger to give the focus back when it closes, so the name
    // must stay the same in both places.
    const bar = el(
      'div',
      { class: 'dashboard-bar' },
      tap(el('div', { class: 'icon-btn menu-trigger', 'aria-label': MUI.text('menu') }), openMenu, {
        noDoubleTap: false,
      }),
      logo,
    );
    if (MDemoHandler.isDemo())
      bar.append(iconButton('settings/logout.png', MUI.text('exit_demo_menu'), askToLeaveDemo));
    else append(bar, this.locked, this.offline, this.remote);
    const header = el('header', { class: 'dashboard-header' }, bar);
    container.append(header);
    if (MUI.device === 'tablet') {
      new MWeatherView({
        container: header,
        source: new MWeatherHandler(),
        scope,
        locationCss: { textAlign: 'right' },
      });
    }
    this.follow(scope);
  }

  /** The switch may have been changed elsewhere. */
  refresh(): void {
    // Only hides the indicators, never shows them: after a return from the cloud they stay hidden
    // until a heartbeat event brings them back.
    const image = this.remote.querySelector('img');
    if (image) image.src = MUI.icon(MRemoteHandler.resolveStateIcon());
    // By way of the cloud no gateway is asked how it is.
    if (MRemoteHandler.isChosen()) this.offline.hidden = this.locked.hidden = true;
  }

  private follow(scope: Scope): void {
    // Ties one event to one fixed value, so each indicator needs a pair: HEARTBEAT_FAILED sets
    // hidden to false on the offline button, and the next HEARTBEAT_OK sets it to true again.
    const follow = (name: string, element: HTMLElement, hidden: boolean) =>
      scope.add(
        MEvents.on(name, () => {
          element.hidden = hidden;
        }),
      );
    follow(MEvents.HEARTBEAT_OK, this.offline, true);
    follow(MEvents.HEARTBEAT_FAILED, this.offline, false);
    follow(MEvents.HEARTBEAT_LOCKED_FALSE, this.locked, true);
    follow(MEvents.HEARTBEAT_LOCKED_TRUE, this.locked, false);
    scope.add(MRemoteHandler.onSwitch(() => this.refresh()));
  }

  /**
   * Doesn't redraw the icon itself: that is left to the listener which follow has registered with
   * onSwitch.
   */
  private switchRemote(): void {
    if (!MRemoteHandler.isRemoteAvailable()) {
      MNoty.warning(text('gw_active_cloud_access'));
      return;
    }
    MRemoteHandler.toggleRemote();
    MEvents.trigger(MEvents.ALARM_UPDATE);
  }
}

/**
 * Shared by the button in the demo's header and the menu's entry, so that both ask the same
 * question before the demo ends.
 */
export function askToLeaveDemo(): void {
  new MConfirmDlg({
    body: text('exit_demo'),
    okText: text('yes'),
    cancelText: text('no'),
    callback: () => MDemoHandler.exitDemo(),
  }).show();
}

function indicator(icon: string, label: TextKey, run: () => void): HTMLElement {
  const button = iconButton(`dashboard/${icon}.png`, MUI.text(label), run);
  // Hidden until a heartbeat event reports trouble, as nothing is known about the gateways yet.
  button.hidden = true;
  return button;
}

/**
 * Each row carries its whole record as data, which showLocked needs to open the screen for the
 * chosen gateway.
 */
const listOf = (gateways: GatewayRecord[]) =>
  new MListView()
    .hideArrowIcon()
    .setList(gateways.map((data) => ({ text: data.name, icon: 'settings/gateway.png', data })));

/** With one gateway there is no question which one it is. */
function showOffline(): void {
  // Counts all gateways, not the offline ones: with two gateways and one of them offline, the
  // dialog still opens and names it.
  if (uxaGateways().length < 2) return;
  new MViewDlg(listOf(MHeartbeat.getOfflineGateways())).setTitle(text('unreachable_gateways')).show();
}

function showLocked(): void {
  const gateways = MHeartbeat.getLockedGateways();
  // Counts the locked ones only: none does nothing, as the last may have been unlocked since the
  // button appeared, one opens its screen directly, and two or more are listed to choose from.
  if (gateways.length < 2) {
    if (gateways[0]) openScreen('lock-gateway', gateways[0]);
    return;
  }
  const list = listOf(gateways);
  const dialog = new MViewDlg(list).setTitle(text('locked_gateways')).setUnlockAll();
  // Set after the dialog is made, because the callback has to hide the dialog and the dialog needs
  // the list first.
  list.setCallback(({ data }) => {
    dialog.hide();
    openScreen('lock-gateway', data);
  });
  dialog.show();
}
