/*
 * Plays gateway and cloud in memory to check that the cloud watches just what the stored rules
 * call for, even when requests fail. `shelf` changes `kept` and `cloud` changes `watched`, both
 * through `tell`, which notes each request and applies the fault set for its name. The keeper
 * under test sees only these two, and `expectInStep` compares them afterwards. All of this state
 * is shared by the tests and set anew before each one.
 */
import { beforeEach, expect, it } from 'vitest';
import { gatewayError, NO_ANSWER } from '../../core/gateway';
import type { Shelf } from './keeper';
import { type CloudWatch, WatchedKeeper } from './watched';

interface Rule {
  name: string;
  events: string[];
  entry?: number;
}

let kept: Record<string, Rule>;
/** What the cloud starts by its entries. */
let watched: Record<number, { id: string; events: readonly unknown[] }>;
/** The requests by their names, and what becomes of some of them: refused, or carried out without an answer. */
let requests: string[];
let faults: Record<string, 'refused' | 'lost'>;

async function tell<T>(name: string, work: () => T): Promise<T> {
  requests.push(name);
  const fault = faults[name];
  // Refused work is never done, while lost work is done and only its answer is missing. Both throw
  // below, so the keeper can't tell from the failure alone whether something has changed.
  const result = fault === 'refused' ? undefined : work();
  if (fault) throw gatewayError(NO_ANSWER, fault);
  return structuredClone(result) as T;
}
const shelf: Shelf<Rule> = {
  read: () => tell('read', () => kept),
  write: (id, record) =>
    tell('write', () => {
      kept[id ?? '7'] = structuredClone(record);
      return id ?? '7';
    }),
  remove: (id) => tell('remove', () => delete kept[id]),
};
const cloud: CloudWatch<Rule> = {
  eventsOf: ({ events }) => events,
  entriesOf: ({ entry }) => (entry === undefined ? [] : [entry]),
  withEntries({ entry: _entry, ...rule }, [entry]) {
    return entry === undefined ? rule : { ...rule, entry: Number(entry) };
  },
  watch: (id, events, known) =>
    tell('watch', () => {
      for (const entry of known) delete watched[Number(entry)];
      if (!events.length) return [];
      // A known entry keeps its number, so 9 stays 9. Otherwise the number is one more than the
      // count of entries left, so 2 beside a single other one.
      const entry = Number(known[0] ?? Object.keys(watched).length + 1);
      watched[entry] = { id, events: [...events] };
      return [entry];
    }),
};
const keeper = (id: string | null, opened: Rule) =>
  new WatchedKeeper(cloud, shelf, id, opened, { partsOf: (rule: Rule) => rule, names: { name: 'name' } });

/** One entry for each rule with events, and none that no rule names. */
const expectInStep = (): void => {
  const rules = Object.entries(kept).filter(([, { events }]) => events.length);
  // A stored rule that has events but names no entry gets the key `undefined` here, so the
  // comparison fails for it too.
  expect(watched).toEqual(Object.fromEntries(rules.map(([id, { entry, events }]) => [entry, { id, events }])));
};

const [plain, rainy, windy]: Rule[] = [[], ['rain'], ['wind']].map((events) => ({ name: 'Garage', events }));
beforeEach(() => {
  kept = { 5: { ...rainy!, entry: 9 } };
  watched = { 9: { id: '5', events: ['rain'] } };
  requests = [];
  faults = {};
});

it.each([
  ['changed', '5', windy!],
  ['taken away', '5', plain!],
  ['new with a new rule', null, rainy!],
])('the cloud watches what is %s, whatever gets lost, and the next attempt ends it', async (_what, id, edited) => {
  const attempts = [{ write: 'lost' }, { write: 'refused' }, { watch: 'refused' }, { watch: 'lost' }, {}] as const;
  const keeping = keeper(id, id ? kept[id]! : plain!);
  for (const fault of attempts) {
    // The fault holds for the whole attempt. With `watch`, the call that would set the cloud back
    // to the stored rule therefore fails as well.
    faults = fault;
    const isSaved = await keeping.save({ ...edited }).then(
      () => true,
      () => false,
    );
    // What the cloud did without an answer is put right by the next attempt.
    if (!('watch' in fault)) expectInStep();
    // Number keys are listed in ascending order, so a new rule, stored as 7, comes after 5 and is
    // the last.
    if (isSaved) expect(Object.values(kept).at(-1)).toMatchObject(edited);
  }
  expectInStep();
});

it('what another phone saves while the cloud takes its time stays', async () => {
  const keeping = keeper('5', kept[5]!);
  const saving = keeping.save({ ...windy!, entry: 9 });
  await expect.poll(() => requests.includes('watch')).toBe(true);
  kept[5]!.name = 'Gate';
  await saving;
  // The name was changed only there and the events only here, so both stay. The entry is still 9
  // because the cloud was told of it as known.
  expect(kept).toEqual({ 5: { name: 'Gate', events: ['wind'], entry: 9 } });
  expectInStep();
});

it.each([
  ['refused', true],
  ['lost', false],
] as const)('a rule whose deletion is %s runs as long as it is there', async (fault, isThere) => {
  // It had no trigger yet when it was listed.
  const keeping = keeper('5', plain!);
  faults = { remove: fault };
  await keeping.remove().catch(() => {});
  expect('5' in kept).toBe(isThere);
  // The cloud forgets entry 9 before the rule is deleted. When that is refused, the rule is still
  // there and has to be watched again; when only the answer is lost, nothing may be left in the
  // cloud.
  expectInStep();
  faults = {};
  if (isThere) await keeping.remove();
  expect([kept, watched]).toEqual([{}, {}]);
});
