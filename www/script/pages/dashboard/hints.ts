/** What the user is told once after the dashboard has opened, one thing after another. */
import type { ModulesInfo } from '../../../modules/cloudservice';
import { SystemData } from '../../../modules/systemdata';
import { ALARM_TASK } from '../../../modules/taskmanager';
import { APP } from '../../core/app';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import { MDemoHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { storage } from '../../core/storage';
import { MAccountHandler } from '../../services/account';
import { findOlderAlarm, tellOlderAlarm } from '../../services/alarm';
import { tellUnfinished } from '../../services/backup/unfinished';
import { MCloudConnection, MCloudHandler } from '../../services/cloud';
import { MGateway } from '../../services/gateway';
import { MConfirmDlg } from '../../ui/dialogs';
import { text } from '../../ui/markup';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';

const ALARM_HINT = 'confirmedAlarmHint';
const SOMFY_HINT = 'dont_show_somfy_hint';
const PAUSE = 500;
/** Any value would do: only the key's presence counts. */
const CONFIRMED = -1;

/** A user who leaves the news by the back key gets the other hints at the next start. */
export function showHints(scope: Scope): void {
  const next = scope.guard(() => void hintAtAlarm(scope));
  tellUnfinished(() => {
    if (hasNews()) openScreen('whatsnew', next);
    else next();
  });
}

/** Versions are compared as numbers without their points. */
function hasNews(): boolean {
  const shown = Number.parseInt(storage.getItem('whatsnew') ?? '', 10);
  return CFG.defaults.hasWhatsNew && !(Number.parseInt(APP.version.replaceAll('.', ''), 10) <= shown);
}

/** The older alarm was a task, noted with its gateway: only who had one is told what has become of it. */
function hadOlderAlarm(): boolean {
  const isNoted = ({ info }: GatewayRecord): boolean =>
    ((info.tasks ?? []) as { id: string }[]).some(({ id }) => id === ALARM_TASK);
  return SystemData.getGateways(isNoted).length > 0 && !!MGateway.getLocalPrimary();
}

async function hintAtAlarm(scope: Scope): Promise<void> {
  const next = scope.guard(() => void hintAtSomfy(scope));
  const isConfirmed = storage.getItem(ALARM_HINT) !== null;
  if (MDemoHandler.isDemo() && !isConfirmed) return;
  if (MDemoHandler.isDemo() || !hadOlderAlarm()) return next();
  const { gateway, isGone } = await findOlderAlarm();
  // A gateway may take long to answer: who is elsewhere by then is told at the next start.
  if (scope.ended || MPageHandler.list().at(-1) !== 'dashboard') return;
  if (gateway) return tellOlderAlarm(gateway, next);
  if (!isGone || isConfirmed) return next();
  const callback = (): void => {
    storage.setItem(ALARM_HINT, CONFIRMED);
    next();
  };
  const hint = new MConfirmDlg({
    title: text('attention'),
    body: text('t_info_check_alarm'),
    noCancel: true,
    callback,
  });
  scope.after(PAUSE, () => hint.show());
}

/** A connection that fails to answer counts as none: nobody asked for this check. */
async function hintAtSomfy(scope: Scope): Promise<void> {
  if (!new MAccountHandler().getAuth() || storage.getItem(SOMFY_HINT) !== null) return;
  if (!CFG.cloudConnections.some(({ type }) => type === 'somfy')) return;
  const modules = await promised<ModulesInfo>((done) => new MCloudHandler().getModulesInfo(done)).catch(() => null);
  if (!modules) return;
  const connections = await new Promise<unknown[] | null>((resolve) =>
    new MCloudConnection('somfy', modules.somfy?.domain).executeRequest('info', null, resolve),
  );
  if (!connections?.length || scope.ended) return;
  new MConfirmDlg({
    title: text('somfy_cloud_header_notification'),
    body: text('somfy_cloud_notification'),
    noCancel: true,
    rememberButton: true,
    remberCallback: () => storage.setItem(SOMFY_HINT, CONFIRMED),
  }).show();
}
