/** What is secret: fields of records, names in requests and answers, and keys in the path of an address. */

const FIELDS = ['password', 'pwd', 'user', 'at', '_token', 'token', 'pk', 'pin'];

/**
 * Whether this field of a gateway's or device's record is secret. The record that stands for the cloud is known by its
 * `username`, the account's mail address.
 */
export const isSecretField = (name: string, { sys }: { sys?: unknown }): boolean =>
  FIELDS.includes(name) || (name === 'username' && sys !== 'cloudservice');

/** Devices of other makers are asked in the languages of their countries. */
const FOREIGN_NAMES = 'kennwort|schl(?:ue|ü)ssel|geheim|contrase|clave|parola|chiave|cheie|mdp';
/** Parts of names that tell of a password, key, token or PIN. Better a harmless value too many than a secret. */
export const TELLING = `pass|pw|psk|secret|token|pin(?!g|n)|key|hash|auth|credential|session|cookie|appid|sgtin|${FOREIGN_NAMES}`;
/** Names that tell of one only when they stand alone. */
export const WHOLE = 'at|pk|iwk';

const END = '/\\s"\'\\\\?#&';

/** How deep an answer is looked through for secrets. No real one is deeper. */
export const DEEPEST = 100;

/** What follows "/api/" at a gateway. Hubs have the name of a user there, which opens them like a password. */
const ROUTES = 'gateways|rules|actions?|groups|devices|states|heating|v\\d+';

/** Parts of a path after which a secret stands. */
const BEFORE_SECRETS = [
  `/[\\w-]*(?:key|token|secret|pass|pwd|auth|hook|${FOREIGN_NAMES})[\\w-]*/`,
  `/api/(?!(?:${ROUTES})(?:[${END}]|$))`,
  '/bot(?=\\d|[^/]*/)',
].map((before) => new RegExp(`(${before})[^${END}]+`, 'gi'));

/** Long, with letters and digits in it, and no name of a file. */
const RANDOM = /\/(?=[\w~%:-]*\d)(?=[\w~%:-]*[a-z])[\w~%:-]{16,}(?![\w~%:.-])/gi;

export function maskedPaths(text: string, mask: string): string {
  const told = BEFORE_SECRETS.reduce((rest, secret) => rest.replace(secret, `$1${mask}`), text);
  return told.replace(RANDOM, `/${mask}`);
}
