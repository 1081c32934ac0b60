/** Finds the keys that stand in the path of an address: behind a word that tells of them, or known by their look. */

/** Devices of other makers are asked in the languages of their countries. */
export const FOREIGN_NAMES = 'kennwort|schl(?:ue|ü)ssel|geheim|contrase|clave|parola|chiave|cheie|mdp';

const END = '/\\s"\'\\\\?#&';

/** The gateways' own routes. In their place hubs have the name of a user, which is all that they ask for. */
const ROUTES = 'gateways|rules|actions?|groups|devices|states|heating|v\\d+';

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
