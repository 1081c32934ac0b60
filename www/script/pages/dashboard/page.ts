/** The app's main screen: header, menu, and the dashboard of the device in the user's hands. */
import { XC } from '../../core/host';
import { Scope } from '../../core/scope';
import { destroy, type View } from '../../core/view';
import { MHeartbeat } from '../../services/heartbeat';
import { onMissedNews } from '../../services/news';
import { MGatewayDevicesSyncHandler } from '../../services/sync';
import { MConfirmDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MOverlay } from '../../ui/overlay';
import { MPageHandler, type Page } from '../../ui/pages';
import { type Offered, offered, openEntry } from '../entries';
import { menuEntries } from './entries';
import { DashboardHeader } from './header';
import { showHints } from './hints';
import { MDashboardMenu } from './menu';
import { MPhoneDashboardView } from './phone';
import { watchRecovery } from './recovery';
import { refreshAfterPause } from './resume';
import { MTabletDashboardView } from './tablet';

/** A phone that wakes up takes a few seconds. */
const NETWORK_JOINS = 5000;

export class MDashboardPage implements Page {
  _ui?: { $root: HTMLElement };
  readonly scope = new Scope();
  private readonly menu = new MDashboardMenu<Offered>();
  private readonly body: View = MUI.device === 'phone' ? new MPhoneDashboardView() : new MTabletDashboardView();
  private header?: DashboardHeader;

  constructor() {
    MPageHandler.add('dashboard', this, true);
  }

  onStart(): void {
    const root = this._ui!.$root;
    const content = el('div', { class: 'dashboard-content' });
    const main = el('main', { class: 'dashboard-body' });
    root.append(content);
    this.header = new DashboardHeader(this.scope, content, () => this.menu.trigger());
    this.menu
      .setMenu(offered(menuEntries))
      .setCallback((entry) => openEntry(entry) && this.menu.show(false))
      .render(root);
    content.append(main);
    this.scope.onEnd(() => destroy(this.body));
    this.body.render(main);
    this.listen();
    showHints(this.scope);
    MHeartbeat.start();
    syncDevices();
  }

  onResume(): void {
    this.header?.refresh();
    this.body.onResume?.();
    MEvents.trigger(MEvents.ALARM_UPDATE);
  }

  private listen(): void {
    const on = (name: string, run: () => void) => this.scope.add(MEvents.on(name, run));
    const drawMenu = (): void => void this.menu.setMenu(offered(menuEntries));
    on(MEvents.BACK_PRESSED, () => this.askToExit());
    on(MEvents.SOCKET_OPEN_FAILED, () => MNoty.warning(text('no_status_updates')));
    on(MEvents.GATEWAY_DELETED, drawMenu);
    on(MEvents.GATEWAY_ADDED, () => {
      drawMenu();
      syncDevices();
    });
    on(MEvents.APP_RESUME, () => refreshAfterPause(this.scope));
    // Other phones may have taught in devices meanwhile.
    onMissedNews(this.scope, () => this.scope.after(NETWORK_JOINS, syncDevices));
    watchRecovery(this.scope);
    // The host's resume has run by then: modules and listeners work again.
    XC.onResume = () => MEvents.trigger(MEvents.APP_RESUME);
  }

  /** An open menu or dialog is what the key closes. The question lies there in time to keep the key from more. */
  private askToExit(): void {
    if (MPageHandler.current()?.page !== this || MOverlay.top()) return;
    new MConfirmDlg({
      body: text('confirm_app_exit'),
      okText: text('yes'),
      cancelText: text('no'),
      callback: () => XC.callHost('SYSTEM', 'exit'),
    }).show();
  }
}

/** New devices go to the room of those that have none. */
const syncDevices = (): void => void new MGatewayDevicesSyncHandler().sync();
