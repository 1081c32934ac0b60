/** Keeps passwords, access hashes and tokens of records out of the stored configuration. */
import { credentials } from '../../script/core/storage';

interface Owner {
  index: number;
  info: Record<string, unknown>;
}

const PREFIX = 'system/';
const SECRETS = ['password', 'pwd', 'user', 'at', '_token', 'token'];

/**
 * What a record's secrets belong to. A configuration that was loaded from elsewhere may give the index to another
 * gateway, which must not get them.
 */
function identity({ info }: Owner): string {
  return String(info.mac ?? info.id ?? info.address ?? info.username ?? info.ip ?? '').toLowerCase();
}

/** The record as it may lie in plain storage; its secrets go to the credential store under the returned key. */
function split(kind: string, record: Owner): { plain: Owner; key?: string } {
  const plain = { ...record, info: { ...record.info } };
  const secrets: Record<string, unknown> = {};
  for (const name of SECRETS) {
    if (plain.info[name]) secrets[name] = plain.info[name];
    delete plain.info[name];
  }
  if (!Object.keys(secrets).length) return { plain };
  const key = `${PREFIX}${kind}/${record.index}`;
  credentials.set(key, JSON.stringify({ of: identity(record), secrets }));
  return { plain, key };
}

/** Takes the secrets out of all records, and forgets those of records that are gone. */
export function withoutSecrets<T extends Record<string, Owner[]>>(records: T): T {
  const kept = new Set<string>();
  const plain = Object.entries(records).map(([kind, list]) => [
    kind,
    list.map((record) => {
      const parts = split(kind, record);
      if (parts.key) kept.add(parts.key);
      return parts.plain;
    }),
  ]);
  for (const key of credentials.keys()) if (key.startsWith(PREFIX) && !kept.has(key)) credentials.remove(key);
  return Object.fromEntries(plain) as T;
}

/** Puts stored secrets back into a record that was read. */
export function restoreSecrets(kind: string, record: Owner): void {
  const stored = credentials.get(`${PREFIX}${kind}/${record.index}`);
  if (!stored) return;
  const { of, secrets } = JSON.parse(stored) as { of: string; secrets: Record<string, unknown> };
  if (of === identity(record)) record.info = { ...secrets, ...record.info };
}

export function hasSecrets(record: Owner): boolean {
  return SECRETS.some((name) => record.info[name]);
}
