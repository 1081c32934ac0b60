/** The alarm: armed and disarmed from the dashboards, and set up from the settings. */
import type { GatewayRecord } from '../../core/records';
import type { AlarmGateway } from '../../services/alarm';
import { text } from '../../ui/markup';
import { addRoutes } from '../../ui/routes';
import { openOnce } from '../../ui/viewpage';
import './editor';

/** The older generation's alarm is a task of the gateway, the current one's a set of rules. */
async function openSettings({ gateway, kind }: AlarmGateway): Promise<void> {
  // Only the generation that the gateway has is loaded, and only when its settings are opened. Any
  // kind other than alarm2 gets the older settings.
  const view =
    kind === 'alarm2'
      ? new (await import('./settings/menu')).MAlarmSettings2View(gateway)
      : new (await import('./older/settings')).MAlarmSettingsView(gateway);
  openOnce({ id: 'alarm-settings', icon: 'settings/alarm.png', title: text('alarm_settings'), view });
}

/** Beside the alarm of the main gateway. */
async function openOlderSettings(gateway: GatewayRecord): Promise<void> {
  const view = new (await import('./older/settings')).MAlarmSettingsView(gateway);
  // Shows the same view as the older branch above, but under an id of its own, so that it isn't
  // taken for the settings page of the main gateway.
  openOnce({ id: 'older-alarm-settings', icon: 'settings/alarm.png', title: text('alarm_settings'), view });
}

/**
 * Needs no gateway record from its caller, unlike the other routes here.
 */
async function openOlderPad(): Promise<void> {
  const view = new (await import('./arming/older-pad')).MAlarmActivationView();
  openOnce({ id: 'alarm', icon: 'dashboard/alarm_active.png', title: text('alarm'), view });
}

async function openRemoteActivation(record: GatewayRecord): Promise<void> {
  const view = new (await import('./settings/remote')).MAlarmCloudActivationSettingsView(record);
  const icon = 'alarm/cloud-activation.png';
  openOnce({ id: 'alarm-cloud-activation-settings', icon, title: text('remote_activation'), view });
}

/**
 * Called with an id when the routes are added, and with the record when one is opened. Two routes
 * thus share one opener and differ in their id.
 */
const messages = (id: string) => async (record: GatewayRecord) => (await import('./messages')).openMessages(id, record);

// Runs when this module is loaded. The editor adds its own route in the same way, which is why it
// is imported above without any names.
addRoutes({
  'alarm-selection': async (record) => (await import('./arming/selection')).openArming(record),
  alarm: openOlderPad,
  'alarm-settings': openSettings,
  'older-alarm-settings': openOlderSettings,
  'alarm-cloud-activation-settings': openRemoteActivation,
  'messages-settings': messages('messages-settings'),
  'task-messages-settings': messages('task-messages-settings'),
});
