/** The screens of the home gateways, by the names under which others open them. */
import type { GatewayRecord } from '../../core/records';
import { views } from '../../core/registry';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { addPages } from '../../ui/page-table';
import { MPageHandler } from '../../ui/pages';
import { addRoutes } from '../../ui/routes';
import type { ArgumentsOf } from '../../ui/screen-names';
import { openOnce } from '../../ui/viewpage';

// Registers the gateway screens as a side effect of being imported: two views, a table of pages
// and a set of routes. Each screen's module is loaded by a dynamic import inside a callback, so
// importing this one stays cheap. Pages in the table need no more than an icon, a name for their
// text and a factory. The routes are functions that open their screen themselves, because its
// title, its way back or its extra button depends on the arguments.
views.registerLazy(() => import('./detail'), 'MUxaGatewayDetailView');
views.registerLazy(() => import('./lock'), 'MUnlockAllGatewayView');

const GATEWAY = 'settings/gateway.png';
const LOCK = 'settings/lock.png';
const WIFI = 'gateway_einrichten/wifi.png';

// Each factory gets the record first and then whatever the opener passes for that name, so a
// changed constructor in a screen's module has to be matched here and by its openers.
addPages({
  'gateway-cloud-password': [
    GATEWAY,
    'password',
    async (record, done) => new (await import('./passwords')).MUxaGatewayCloudPasswordView(record, done),
  ],
  'gateway-connection-error': [
    GATEWAY,
    'gateway',
    async (record, found) => new (await import('./connection-error')).MUxaGatewayConnectionErrorView(record, found),
  ],
  'forgot-gw-pw-page': [
    GATEWAY,
    'forgotten_pass',
    async (record, reason) => new (await import('./lost-password')).MForgotGwPWView(record, reason),
  ],
  'expert-settings': [
    GATEWAY,
    'expert_settings',
    async (record, info) => new (await import('./expert')).MUxaGatewayExpertView(record, info),
  ],
  'orphaned-devices': [
    GATEWAY,
    'orphaned_devices',
    async (record) => new (await import('./orphans')).MUxaOrphanedDevicesView(record),
  ],
  'udp-monitor': [
    GATEWAY,
    'udp_monitor',
    async (record) => new (await import('./udp-monitor')).MUxaGatewayUDPMonitorView(record),
  ],
  'change-wifi': [WIFI, 'change_wifi', async (record) => new (await import('./change-wifi')).MChangeWifiView(record)],
  'alarm-pin-settings': [
    'settings/alarm.png',
    'pin',
    async (record, pagesBelow) => new (await import('./pin-change')).MPinSettingsView(record, pagesBelow),
  ],
  'add-extender': [
    GATEWAY,
    'add_extender',
    async (record, free) => new (await import('./secondaries')).MAddGatewayExtenderView(record, free),
  ],
});

/** Without the password there is nothing to see on the gateway's own page, which phones may have below this one. */
async function openPassword(record: GatewayRecord, isElsewhere = false): Promise<void> {
  const { MUxaGatewayPasswordView } = await import('./passwords');
  // Only a phone with isElsewhere false gives 1. A tablet, or a phone whose caller passed true,
  // gives 0. The default is false, so a caller that doesn't have the gateway's own page below must
  // say so.
  const onBack = (): void => MPageHandler.back(MUI.device === 'phone' && !isElsewhere ? 1 : 0);
  const view = new MUxaGatewayPasswordView(record);
  openOnce({ id: 'gateway-password', icon: GATEWAY, title: text('password'), view, onBack });
}

async function openLock(...[record, below]: ArgumentsOf<'lock-gateway'>): Promise<void> {
  const { MLockGatewayView } = await import('./lock');
  // Without such a screen it is the dashboard, whose heartbeat has found the gateway locked.
  const title = text(!below || below.info.locked ? 'unlock_gateway' : 'lock_gateway');
  // The title rests on what is known before opening. The view asks the gateway itself, and chooses
  // lock or unlock by that answer.
  openOnce({ id: 'lock-gateway', icon: LOCK, title, view: new MLockGatewayView(record, below) });
}

async function openSecondaries(record: GatewayRecord): Promise<void> {
  // The view is built before the button, whose callback adds through this same instance.
  const view = new (await import('./secondaries')).MUxaConnectedGatewaysView(record);
  const iconRight = { icon: 'icons/add.png', label: MUI.text('add'), callback: () => void view.add() };
  openOnce({ id: 'connneted-gateways', icon: GATEWAY, title: text('extender'), view, iconRight });
}

// These run when their name is opened, and may do without a page: 'gateway-update' only hands over
// to the dialog's module.
addRoutes({
  'gateway-password': openPassword,
  'lock-gateway': openLock,
  'connneted-gateways': openSecondaries,
  'connneted-gateway': async (entry, primary, title) => {
    // The title comes from the caller here, unlike the other routes, which choose their own.
    const view = new (await import('./secondary')).MUxaConnectedGatewayView(entry, primary);
    openOnce({ id: 'connneted-gateway', icon: GATEWAY, title, view });
  },
  'gateway-update': async () => (await import('./update-dialog')).offerUpdates(),
});
