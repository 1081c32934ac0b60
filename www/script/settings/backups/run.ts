/**
 * One restore from beginning to end: the gateway that is to be restored, the backup, the gateway that it replaces. All
 * that is known, and shown, before anything is deleted.
 */
import { CODES } from '../../../modules/gateway';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { type Backup, isBackup, MGatewayBackupHandler, type Restored } from '../../services/backup';
import type { AppData } from '../../services/backup/app-data';
import { noteRestore } from '../../services/backup/unfinished';
import { gatewayWithMac, isLockedCode } from '../../services/gateway';
import { MGatewayExtenderHandler } from '../../services/primaries';
import { MStartUpHandler } from '../../services/startup';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy, MOverlay } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openOnce } from '../../ui/viewpage';
import { MConfigurationsListView } from '../configurations/list';
import { hasFactoryPin } from '../gateways/pin';
import { type BackupEntry, idOf } from './entry';
import { agrees, showReport } from './questions';
import { chooseReplaced, passOnCloudId, replaceGateway } from './replacement';
import { failureReport, restoreReport } from './report';
import { authorise, chooseNewPassword, findTarget, type Target, targetRecord } from './target';

/** The menu, and the settings below it. */
const PAGES_BELOW = 2;

/**
 * Leads the user through one restore. It first finds the gateway and decrypts the backup, then
 * settles which configuration and which old gateway are meant, and whether a new password is set.
 * After a summary and a last consent the backup is written, and only when that has gone through
 * does the new gateway take the old one's place in the configuration. Most questions can end the
 * run, and the owner's scope is checked between them because the screen may close at any time.
 */
export async function restoreBackup(owner: Scope, entry: BackupEntry, password: string): Promise<void> {
  const target = await findTarget(owner);
  const backup = target && (await readBackup(entry, password));
  if (!target || !backup || owner.ended) return;
  // Three outcomes have to stay apart: a loaded configuration, null for the app's own one, and
  // undefined when the user came back without choosing. Only undefined ends the restore, so a
  // plain test for falsy values would be wrong here.
  const loaded = (await agrees(owner, text('t_load_config'))) ? await chooseConfiguration() : null;
  const replaced = loaded === undefined || owner.ended ? undefined : await chooseReplaced(owner, loaded);
  if (!replaced || loaded === undefined) return;
  const hasNewPassword = await agrees(owner, text('t_restore_gateway_pw'));
  if (hasNewPassword && !(await chooseNewPassword(owner, target))) return;

  await showReport(owner, 't_pre_summary', summary(target, replaced, [loaded && 'config', hasNewPassword && 'setPwd']));
  if (!(await mayBegin(owner, target))) return leave(owner);
  // Has to come before the writing, which reads the id from the target.
  passOnCloudId(replaced, target, loaded);
  const done = await restore(owner, target, backup);
  if (!done) return giveRoleBack(target);
  const problem = replaceGateway(replaced, target, loaded);
  if (problem) MNoty.warning(problem, false);
  MStartUpHandler.update();
  await showReport(owner, 't_backup_report', await reportOn(target, done));
  leave(owner);
}

/** Backups hold no PIN, and who doesn't know it can't disarm the alarm. */
async function reportOn(target: Target, done: unknown[]): Promise<HTMLElement> {
  const report = restoreReport(done);
  // Asked after the restore, so the answer tells of the gateway as it is now. The hint goes on top
  // of the report.
  const isFactoryPin = await busy(null, () => hasFactoryPin(targetRecord(target)));
  if (isFactoryPin) report.prepend(el('p', null, text('restore_factory_pin', target.name, CFG.alarm.defaultPin)));
  return report;
}

/** However the road has ended, the gateway was emptied. It may be one of the user's. */
function giveRoleBack({ info }: Target): void {
  // A target that the app has no record of is left alone.
  const known = gatewayWithMac(info.mac);
  if (known) void new MGatewayExtenderHandler().giveRoleBack(known);
}

function leave(owner: Scope): void {
  if (!owner.ended) MPageHandler.back(PAGES_BELOW);
}

/** Null when it can't be read: the user has been told. */
async function readBackup(entry: BackupEntry, password: string): Promise<Backup | null> {
  const found = await busy(text('pleasewait'), () => decryptedBackup(entry, password));
  // A string is the key of an error text, anything else the backup itself.
  if (typeof found !== 'string') return found;
  MNoty.warning(text(found));
  return null;
}

/**
 * Fetches, unwraps, decrypts and parses, in this order. Each stage has its own error: a failed
 * request, a wrong password or unusable wrapping, and content that isn't a backup.
 */
async function decryptedBackup(entry: BackupEntry, password: string): Promise<Backup | TextKey> {
  const handler = new MGatewayBackupHandler();
  const fetched = await promised<string>((done) => handler.getBackupData(idOf(entry), done)).catch(() => null);
  if (!fetched) return 'request_error';
  const encrypted = typeof entry === 'string' ? encryptedIn(fetched) : fetched;
  const plain = encrypted && (await handler.decrypt(encrypted, password));
  if (!plain) return 't_error_decrypting_backup';
  try {
    const content: unknown = JSON.parse(plain);
    return isBackup(content) ? content : 't_error_loading_data';
  } catch {
    return 't_error_loading_data';
  }
}

/** The newer service keeps the backup in a file, with what the list of the older one tells. */
function encryptedIn(file: string): string | null {
  try {
    // JSON that holds just null parses well, but taking a member out of it throws. The catch turns
    // that into null too.
    const { encryptedData } = JSON.parse(file) as { encryptedData?: unknown };
    return typeof encryptedData === 'string' ? encryptedData : null;
  } catch {
    return null;
  }
}

/** Nothing when the user comes back without one. */
function chooseConfiguration(): Promise<AppData | undefined> {
  // A promise settles once, and the first call counts. Closing the pages ends the view before the
  // choice arrives, so the undefined waits for the next turn and is ignored if a configuration
  // came first.
  return new Promise((resolve) => {
    const view = new MConfigurationsListView(resolve);
    // The pages close just before the chosen one is handed over.
    view.scope.onEnd(() => setTimeout(resolve, 0, undefined));
    openOnce({ id: 'list-configs', icon: 'settings/configurations.png', title: text('configurations'), view });
  });
}

/**
 * The further lines may hold false or null for what wasn't chosen. With no loaded configuration
 * but a new password, [null, 'setPwd'] leaves one line.
 */
function summary(target: Target, replaced: GatewayRecord, more: (TextKey | false | null)[]): HTMLElement {
  const name = ({ name, info }: Target | GatewayRecord): string => `${name || info.name} (${info.ip})`;
  const lines: Markup[] = [
    text('replaced_gw', { '%s': name(target) }),
    text('old_gateway', { '%s': name(replaced) }),
    ...more.filter((key) => !!key).map((key) => text(key as TextKey)),
  ];
  return el('ul', { class: 'restore-report' }, ...lines.map((line) => el('li', null, line)));
}

async function mayBegin(owner: Scope, { name, radio }: Target): Promise<boolean> {
  // Undefined means that no count is known, and the hint is left out. With 3 left the hint names
  // the 3; with 0 it uses other words, yet the user may still go on.
  const left = radio?.remainingBaseAdrChanges;
  if (left !== undefined) {
    const words = left > 0 ? text('t_eo_address_change_hint', left) : text('t_eo_address_change_max');
    if (!(await agrees(owner, words, { title: text('hint') }))) return false;
  }
  return agrees(owner, text('t_proceed_backup'), { title: name, deletes: true });
}

/** What was restored; null when the user goes no further, and knows why. */
async function restore(owner: Scope, target: Target, backup: Backup, wasEmptied = false): Promise<unknown[] | null> {
  const [failed, done, isEmptiedNow] = await busy(text('restore_gateway'), () => write(target, backup));
  // Remembers the emptying across attempts. If the first attempt emptied the gateway and was then
  // refused for its password, and the second fails without emptying, the user still learns that
  // the restore is incomplete.
  const isEmptied = wasEmptied || isEmptiedNow;
  // A list names the parts that failed while the rest went through. Anything else is an error with
  // a code that stopped the whole run.
  if (!Array.isArray(failed)) {
    const isRefused = failed.code === CODES.password;
    // With a new authorisation the whole writing starts again from the beginning.
    if (isRefused && (await authorise(owner, target))) return restore(owner, target, backup, isEmptied);
    const reason = isLockedCode(failed.code) ? 't_info_gateway_locked' : 't_error_restore_gateway';
    if (isEmptied) MNoty.error(text('restore_incomplete', target.name), false);
    else if (!isRefused) MNoty.error(text(reason), false);
    return null;
  }
  // An empty list means that nothing failed. Otherwise the user sees what did and decides; a
  // refusal gives null, as a failed run does, so the old gateway isn't replaced.
  if (!failed.length) return done;
  await showReport(owner, 't_backup_error_report', failureReport(failed));
  if (await agrees(owner, text('t_continue_backup'))) return done;
  leave(owner);
  return null;
}

function write(target: Target, backup: Backup): Promise<Parameters<Restored>> {
  const progress = (step: string): void => MOverlay.updateText(text('restoring_x', text(`restore_${step}`)));
  // The note is made before the writing starts and ended in finally, whether the promise resolves
  // or rejects.
  const ended = noteRestore(target.name);
  // All arguments of the callback are kept together, because the caller needs the failures, the
  // restored parts and whether the gateway was emptied.
  return new Promise<Parameters<Restored>>(
    (resolve) => void new MGatewayBackupHandler().restore(target, backup, progress, (...told) => resolve(told)),
  ).finally(ended);
}
