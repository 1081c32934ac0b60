/** Backups of gateways: read from the gateway, encrypted with the user's password, kept in the account, restored. */
import { AES } from '../../../modules/crypt';
import { CFG } from '../../core/config';
import { type GatewayError, gatewayError, NO_ANSWER } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { MLegacyWebserviceHandler, MWebserviceHandler } from '../account';
import { filePath, nameOfFile } from '../account/files';
import { MGateway } from '../gateway';
import { findMissing } from './missing';
import { type Backup, readBackup } from './reads';
import { Aborted, RestoreSession, type RestoreTarget } from './session';
import { RESTORE_STEPS, type RestoreStep } from './steps';

export { isBackup } from './form';
export type { Backup } from './reads';

/** Older service: an id; newer one: the name. */
export type BackupId = string | number;
type Answer<R = unknown> = (error: 'error' | null, result?: R) => void;
/**
 * What could not be restored and what was; an error in the first place means that the restore has stopped there. The
 * third says whether the gateway was emptied.
 */
export type Restored = (failed: unknown[] | GatewayError, done: unknown[], isEmptied: boolean) => void;

const FOLDER = 'backup';
const pathOf = (name: BackupId): string => filePath(FOLDER, String(name));
const infoOf = ({ name, info }: GatewayRecord): string => `${name}: ${info.ip} (${info.mac})`;

/** The two services take the same callbacks. */
const older = (): MLegacyWebserviceHandler | null =>
  CFG.defaults.hasLegacyWebserviceApi ? new MLegacyWebserviceHandler() : null;

export class MGatewayBackupHandler {
  generate(gateway: GatewayRecord, done: Answer<Backup>): void {
    readBackup(gateway).then(
      (backup) => done(null, backup),
      () => done('error'),
    );
  }

  async save(gateway: GatewayRecord, name: string, password: string, backup: Backup, done: Answer): Promise<void> {
    const encryptedData = await this.encrypt(backup, password).catch(() => null);
    if (!encryptedData) return done('error');
    const info = infoOf(gateway);
    const hwv = gateway.info.hwv ?? '';
    const [failure, success] = outcomes(done);
    const service = older();
    if (service) return service.saveBackup({ name, info, encryptedData, hwv }, failure, success);
    // Files are decoded like an address when they are read: a gateway's name may hold a "%".
    const file = JSON.stringify({ date: new Date(), info, encryptedData, hwv }).replaceAll('%', '\\u0025');
    new MWebserviceHandler().setFile(pathOf(name), file, failure, success);
  }

  encrypt = (backup: Backup, password: string): Promise<string> => AES.encodeString(JSON.stringify(backup), password);
  /** Null with a wrong password. */
  decrypt = (text: string, password: string): Promise<string | null> => AES.decodeString(text, password);

  getList(done: Answer): void {
    const service = older();
    if (service) return service.listBackups(...outcomes(done));
    const named = outcomes<string[]>((error, files) => done(error, files?.map(nameOfFile)));
    new MWebserviceHandler().listFiles(FOLDER, ...named);
  }
  getBackupData(id: BackupId, done: Answer<string>): void {
    const service = older();
    if (service) service.getBackup(id, ...outcomes(done));
    else new MWebserviceHandler().getFile(pathOf(id), ...outcomes(done));
  }
  delete(id: BackupId, done: (error?: 'error') => void): void {
    const [failure, success] = [() => done('error'), () => done()];
    const service = older();
    if (service) service.deleteBackup(id, failure, success);
    else new MWebserviceHandler().setFile(pathOf(id), null, failure, success);
  }

  checkMinFwVersion = MGateway.checkMinFwVersion;

  /** Empties the gateway, then writes the backup back step by step. Calls back once, whatever happens on the way. */
  async restore(
    target: RestoreTarget,
    backup: Backup,
    progress: (step: string) => void,
    completed: Restored,
  ): Promise<void> {
    const session = new RestoreSession(target);
    let stopped: GatewayError | null = null;
    try {
      progress('resetting');
      await session.reset();
      for (const step of RESTORE_STEPS) await restoreStep(session, step, backup, progress);
      await findMissing(session);
    } catch (error) {
      stopped = error instanceof Aborted ? error.reason : gatewayError(NO_ANSWER, String(error));
    }
    completed(stopped ?? session.failed, session.done, session.isEmptied);
  }
}

/** A part of the backup that can't be read is one more that could not be restored. */
async function restoreStep(
  session: RestoreSession,
  { name, data, run }: RestoreStep,
  backup: Backup,
  progress: (step: string) => void,
): Promise<void> {
  try {
    const found = data(backup);
    if (!found) return;
    progress(name);
    await run(session, found, backup);
  } catch (error) {
    if (error instanceof Aborted) throw error;
    session.noteResult(false, name);
  }
}

/** The callbacks of a web service for an answer that tells no more than "error". */
const outcomes = <R>(done: Answer<R>): [failure: () => void, success: (_none?: null, result?: R) => void] => [
  () => done('error'),
  (_none, result) => done(null, result),
];
