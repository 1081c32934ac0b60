/*
 * Tries a Keeper against a gateway played in memory. The tests act as another phone by changing
 * kept directly between opening a record and using its Keeper. Each request takes one entry from
 * faults, in order, so a list has to match the requests of a save: a read, the write, and after a
 * lost answer another read to see what became of it. An undefined entry lets its request through,
 * as an empty list does.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { gatewayError, NO_ANSWER } from '../../core/gateway';
import { Gone, Keeper, type Shelf } from './keeper';
import { Undecided } from './merge';

interface Plan {
  name: string;
  actions: string[];
  days?: string;
}
const plan = (name: string, ...actions: string[]): Plan => ({ name, actions });

let kept: Record<string, Plan>;
/** What becomes of the next requests: they don't arrive, or their answers don't. */
let faults: ('refused' | 'lost' | 'silent')[];
/**
 * With lost the work is done and only the answer fails; with silent nothing is done. Both give the
 * same error code, so the Keeper has to look for itself.
 */
const tell = async <T>(work: () => T): Promise<T> => {
  const fault = faults.shift();
  const result = fault === 'refused' || fault === 'silent' ? undefined : work();
  if (fault) throw gatewayError(fault === 'refused' ? '000001' : NO_ANSWER, fault);
  return structuredClone(result) as T;
};
const shelf: Shelf<Plan> = {
  read: () => tell(() => kept),
  write: (id, record) =>
    tell(() => {
      // A deleted number is given out again, so an id alone doesn't prove that a record is still
      // the same.
      const free = id ?? String([1, 2, 3, 4].find((one) => !kept[one]));
      kept[free] = structuredClone(record);
      return free;
    }),
  remove: (id) => tell(() => delete kept[id]),
};
const keeper = (id: string | null, opened: Plan): Keeper<Plan, Plan> =>
  new Keeper(shelf, id, opened, { partsOf: (record) => record, names: { name: 'name', actions: 'actions' } });

beforeEach(() => {
  kept = { 1: plan('New Year', 'a', 'b') };
  faults = [];
});

describe('what another phone has put under the number', () => {
  it.each([
    ['renamed', plan('Guests', 'a', 'b'), true],
    ['edited', plan('New Year', 'c'), true],
    ['another', plan('Guests', 'c'), false],
  ])(
    'is switched unless it is plainly another record, and deleted only when nobody has touched it: %s',
    async (_which, other, isSwitched) => {
      const keeping = keeper('1', kept[1]!);
      kept[1] = other;
      // Gone becomes null and any other error false, which matches neither expectation.
      const switched = await keeping.current().catch((error) => error instanceof Gone && null);
      expect(switched).toEqual(isSwitched ? other : null);
      // Deleting is stricter than switching: a new name or wholly different entries are each
      // enough to refuse it.
      await expect(keeping.remove()).rejects.toThrow(Gone);
      expect(kept).toEqual({ 1: other });
    },
  );

  it('is not written over: what was edited is stored as a new one when the user says so', async () => {
    const keeping = keeper('1', kept[1]!);
    kept[1] = plan('Guests', 'c');
    await expect(keeping.save(plan('New Year', 'a'))).rejects.toThrow(Gone);
    // The refusal above has left the id at 1. With mine the Keeper drops it, and 2 is the next
    // free number.
    expect(await keeping.save(plan('New Year', 'a'), 'mine')).toBe('2');
    expect(kept).toEqual({ 1: plan('Guests', 'c'), 2: plan('New Year', 'a') });
  });
});

it('saves into a record that was renamed and added to meanwhile', async () => {
  const keeping = keeper('1', kept[1]!);
  kept[1] = plan('Party', 'a', 'b', 'c');
  // Only a was changed here, to x; the name Party and the entry c are the other phone's and stay.
  await keeping.save({ ...plan('New Year', 'x', 'b') });
  expect(kept).toEqual({ 1: plan('Party', 'x', 'b', 'c') });
});

it('asks whose entries stay when another phone has changed all of them', async () => {
  const keeping = keeper('1', plan('New Year', 'a'));
  kept[1] = plan('New Year', 'b');
  // The unchanged name keeps this from being Gone, but a has become c here and b there.
  await expect(keeping.save(plan('New Year', 'c'))).rejects.toThrow(Undecided);
  await keeping.save(plan('New Year', 'c'), 'mine');
  expect(kept).toEqual({ 1: plan('New Year', 'c') });
});

it('what a list leaves out is gone only when the gateway says so', async () => {
  let isGone = false;
  const keeping = new Keeper({ ...shelf, lacks: async () => isGone }, '1', kept[1]!, {
    partsOf: (record) => record,
    names: {},
  });
  kept = {};
  // The list is empty, yet lacks denies that the record is missing, so the Keeper reports a
  // missing answer instead.
  await expect(keeping.current()).rejects.not.toThrow(Gone);
  isGone = true;
  await expect(keeping.current()).rejects.toThrow(Gone);
});

describe('without an answer', () => {
  it.each([
    ['lost', 'saved'],
    ['silent', 'failed'],
    ['refused', 'failed'],
  ] as const)('it looks what is there before it tells: %s', async (fault, told) => {
    // The first read passes, the write gets the fault, and a later read can show whether Party has
    // arrived.
    faults = [undefined as never, fault];
    const saved = keeper('1', kept[1]!).save(plan('Party', 'a', 'b'));
    expect(await saved.then(() => 'saved').catch(() => 'failed')).toBe(told);
  });

  it('a new one is found again by the next attempt, though another phone has renamed it', async () => {
    const keeping = keeper(null, plan('New task'));
    // The write arrives under 2, but its answer and the check both fail, so the id stays unknown.
    faults = [undefined as never, 'lost', 'silent'];
    await expect(keeping.save(plan('Evening', 'x', 'y'))).rejects.toBeTruthy();
    kept[2]!.name = 'Dinner';
    kept[3] = plan('Theirs', 'z');
    // 2 is new since the first attempt and still holds the entries that were sent, so it counts as
    // this phone's own. The merge keeps Dinner and turns y into Y.
    expect(await keeping.save(plan('Evening', 'x', 'Y'))).toBe('2');
    expect(kept).toEqual({ 1: kept[1], 2: plan('Dinner', 'x', 'Y'), 3: plan('Theirs', 'z') });
  });

  it.each([
    ['the same entry and another', plan('Evening', 'x', 'z')],
    ['the same name', plan('Evening')],
  ])('a new one that did not arrive is not what another phone has made: %s', async (_which, theirs) => {
    const keeping = keeper(null, plan('New task'));
    faults = [undefined as never, 'silent', 'silent'];
    await expect(keeping.save(plan('Evening', 'x'))).rejects.toBeTruthy();
    kept[2] = theirs;
    // 2 is new here as well, but one shared entry or the name alone doesn't make it this phone's.
    expect(await keeping.save(plan('Evening', 'x'))).toBe('3');
    expect(kept).toEqual({ 1: kept[1], 2: theirs, 3: plan('Evening', 'x') });
  });

  it('a new one is found under a number that was another’s at the first attempt', async () => {
    const keeping = keeper(null, plan('New task'));
    faults = [undefined as never, 'refused'];
    await expect(keeping.save(plan('Evening', 'x'))).rejects.toBeTruthy();
    // 1 was another's at the first attempt. The next read no longer lists it, which takes it off
    // the taken numbers; otherwise the check would pass over the new record there.
    kept = {};
    faults = [undefined as never, 'lost'];
    expect(await keeping.save(plan('Evening', 'x'))).toBe('1');
  });

  it('a first attempt that arrives late is no success of the second', async () => {
    const sent: Plan[] = [];
    const write = async (_id: string | null, record: Plan): Promise<string> => {
      // The second request lets the first one arrive: x stands under 2 though y was sent last.
      if (sent.push(structuredClone(record)) > 1) kept[2] = sent[0]!;
      throw gatewayError(NO_ANSWER, 'late');
    };
    const keeping = new Keeper({ ...shelf, write }, null, plan('New task'), { partsOf: (record) => record, names: {} });
    await expect(keeping.save(plan('Evening', 'x'))).rejects.toBeTruthy();
    await expect(keeping.save(plan('Evening', 'y'))).rejects.toBeTruthy();
  });

  it('what is no longer there has been deleted', async () => {
    faults = [undefined as never, 'lost'];
    await keeper('1', kept[1]!).remove();
    // This time the check still finds the record, so the error is passed on.
    faults = [undefined as never, 'silent'];
    kept[1] = plan('New Year');
    await expect(keeper('1', kept[1]).remove()).rejects.toBeTruthy();
  });
});
