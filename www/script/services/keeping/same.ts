/** Gateways give the number of something deleted to the next new one: is this still the record that was meant? */
import { sameContent } from '../../core/format';

type Told = Readonly<Record<string, unknown>>;

/** A number that now belongs to another kind of thing is another's in any case. */
const KINDS = ['type', 'mod', 'sys'];

const isTold = (value: unknown): boolean =>
  value !== undefined && value !== null && value !== '' && !sameContent(value, {});

/** Other phones change entries too, so that some of them may be new or gone. 1 where there is nothing to compare. */
function shared(one: Told, other: Told): number {
  const [entries, others] = [one, other].map((record) =>
    Object.values(record)
      .flatMap((value) => (Array.isArray(value) ? value : []))
      .map((entry) => JSON.stringify(entry)),
  ) as [string[], string[]];
  const [few, many] = entries.length < others.length ? [entries, others] : [others, entries];
  return few.length ? few.filter((entry) => many.includes(entry)).length / few.length : 1;
}

/** Of records without lists all that both tell is the same. */
function isAlike(one: Told, other: Told): boolean {
  const names = Object.keys(one).filter((name) => name !== 'name' && isTold(one[name]) && isTold(other[name]));
  const hasLists = [one, other].some((record) => Object.values(record).some(Array.isArray));
  return hasLists ? shared(one, other) > 0.5 : names.every((name) => sameContent(one[name], other[name]));
}

/**
 * By what it had told of itself: its uuid, else its address or name, else its lists. Whoever knows that one of these
 * says nothing leaves it out of `meant`.
 */
export function isSame(meant: object, there: object): boolean {
  const [one, other] = [meant, there] as [Told, Told];
  const agrees = (name: string): boolean | undefined =>
    isTold(one[name]) && isTold(other[name]) ? String(one[name]) === String(other[name]) : undefined;
  if (KINDS.some((name) => agrees(name) === false)) return false;
  const [uuid, address, name] = ['uuid', 'address', 'name'].map(agrees);
  if (uuid !== undefined) return uuid;
  if (address) return true;
  // Many have the name that the app proposes.
  if (name) return shared(one, other) > 0;
  return address === undefined && name === undefined && isAlike(one, other);
}
