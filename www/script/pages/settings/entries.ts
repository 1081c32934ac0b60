/** What the settings list leads to, in its order. */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { getAlarmGw } from '../../services/alarm';
import { MGateway, takesChanges } from '../../services/gateway';
import { chosenLanguage } from '../../texts';
import type { TextKey } from '../../texts/keys';
import { MUI } from '../../ui/mui';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import type { ScreenFor } from '../../ui/screen-names';
import type { MenuEntry } from '../entries';
import { chooseGatewayToAdd } from './add-gateway';

/**
 * Builds the entries of the settings menu and holds the code that some of them run when tapped. An
 * entry opens a screen by its name or through a function, and `when` decides whether it is
 * offered, from the configuration and in places from the first gateway. Remote activation and
 * messages need one gateway and go through openFor, which lets the screen open only once
 * takesChanges has agreed. The alarm asks getAlarmGw for its gateway instead.
 */
const { defaults, settings } = CFG;

/**
 * With no gateway the answer is false whatever is asked. So an empty home gets no messages entry,
 * while the negated test of the backup entry comes out true there and leaves the decision to
 * `hasBackup`.
 */
const isFirst = (fits: (record: GatewayRecord) => boolean): boolean => {
  const first = MGateway.getFirstGw();
  return !!first && fits(first);
};

/**
 * A function and not a constant, so that resetKey reads the device and the language at each call.
 * It also lets the entries use resetKey, a const that is only set further down.
 */
export const settingsEntries = (): MenuEntry[] => [
  { key: 'rooms', icon: 'settings/rooms.png', opens: 'room-settings' },
  { key: 'favorites', icon: 'dashboard/favorites.png', opens: 'favorites' },
  {
    key: 'gateways',
    icon: 'settings/gateway.png',
    opens: () => openScreen('gateways-list', chooseGatewayToAdd),
  },
  {
    key: 'remote_activation',
    icon: 'alarm/cloud-activation.png',
    // The local primary goes first, and the first gateway only stands in for it. If there is
    // neither, openFor gets undefined.
    opens: () => openFor(MGateway.getLocalPrimary() ?? MGateway.getFirstGw(), 'alarm-cloud-activation-settings'),
  },
  { key: 'alarm', icon: 'settings/alarm.png', opens: openAlarm },
  {
    key: 'messages',
    icon: 'alarm/messages.png',
    opens: openMessages,
    when: () => defaults.storesTaskManagerMessagesOnGateway && isFirst(MGateway.isK3),
  },
  { key: 'configurations', icon: 'settings/configurations.png', opens: 'configs' },
  {
    key: 'gateway_backup',
    icon: 'settings/gateway_backup.png',
    opens: 'gateway-backup-list',
    when: () => settings.hasBackup && !isFirst(MGateway.isK2Plus),
  },
  { key: 'weather', icon: 'settings/weather.png', opens: 'setting-weather', when: () => settings.hasWeather },
  { key: 'qr_archive', icon: 'settings/qr_code.png', opens: 'qr-archive', when: () => defaults.hasQrCodeArchive },
  {
    key: 'theme',
    icon: 'settings/theme.png',
    opens: 'settings-theme',
    when: () => settings.hasThemes && !settings.hideTheme,
  },
  {
    key: 'contact_support',
    icon: 'settings/support.png',
    opens: 'support',
    when: () => settings.hasContactSupport && !settings.hideSupport,
  },
  { key: 'language', icon: 'settings/lang.png', opens: 'lang-settings' },
  { key: 'about', icon: 'settings/about.png', opens: 'about' },
  { key: 'privacy', icon: 'settings/privacy.png', opens: 'privacy' },
  { key: 'imprint', icon: 'settings/imprint.png', opens: 'imprint' },
  { key: resetKey(), icon: 'settings/reset.png', opens: 'factory-reset' },
];

/** The German word is too long for the tile of a phone, and has a text that breaks it. */
const resetKey = (): TextKey =>
  MUI.device === 'phone' && chosenLanguage() === 'de' ? 'factory-reset-phone' : 'factory-reset';

/** Opens a screen that works on one gateway, unless the gateway is away or locked: the user has then been told. */
async function openFor(gateway: GatewayRecord | undefined, screen: ScreenFor<[GatewayRecord]>): Promise<void> {
  // Without a gateway the tap ends here, before anything is asked.
  if (!gateway) return;
  if (await busy(null, () => takesChanges(gateway))) openScreen(screen, gateway);
}

async function openAlarm(): Promise<void> {
  // The answer may be empty; then no screen opens and the user stays on the list.
  const found = await busy(null, getAlarmGw);
  if (found) openScreen('alarm-settings', found);
}

function openMessages(): void {
  const gateways = SystemData.getGateways(({ info }) => info.sys === 'uxa');
  const openOne = (gateway?: GatewayRecord) => void openFor(gateway, 'task-messages-settings');
  // A single match is opened without asking. None, or two and more, lead to the selection screen,
  // whose callback takes the record out of the tapped tile's `data`.
  if (gateways.length === 1) openOne(gateways[0]);
  else openScreen('gateway-select', ({ data }: { data: GatewayRecord }) => openOne(data));
}
