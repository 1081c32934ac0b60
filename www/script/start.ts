/** The order in which the app starts, and which screen comes first. */
import { CommandHandler } from '../modules/commandhandler';
import { UXAGatewayAdmin } from '../modules/gateway';
import { SystemData } from '../modules/systemdata';
import { APP, sanitize } from './core/app';
import { handleErrors, isStorageFull } from './core/errors';
import { XC } from './core/host';
import { MDemoHandler } from './core/modes';
import { guarded } from './core/scope';
import { fittingStorage, storage, watchRecords } from './core/storage';
import { MHeartbeat } from './services/heartbeat';
import { findMovedGateways } from './services/moved-gateways';
import { MSonosUpdateHandler } from './services/small/sonos';
import { MStartUpHandler } from './services/startup';
import { MUpdateHandler } from './services/updates';
import { MConfirmDlg } from './ui/dialogs';
import { MEvents } from './ui/events';
import { text } from './ui/markup';
import { MUI } from './ui/mui';
import { MNoty } from './ui/noty';
import { openOutside } from './ui/outside';
import { MOverlay } from './ui/overlay';
import { MPageHandler } from './ui/pages';
import { openScreen } from './ui/routes';
import { closeOpenList } from './ui/touch';

const FOCUS_RELEASE = 250;

export function start(): void {
  SystemData.init();
  UXAGatewayAdmin.K2.CommandHandler = CommandHandler;
  findMovedGateways();
  MUI.init();
  // A full storage keeps nobody from using the home.
  guarded(() => MUI.setTheme(MUI.getTheme()));
  handleErrors((message, error) =>
    MNoty.error(message ?? text(isStorageFull(error) ? 'storage_full' : 'unknown_error')),
  );
  initListeners();
  initHost();
  watchRecords((notice) => new MConfirmDlg({ body: text(`records_${notice}`), noCancel: true }).show());
  MDemoHandler.hooks = {
    setState: (key, value) => CommandHandler.setState(key, value),
    dropStates: () => CommandHandler.dropStates(),
    openDashboard: () => openScreen('dashboard'),
    startUI,
  };
  SystemData.addDeviceDuplicate = (isQuiet) => {
    if (!isQuiet) MNoty.error(text('add_device_duplicate'));
  };
  APP.startUI = startUI;
  MUpdateHandler.openSocket();
  MEvents.on(MEvents.UXA_UPDATE_AVAILABLE, () => openScreen('gateway-update'));
  MStartUpHandler.update();
  new MSonosUpdateHandler().updateAddress();
  startUI();
  later(5000, () => MStartUpHandler.checkForPrimary());
  later(10_000, () => MStartUpHandler.registerSids());
  later(15_000, () => MStartUpHandler.refreshCloudGateway());
}

/** Demo mode is asked about when the timer fires: the demo may have begun meanwhile. */
function later(milliseconds: number, run: () => void): void {
  setTimeout(() => MDemoHandler.isDemo() || run(), milliseconds);
}

const setupRequired = (): boolean => !SystemData.anyUxaGwsStored();
const authRequired = (force?: boolean): boolean => force === true || !fittingStorage.getItem('accountAuth');

function startUI(force?: boolean): void {
  MHeartbeat.stop();
  XC.onReturnKeyDown = onBackButton;
  const next = (): void => (authRequired(force) ? openLogin() : proceed());
  if (storage.getItem('eulaAccepted') === 'true') return next();
  openScreen('eula', {
    onAccept: () => {
      storage.setItem('eulaAccepted', true);
      if (authRequired()) openLogin();
      else proceed();
    },
    onDecline: () => XC.callHost('SYSTEM', 'exit'),
  });
}

const openLogin = (): void => openScreen('login', { isSetup: true, asRoot: true, success: signedIn });
/** The checks at the start had nobody to sign in: whoever doesn't stay logged in would never get them. */
function signedIn(): void {
  MStartUpHandler.update();
  proceed();
}
const proceed = (): void => openScreen(setupRequired() ? 'setup' : 'dashboard');

/** Whoever answers `BACK_PRESSED` may lay an overlay at once: it then stops the key here. */
function onBackButton(): void {
  if (closeOpenList()) return;
  MEvents.trigger(MEvents.BACK_PRESSED);
  const overlay = MOverlay.top();
  if (overlay) {
    for (const name of [XC.START_EVT, XC.END_EVT]) overlay.dispatchEvent(new Event(name, { bubbles: true }));
  } else if (MPageHandler.list().length < 2) XC.callHost('SYSTEM', 'exit');
  else MPageHandler.back();
}

function initHost(): void {
  XC.lifecycle = {
    pause: (done) => MUpdateHandler.stopSocket(done),
    resume: (done) => {
      MUpdateHandler.openSocket();
      done();
    },
    exit: (done) => done(),
  };
  // Hosts call it when the screen turns. The page follows by itself.
  Object.assign(window, { onOrientationChange: () => {} });
}

/** Runs before whoever reads the field. Addresses, logins, networks and passwords stay as they are typed. */
function filterInput({ target }: Event): void {
  if (!(target instanceof HTMLInputElement) || !/name/i.test(target.name)) return;
  const allowed = sanitize(target.value);
  if (allowed !== target.value) target.value = allowed;
}

/** Android's web view would open the page in place of the app. */
function leadOutside(event: MouseEvent): void {
  const link = event.target instanceof Element && event.target.closest<HTMLAnchorElement>('a[href^="http"]');
  if (!link || event.defaultPrevented) return;
  event.preventDefault();
  openOutside(link.href);
}

function initListeners(): void {
  const isTyped = (target: EventTarget | null): boolean => !!(target as Element | null)?.matches?.('input, textarea');
  const release = (): void => {
    const focused = document.activeElement;
    if (XC.type === 'iOS' && focused instanceof HTMLElement) setTimeout(() => focused.blur(), FOCUS_RELEASE);
  };
  for (const name of ['touchstart', 'mousedown']) {
    document.addEventListener(name, (event) => isTyped(event.target) || release());
  }
  document.addEventListener('keyup', (event) => event.key === 'Enter' && release());
  document.addEventListener('input', filterInput, { capture: true });
  if (XC.type === 'Android') document.addEventListener('click', leadOutside);
}
