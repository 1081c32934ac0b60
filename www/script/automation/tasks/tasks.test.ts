import { describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { type Task, type TaskElement, type TaskRoot, taskManager } from '../../../modules/taskmanager';
import { Scope } from '../../core/scope';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import type { ListedRule } from '../model/rules';
import { MTaskSkeletons } from '../model/tasks';
import '.';
import { itemOf, watchOf } from './cards/states';
import { placesAfter, runTask } from './changes';
import { refresher } from './reading';
import { Conditions, EditedTask, TaskMerger } from './record';

const at = (time: string): TaskElement => ({ ...MTaskSkeletons.timeCondition(), time });
const [AND, OR] = ['AND', 'OR'].map((op) => ({ type: 'logic.operator', op }));
const internal = { type: 'action', subtype: 'cloud', internal: true };

const rootOf = (triggers: TaskElement[], conditions: TaskElement[], actions: TaskElement[]): TaskRoot =>
  // biome-ignore lint/suspicious/noThenProperty: so the record calls what follows a trigger.
  ({ type: 'root', if: triggers, then: [{ type: 'condition', if: conditions, then: actions }] }) as TaskRoot;

describe('conditions', () => {
  const [a, b, c] = ['01:00', '02:00', '03:00'].map(at) as [TaskElement, TaskElement, TaskElement];

  it.each([
    ['first', 0, [b, AND, c]],
    ['middle', 1, [a, AND, c]],
    ['last', 2, [a, OR, b]],
  ])('lose their operator with the %s one', (_name, index, left) => {
    const conditions = new Conditions([a, OR!, b, AND!, c]);
    conditions.entries.remove(index);
    expect(conditions.toRecord()).toEqual(left);
  });

  it('get one between each two, and none at the ends', () => {
    const conditions = new Conditions([AND!, a, OR!]);
    conditions.entries.put(b);
    conditions.entries.put(c);
    conditions.setOperatorBefore(2, 'OR');
    expect(conditions.toRecord()).toEqual([a, AND, b, OR, c]);
    for (const _ of [a, b, c]) conditions.entries.remove(0);
    expect(conditions.toRecord()).toEqual([]);
  });
});

describe('an edited task', () => {
  const [one, two] = [MTaskSkeletons.timer(), MTaskSkeletons.astro()];

  it('keeps what is not shown at the end, and drops what the cloud adds by itself', () => {
    const root = rootOf([one], [], [internal, two, { type: 'action', subtype: 'cloud_action' }]);
    const task = new EditedTask('Task', root);
    expect(task.actions.entries.all()).toEqual([two]);
    expect(task.root.then[0].then).toEqual([two, internal]);
  });

  it('changes only what was changed here', () => {
    const [a, b, c] = [at('01:00'), at('02:00'), at('03:00')];
    const base = { name: 'Task', root: rootOf([one], [a, OR!, b], [one]) };
    const theirs = { name: 'Theirs', root: rootOf([two], [a], [one, two]) };
    const mine = { name: 'Task', root: rootOf([one], [a, OR!, b, AND!, c], [one, internal]) };
    const merged = new TaskMerger(base).taskOf(mine, theirs);
    expect(merged).toEqual({ name: 'Theirs', root: rootOf([two], [a, AND!, c], [one, two, internal]) });
  });
});

it.each([
  ['<=', 20, 22.5, 2.5],
  ['>=', 20, 18, 2],
  ['>=', 20, 20, undefined],
])('a trigger %s %d is armed again at %d', (op, value, point, hyst) => {
  const hysteresis = { type: op === '>=' ? '<' : '>', state: 'temp', value: point } as const;
  const item = { type: 'device.status', device: {}, status: 'temp', op, value, hysteresis } as const;
  const watch = watchOf(item);
  expect(watch).toEqual({ event: 'temp', operator: op, value, ...(hyst && { hyst }) });
  expect(itemOf(watch)).toEqual({ status: 'temp', op, value, hysteresis: hyst ? hysteresis : 0 });
});

it.each([
  ['trade places', [1, 4, 9], { b: 1, a: 4 }],
  ['get places when one has none', [undefined, 1, 2], { a: 2, c: 3 }],
  ['get places when two have the same', [1, 1, 2], { a: 2, c: 3 }],
])('rules %s', (_name, orders, places) => {
  const rules = orders.map((order, index) => ({ name: 'abc'[index], order }) as ListedRule);
  const changed = placesAfter(rules, 0, 1).map(([{ name }, order]) => [name, order]);
  expect(Object.fromEntries(changed)).toEqual(places);
});

it('of several readings only the last one is shown, and none once the view has gone', async () => {
  const answers: ((value: string) => void)[] = [];
  const shown: string[] = [];
  const scope = new Scope();
  const refresh = refresher(
    scope,
    () => new Promise<string>((resolve) => answers.push(resolve)),
    (found) => shown.push(found),
  );
  const readings = [refresh(), refresh()];
  answers[1]!('new');
  answers[0]!('old');
  await Promise.all(readings);
  const last = refresh();
  scope.end();
  answers[2]!('late');
  await last;
  expect(shown).toEqual(['new']);
});

describe('the editor', () => {
  const road = useHome();
  const stored = (id: string): { [field: string]: unknown } =>
    road.home.gateways.workshop.tasks.find((task) => task.id === id)!;
  const store = (fields: object): void => {
    const unknown = {
      type: 'device.status',
      device: { type: 'IT', address: 'gone' },
      status: 'state',
      op: '=',
      value: 1,
    };
    const root = rootOf([unknown], [at('01:00'), AND!, at('02:00')], [{ type: 'action', subtype: 'SMS' }, internal]);
    SystemData.save(homeConfig(['workshop']));
    road.home.gateways.workshop.tasks = [{ sys: 'GROUP', id: '5', name: 'Morning', active: '0', root, ...fields }];
  };
  const edit = async (): Promise<void> => {
    openScreen('task-list');
    const pencil = await settled(
      () => document.querySelector<HTMLElement>('.automation-card [aria-label=Edit]') ?? expect.fail(),
    );
    for (const type of ['touchstart', 'touchend']) pencil.dispatchEvent(new Event(type));
    await settled(() => expect(MPageHandler.has('task-edit')).toBe(true));
  };
  const isClosed = (): Promise<void> => settled(() => expect(MPageHandler.has('task-edit')).toBe(false));

  it('stores a task that was left alone as it was, and asks nothing', async () => {
    store({});
    const { root } = structuredClone(stored('5'));
    await edit();
    await tapOn('Save');
    await isClosed();
    expect(stored('5')).toMatchObject({ root, active: '0', name: 'Morning' });
    expect(notice()).toBe('');
  });

  it('stores what only another phone has a device or a name for', async () => {
    const named = { type: 'ir', ir: { code: '26005C00' }, name: 'Mute' };
    const coded = { type: 'device.status', device: { type: 'IT', address: 'gone' }, status: '1A2B0190' };
    const root = rootOf([named, null as never, coded], [], [internal]);
    store({ root });
    await edit();
    field('name')!.value = 'Noon';
    field('name')!.dispatchEvent(new Event('input'));
    await tapOn('Save');
    await isClosed();
    expect(stored('5')).toMatchObject({ root, name: 'Noon' });
  });

  it.each([
    ['no lists', { type: 'root' }],
    ['nonsense in them', rootOf('x' as never, [null] as never, 5 as never)],
    ['nothing', null],
  ])('opens a task whose record has %s', async (_name, root) => {
    store({ root });
    await edit();
    expect(field('name')?.value).toBe('Morning');
  });

  it('asks for the PIN of an alarm task each time', async () => {
    store({ isAlarmTask: true });
    road.home.gateways.workshop.alarm.pin = '1234';
    await edit();
    for (const pin of ['9999', '1234']) {
      await settled(() => expect(field('pin')).toBeNull());
      await tapOn('Save');
      await settled(() => expect(field('pin')).toBeTruthy());
      field('pin')!.value = pin;
      await tapOn('OK');
      if (pin === '9999') await settled(() => expect(notice()).toMatch(/Error while saving: .*PIN is invalid/));
    }
    await isClosed();
  });

  it('does not open without all elements: saving would lose them', async () => {
    store({ root: undefined, triggerids: '0102' });
    openScreen('task-list');
    const pencil = await settled(
      () => document.querySelector<HTMLElement>('.automation-card [aria-label=Edit]') ?? expect.fail(),
    );
    for (const type of ['touchstart', 'touchend']) pencil.dispatchEvent(new Event(type));
    await settled(() => expect(notice()).toContain('could not be loaded'));
    expect(MPageHandler.has('task-edit')).toBe(false);
  });

  it('tells that a task could not be run, also when that is known late', async () => {
    const error = { code: '1', msg: 'no answer', message: '' } as const;
    vi.spyOn(taskManager, 'runTask').mockImplementation((_task, done) => void setTimeout(() => done(error), 400));
    const running = runTask({ uxa: {} } as Task);
    await settled(() => expect(notice()).toContain('executing'));
    await running;
    await settled(() => expect(notice()).toContain('Failed to execute'));
  });

  it('stores a new task once, also when the answer to the first attempt got lost', async () => {
    store({});
    const { workshop } = road.home.gateways;
    openScreen('task-edit', null, [], SystemData.getGateways()[0]!);
    await settled(() => expect(field('name')).toBeTruthy());
    const answer = workshop.answer.bind(workshop);
    const lost = vi.spyOn(workshop, 'answer').mockImplementation(async (request) => {
      const answered = await answer(request);
      if (workshop.tasks.length > 1) throw new Error('lost');
      return answered;
    });
    await tapOn('Save');
    await settled(() => expect(notice()).toContain('Error while saving'));
    // The next attempt, under another name, doesn't arrive at all.
    const refused = vi.fn();
    lost.mockImplementation(async (request) => {
      if (!/savetask/i.test(request.body)) return answer(request);
      refused();
      throw new Error('lost');
    });
    field('name')!.value = 'Later';
    field('name')!.dispatchEvent(new Event('input'));
    await tapOn('Save');
    await settled(() => expect(refused).toHaveBeenCalled());
    await settled(() => expect(notice()).toContain('Error while saving'));
    lost.mockRestore();
    await tapOn('Save');
    await isClosed();
    expect(workshop.tasks).toHaveLength(2);
  });

  it('takes no name twice, nor a long one', async () => {
    store({});
    road.home.gateways.workshop.tasks.push({ ...stored('5'), id: '6', name: 'Evening' });
    await edit();
    for (const [name, problem] of [
      ['EVENING', /already exists/],
      ['x'.repeat(41), /40 characters/],
      [' ', /Enter a name/],
    ] as const) {
      field('name')!.value = name;
      field('name')!.dispatchEvent(new Event('input'));
      await tapOn('Save');
      await settled(() => expect(notice()).toMatch(problem));
    }
  });
});
