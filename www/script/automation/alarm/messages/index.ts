/** The messages that the alarm, rules and tasks send. Who keeps them depends on the gateway. */
import { CFG } from '../../../core/config';
import type { GatewayRecord } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import { text } from '../../../ui/markup';
import { openOnce } from '../../../ui/viewpage';
import { cloudMessages } from './cloud';
import { MGatewayNotificationEditView, MMailEditView } from './editor';
import { gatewayMessages } from './gateway';
import { MMessagesView } from './list';

/**
 * Store and editor belong together: the editor for the account's messages treats a new one's texts
 * differently from the editor for a gateway's.
 */
const MMailSettingsView = (record: GatewayRecord) => new MMessagesView(cloudMessages(record), MMailEditView);
const MGatewayNotificationSettingsView = (record: GatewayRecord) =>
  new MMessagesView(gatewayMessages(record), MGatewayNotificationEditView);

/**
 * The account service keeps the messages of a K3 gateway, unless the configuration puts them on
 * the gateway. For other gateways that setting changes nothing. The id names the page that is
 * opened.
 */
export function openMessages(id: string, record: GatewayRecord): void {
  const isInCloud = !CFG.defaults.storesTaskManagerMessagesOnGateway && MGateway.isK3(record);
  const view = isInCloud ? MMailSettingsView(record) : MGatewayNotificationSettingsView(record);
  openOnce({ id, icon: 'alarm/messages.png', title: text('messages'), view });
}
