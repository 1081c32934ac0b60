/** A backup as the account service lists it: a record in its older form, a name in the newer one. */
import { promised } from '../../core/async';
import { type BackupId, MGatewayBackupHandler } from '../../services/backup';

export type BackupEntry = string | { id: string | number; name: string; backupDate?: string | number };

export const idOf = (entry: BackupEntry): BackupId => (typeof entry === 'string' ? entry : entry.id);
export const backupNameOf = (entry: BackupEntry): string => (typeof entry === 'string' ? entry : entry.name);

export const listBackups = (): Promise<BackupEntry[]> =>
  promised<BackupEntry[]>((done) =>
    new MGatewayBackupHandler().getList((error, list) => done(error, list as BackupEntry[])),
  );
