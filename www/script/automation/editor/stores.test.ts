/*
 * Runs lists of changes through the stores behind the rule editor and the alarm editor, and
 * compares the state that comes out. The rule half goes through `edited`, which sends actions to a
 * fresh store and looks at the resulting list, where plain entries come before the conditional
 * block. The alarm half goes through `changed`, which also passes a gateway along and relies on
 * three devices that are registered before each test. No store is shared between cases, so their
 * order doesn't matter.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, GatewayRecord } from '../../core/records';
import type { AlarmRule } from '../../services/alarm';
import { MAlarmStore } from './alarm-store';
import type { ListAction } from './entries';
import { type EditedRule, MRulesStore } from './rule-store';

const entry = (name: string) => ({ name });
/**
 * The cast gives each name a definite type, because destructuring a mapped array may otherwise
 * yield undefined under strict index checks.
 */
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(entry) as [object, object, object, object];
/**
 * Builds the shape the store keeps: `block([b], [c])` has b as its "and" condition, c under "then"
 * and an empty "else".
 */
const block = (and: object[], then: object[] = [], otherwise: object[] = []) => ({
  if: { and },
  then,
  else: otherwise,
});

/**
 * The store's constructor already moves the block to the end, so even the state before the first
 * change can differ from `actions`.
 */
function edited(actions: object[], ...changes: ListAction[]): object[] {
  const store = new MRulesStore({ trigger: [], actions } as EditedRule);
  for (const change of changes) store.dispatch(change);
  return store.getState()!.actions;
}

describe('the store of rules', () => {
  // Each row holds a name, the actions before, one change and the actions after. Removing the only
  // condition shows both outcomes: with "then" and "else" empty the block disappears, with an
  // entry left in either it stays and its operator falls back to "and".
  it.each<[string, object[], ListAction, object[]]>([
    ['a new action goes before the block', [a, block([b])], { type: 'RULE.ACTION.EDIT', data: c }, [a, c, block([b])]],
    [
      'another writer’s block is last',
      [block([b]), a],
      { type: 'RULE.ACTION.EDIT', data: c, index: 0 },
      [c, block([b])],
    ],
    [
      'the last action stays',
      [a, b, block([c])],
      { type: 'RULE.ACTION.MOVE', index: 1, to: 'down' },
      [a, b, block([c])],
    ],
    ['an action moves up', [a, b, block([c])], { type: 'RULE.ACTION.MOVE', index: 1, to: 'up' }, [b, a, block([c])]],
    ['the first "else" makes the block', [a], { type: 'RULE.CONDITION.ELSE.EDIT', data: b }, [a, block([], [], [b])]],
    ['a condition by its place', [block([a, b])], { type: 'RULE.CONDITION.EDIT', data: c, index: 0 }, [block([c, b])]],
    ['the last condition takes an empty block', [a, block([b])], { type: 'RULE.CONDITION.REMOVE', index: 0 }, [a]],
    [
      'without conditions "or" goes too, with which nothing would run',
      [{ ...block([], [c]), if: { or: [b] } }],
      { type: 'RULE.CONDITION.REMOVE', index: 0 },
      [block([], [c])],
    ],
    ['and leaves one with actions', [block([b], [c])], { type: 'RULE.CONDITION.REMOVE', index: 0 }, [block([], [c])]],
    [
      'actions trade places',
      [block([a], [b, c])],
      { type: 'RULE.CONDITION.THEN.MOVE', index: 0, to: 'down' },
      [block([a], [c, b])],
    ],
    [
      'conditions have no order',
      [block([a, b])],
      { type: 'RULE.CONDITION.MOVE', index: 0, to: 'down' },
      [block([a, b])],
    ],
    ['what is unknown changes nothing', [a], { type: 'RULE.OTHER.EDIT', data: b }, [a]],
  ])('%s', (_name, before, change, after) => {
    expect(edited(before, change)).toEqual(after);
  });

  it('changes the operator, and keeps the conditions', () => {
    const type = 'RULE.CONDITION.TYPE.EDIT';
    // The second change has no index, so d is appended to whichever list the first one left: "and"
    // with a, b becomes "or" with a, b, and then a, b, d.
    const [changed] = edited([block([a, b], [c])], { type, data: 'or' }, { type: 'RULE.CONDITION.EDIT', data: d });
    expect(changed).toMatchObject({ if: { or: [a, b, d] } });
    // `toMatchObject` ignores additional keys, so a leftover "and" beside "or" would only be
    // noticed here.
    expect(Object.keys((changed as ReturnType<typeof block>).if)).toEqual(['or']);
  });

  it('tells a new entry’s place, and hands out copies', () => {
    const store = new MRulesStore({ trigger: [a, b], actions: [] });
    const action: ListAction = { type: 'RULE.TRIGGER.EDIT', data: c };
    store.dispatch(action);
    store.dispatch({ type: 'RULE.NAME.SET', data: 'Evening' });
    // Empties the list that the store handed out. The state below must still hold three triggers,
    // which it can only do if this was a copy.
    store.getState()!.trigger.length = 0;
    // The place is written into the dispatched action object itself: two triggers were there, so
    // the new one gets 2.
    expect(action.index).toBe(2);
    expect(store.getState()).toMatchObject({ name: 'Evening', trigger: [a, b, c] });
  });
});

describe('the store of the alarm', () => {
  const gateway = { index: 1, name: 'Home', info: { sys: 'uxa', mac: '5A' } } as GatewayRecord;
  const trigger = (...ids: string[]) => ({ state: { devices: ids.map((id) => ({ device: { id } })) } });
  const changed = (rule: object, action: ListAction): AlarmRule => {
    const store = new MAlarmStore(rule as AlarmRule);
    store.dispatch(action, gateway);
    return store.getState()!;
  };

  // Sensors 1 and 3 are windows and 2 is a SmartGuard2. 99 is left unregistered on purpose of the
  // cases below, which need a sensor that the phone can't classify.
  beforeEach(() => {
    localStorage.clear();
    SystemData.enterDemo({});
    const add = (sid: string, data: string) =>
      SystemData.addDevice({ name: sid, info: { sys: 'uxa', gateway: 1, sid, data } as DeviceInfo });
    add('1', 'window');
    add('2', 'SmartGuard2');
    add('3', 'window');
  });

  it('each selection replaces its own sensors; those that this phone doesn’t know stay', () => {
    const before = { trigger: [trigger('1', '2'), trigger('1'), trigger('99')] };
    const devices = [trigger('3')];
    // Sensor 1 leaves the first trigger, where 2 remains, and the second trigger vanishes because
    // nothing is left in it. 99 is kept, and the new selection is appended.
    expect(changed(before, { type: 'TRIGGER.SET', devices }).trigger).toEqual([
      trigger('2'),
      trigger('99'),
      trigger('3'),
    ]);
    // An empty selection takes out only sensor 2, so the first trigger keeps 1 and the other two
    // are unchanged.
    expect(changed(before, { type: 'TRIGGER.SET.SMARTGUARD', devices: [] }).trigger).toEqual([
      trigger('1'),
      trigger('1'),
      trigger('99'),
    ]);
  });

  it('changes the list that an action names', () => {
    const rule = { actions: [a, b], onactivation: [c] };
    // Index 1 is already the last of two, so moving it down leaves the order as it was.
    expect(changed(rule, { type: 'ACTION.MOVE', index: 1, to: 'down' }).actions).toEqual([a, b]);
    expect(changed(rule, { type: 'ONACTIVATION.EDIT', data: d })).toMatchObject({
      actions: [a, b],
      onactivation: [c, d],
    });
  });
});
