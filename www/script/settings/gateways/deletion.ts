/** Takes a gateway out of the app. That can't be undone, so the user is asked for the account's password as well. */
import type { GatewayRecord } from '../../core/records';
import { confirmed, deletionConfirmed } from '../../devices/confirm';
import { resetApp } from '../../pages/app/reset';
import { MKxAlarmHandler2 } from '../../services/alarm';
import { uxaGateways } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { openVerification } from '../account/verification';
import { refusedAsLocked, type SystemInfo } from './screen';
import { deletionQuestion, forgetGateway } from './stored';

/** So that an app without gateways begins as on its first day. The settings' own reset takes more with it. */
const HOME_DATA = [
  ...['system', 'scenes', 'eulaAccepted', 'theme', 'weatherData', 'delayedUpdates', 'isInRemote', 'app_init'],
  ...['errorLog', 'viewedBackupInfo'],
] as const;
/** The password's page has a wait of its own to take off. */
const PAUSE = 150;

/** `forgotten` is told before anything goes, so that the gateway's screen saves nothing any more. */
export async function askToDelete(record: GatewayRecord, info: SystemInfo, forgotten: () => void): Promise<void> {
  if (refusedAsLocked(info)) return;
  if (MKxAlarmHandler2.alarmIsActivated) return MNoty.warning(text('t_info_alarm_still_activated'));
  if (!(await deletionConfirmed(deletionQuestion(record), record.name))) return;
  const callback = (): void => {
    forgotten();
    deleteGateway(record);
  };
  const body = uxaGateways().length > 1 ? 't_delete_multi_gw_info' : 't_delete_gw_info';
  openVerification({ body, btn: 'delete_gateway', callback });
}

/** Back to before the list on phones, whose gateway has a page of its own; on tablets it is beside the list. */
function deleteGateway(record: GatewayRecord): void {
  if (forgetGateway(record)) MPageHandler.back(MUI.device === 'phone' ? 2 : 0);
  else setTimeout(() => void beginAnew(), PAUSE);
}

async function beginAnew(): Promise<void> {
  if (await confirmed(text('t_reset_app_data'), text('yes'), text('no'), { deletes: true })) resetApp(HOME_DATA);
  else openScreen('setup');
}
