/** Reads what a page says. Nothing that it sends may end the program, so what has no form of a message is left out. */
import { isPlainRecord } from '../www/script/core/readers';
import type { PageMessage } from './protocol';

export function readMessages(text: string): PageMessage[] {
  try {
    const given: unknown = JSON.parse(text);
    return (Array.isArray(given) ? given : [given]).flatMap((one) => (isPlainRecord(one) ? read(one) : []));
  } catch {
    return [];
  }
}

function read({ stored, whole, completed, target, func, call, args }: Record<string, unknown>): PageMessage[] {
  if (isPlainRecord(stored)) return [{ stored: entriesOf(stored), whole: whole === true }];
  if (typeof completed === 'number') return [{ completed }];
  if (target === undefined) return [];
  // Whoever waits for a reply gets one, also when there is no such function.
  const caller = typeof call === 'number' ? { call } : {};
  const name = (given: unknown): string => (typeof given === 'string' ? given : '');
  return [{ ...caller, target: name(target), func: name(func), args: isPlainRecord(args) ? args : {} }];
}

/** One odd entry is dropped alone. */
function entriesOf(stored: Record<string, unknown>): Record<string, string | null> {
  const isEntry = (entry: [string, unknown]): entry is [string, string | null] =>
    typeof entry[1] === 'string' || entry[1] === null;
  return Object.fromEntries(Object.entries(stored).filter(isEntry));
}
