/** Keeps passwords, access hashes and tokens of records out of the stored configuration. */
import { isSecretField } from '../../script/core/secrets';
import { credentials } from '../../script/core/storage';
import { isAtSamePlace, nameAndPlaceOf, peerNameOf } from './identity/peer';

interface Owner {
  index: number;
  info: Record<string, unknown>;
}

const PREFIX = 'system/';

interface Stored {
  /** Whose they are, and where. Another record may have the same index, in a configuration that a stranger has written. */
  of: string;
  secrets: Record<string, unknown>;
}
const keyOf = (kind: string, index: number): string => `${PREFIX}${kind}/${index}`;
const storedAt = (kind: string, index: number): Stored | null =>
  JSON.parse(credentials.get(keyOf(kind, index)) ?? 'null');
/** The record that stands for the cloud holds the account's login, which lasts only as long as the user has chosen. */
const isStandIn = (kind: string, { info }: Owner): boolean => kind === 'gateways' && info.sys === 'cloudservice';
/** Older versions kept the name alone, or even without its field. */
const isOf = ({ of }: Stored, record: Owner): boolean =>
  [nameAndPlaceOf(record), peerNameOf(record), peerNameOf(record).replace(/^\w+ /, '')].includes(of);

/** The record as it may lie in plain storage; its secrets go to the credential store under the returned key. */
function split(kind: string, record: Owner): { plain: Owner; key?: string } {
  const plain = { ...record, info: { ...record.info } };
  const secrets: Record<string, unknown> = {};
  for (const name of Object.keys(plain.info).filter((field) => isSecretField(field, record.info))) {
    if (plain.info[name]) secrets[name] = plain.info[name];
    delete plain.info[name];
  }
  if (!Object.keys(secrets).length || isStandIn(kind, record)) return { plain };
  const key = keyOf(kind, record.index);
  credentials.set(key, JSON.stringify({ of: nameAndPlaceOf(plain), secrets } satisfies Stored));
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
  // Older versions stored what it signs in with.
  if (isStandIn(kind, record)) return credentials.remove(keyOf(kind, record.index));
  const stored = storedAt(kind, record.index);
  if (stored && isOf(stored, record)) record.info = { ...stored.secrets, ...record.info };
}

/** Gives the known record's secrets to a loaded one that means the same device at the same place. */
export function passSecrets(kind: string, known: Owner, record: Owner): void {
  const stored = storedAt(kind, known.index);
  if (!stored || !isAtSamePlace(known, record)) return;
  const plain = Object.entries(record.info).filter(([name]) => !isSecretField(name, record.info));
  record.info = { ...Object.fromEntries(plain), ...stored.secrets };
}

export function hasSecrets({ info }: Owner): boolean {
  return Object.entries(info).some(([name, value]) => value && isSecretField(name, info));
}
