/** How a backup is read. It holds the gateway's replies as they came, and another edition of the app may have made it. */
import { isOwnRadio } from '../../../modules/gateway';
import { isPlainRecord, isRecord } from '../../core/readers';
import type { Backup } from './reads';

// biome-ignore lint/suspicious/noExplicitAny: whoever asks for a part knows its form.
type Part = any;

/** Nothing for what the gateway didn't have: it has said so in its place. */
export function partOf(backup: Backup, name: string): Part {
  const part = backup[name] as unknown;
  if (!isRecord(part)) return part ?? undefined;
  if ('XC_SUC' in part) return part.XC_SUC ?? undefined;
  return part.XC_ERR ? undefined : part;
}

const isEmpty = (part: unknown): boolean => !part || (isRecord(part) && !Object.keys(part).length);
type Check = (part: unknown) => boolean;
/** Some gateways number the entries of a list. */
const isList = (part: unknown): boolean => Array.isArray(part) || Object.values(part as object).every(isRecord);

/** The parts of which a gateway gets each entry back by itself. */
const FORMS: [name: string, fits: (part: unknown) => boolean][] = [
  ['info', isPlainRecord],
  ['getsi', isPlainRecord],
  ...['getstates', 'getall', 'gettask', 'hmipdevs'].map((name): [string, Check] => [name, isList]),
  ...['gws', 'devices', 'rules', 'groups', 'actions'].map((list): [string, Check] => [`gateway${list}`, isPlainRecord]),
];
/** Every gateway has told these. */
const NEEDED = ['getsi', 'getstates'];

/** To be asked before a gateway is emptied: what can't be read then would be lost. */
export const isBackup = (value: unknown): value is Backup =>
  isPlainRecord(value) &&
  NEEDED.every((name) => isRecord(partOf(value as Backup, name))) &&
  FORMS.every(([name, fits]) => {
    const part = partOf(value as Backup, name);
    return isEmpty(part) || fits(part);
  });

/** Without the odd ones. */
export const listedIn = (list: unknown): Part[] => Object.values(Object(list)).filter(isRecord);

/** Entries of these kinds are no devices of the gateway's. */
export const isDevice = ({ type, adr }: Part): boolean => type !== 'EVENT' && adr !== 'FF' && !isOwnRadio(adr);
