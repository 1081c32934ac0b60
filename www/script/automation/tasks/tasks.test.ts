/*
 * Checks automations from their stored form up to the editor's pages. The first cases need no
 * gateway: they take records apart, change or merge them, and compare what is put together again.
 * The middle part drives Gathering with answers that each case gives by hand, under fake timers,
 * so that the order and the delay of answers are exact. The last part opens real screens against a
 * simulated home, taps through them and then looks at what the simulated gateway has stored; there
 * a case has to store its task before it opens a page.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { button, field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { type Task, type TaskElement, type TaskRoot, taskManager } from '../../../modules/taskmanager';
import { CFG } from '../../core/config';
import { Scope } from '../../core/scope';
import { Merger } from '../../services/keeping';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import type { ListedRule } from '../model/rules';
import { MTaskSkeletons } from '../model/tasks';
import '.';
import { stateItem, watchOf } from './cards/states';
import { placesAfter, runTask } from './changes';
import { Gathering } from './gathering';
import { askForAutomations } from './reading';
import { Conditions, EditedTask, type KeptTask, keeping } from './record';

/**
 * The time is all that tells these conditions apart, so a wrong order or a lost one shows in the
 * comparison.
 */
const at = (time: string): TaskElement => ({ ...MTaskSkeletons.timeCondition(), time });
const [AND, OR] = ['AND', 'OR'].map((op) => ({ type: 'logic.operator', op }));
/**
 * The mark makes it an element that is kept but not shown; it should come back at the end of its
 * list.
 */
const internal = { type: 'action', subtype: 'cloud', internal: true };

/**
 * The cast also lets cases pass lists that are no lists, to see how broken records are borne.
 */
const rootOf = (triggers: TaskElement[], conditions: TaskElement[], actions: TaskElement[]): TaskRoot =>
  // biome-ignore lint/suspicious/noThenProperty: so the record calls what follows a trigger.
  ({ type: 'root', if: triggers, then: [{ type: 'condition', if: conditions, then: actions }] }) as TaskRoot;

describe('conditions', () => {
  const [a, b, c] = ['01:00', '02:00', '03:00'].map(at) as [TaskElement, TaskElement, TaskElement];

  // An operator goes with the condition after it. Without the first, b leads and its OR is not
  // written, which leaves b AND c. Without the middle one, OR goes with b, and c keeps its AND.
  // Without the last, its AND goes too.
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
    // Neither operator given here is written back: the AND belongs to the first condition, and no
    // condition follows the OR.
    const conditions = new Conditions([AND!, a, OR!]);
    conditions.entries.put(b);
    conditions.entries.put(c);
    // Counts conditions, not entries of the record: 2 is c, so the operator between b and c
    // changes and the one before b stays AND.
    conditions.setOperatorBefore(2, 'OR');
    expect(conditions.toRecord()).toEqual([a, AND, b, OR, c]);
    // The rest move up after each removal, so index 0 empties the list in three steps.
    for (const _ of [a, b, c]) conditions.entries.remove(0);
    expect(conditions.toRecord()).toEqual([]);
  });
});

describe('an edited task', () => {
  const [one, two] = [MTaskSkeletons.timer(), MTaskSkeletons.astro()];

  it('keeps what is not shown at the end, and drops what the cloud adds by itself', () => {
    // The internal action comes first here, to show that it moves behind the shown one. The
    // cloud_action is neither shown nor kept, so it is missing from the result.
    const root = rootOf([one], [], [internal, two, { type: 'action', subtype: 'cloud_action' }]);
    const task = new EditedTask('Task', root);
    expect(task.actions.entries.all()).toEqual([two]);
    expect(task.root.then[0].then).toEqual([two, internal]);
  });

  it('changes only what was changed here', () => {
    const [a, b, c] = [at('01:00'), at('02:00'), at('03:00')];
    // Both sides start from this. They rename the task, replace the trigger, delete b and add an
    // action; here c and an internal action are added.
    const base = { name: 'Task', root: rootOf([one], [a, OR!, b], [one]) };
    const theirs = { name: 'Theirs', root: rootOf([two], [a], [one, two]) };
    const mine = { name: 'Task', root: rootOf([one], [a, OR!, b, AND!, c], [one, internal]) };
    const merged = new Merger(base as KeptTask, keeping.partsOf, keeping).merge(mine as KeptTask, theirs as KeptTask);
    // Their name and trigger stand, since neither was touched here. The deleted b takes its OR
    // along, while c arrives with its own AND, so a AND c remains. The actions of both sides are
    // joined.
    expect(keeping.recordOf!(merged, theirs as KeptTask, mine as KeptTask)).toEqual({
      name: 'Theirs',
      root: rootOf([two], [a, AND!, c], [one, two, internal]),
    });
  });
});

// The hysteresis is stored as a point but watched as a distance: 22.5 for a limit of 20 gives 2.5,
// and 18 gives 2. A point equal to the limit gives no distance, and is turned back into 0 instead
// of an object.
it.each([
  ['<=', 20, 22.5, 2.5],
  ['>=', 20, 18, 2],
  ['>=', 20, 20, undefined],
])('a trigger %s %d is armed again at %d', (op, value, point, hyst) => {
  // The trigger is armed again in the opposite direction: one that fires at or above its value
  // needs a fall below the point.
  const hysteresis = { type: op === '>=' ? '<' : '>', state: 'temp', value: point } as const;
  const item = { type: 'device.status', device: {}, status: 'temp', op, value, hysteresis } as const;
  const watch = watchOf(item);
  expect(watch).toEqual({ event: 'temp', operator: op, value, ...(hyst && { hyst }) });
  expect(stateItem(watch)).toEqual({ status: 'temp', op, value, hysteresis: hyst ? hysteresis : 0 });
});

// Only rules whose number changes are returned. With 1, 4, 9 the first two swap numbers and c
// keeps 9. Where a number is missing or doubled, all are counted anew from 1: b, a, c become 1, 2,
// 3, and b is left out because it had 1 already.
it.each([
  ['trade places', [1, 4, 9], { b: 1, a: 4 }],
  ['get places when one has none', [undefined, 1, 2], { a: 2, c: 3 }],
  ['get places when two have the same', [1, 1, 2], { a: 2, c: 3 }],
])('rules %s', (_name, orders, places) => {
  const rules = orders.map((order, index) => ({ name: 'abc'[index], order }) as ListedRule);
  const changed = placesAfter(rules, 0, 1).map(([{ name }, order]) => [name, order]);
  expect(Object.fromEntries(changed)).toEqual(places);
});

describe('what several gateways keep', () => {
  type Answer = (entries: string[] | null) => void;
  /** Each gateway's answer, for each reading in turn. */
  let answers: Answer[][];
  // Gets one entry for each time the list is drawn, so its length also tells whether it was drawn
  // too often.
  let shown: string[][];
  let missing: unknown[];
  let isCovered: boolean;
  let scope: Scope;
  let gathering: Gathering<string>;

  beforeEach(() => {
    // Has to come before the gathering is made and used, so that its waiting runs on the time that
    // the cases advance.
    vi.useFakeTimers();
    [answers, shown, missing, isCovered, scope] = [[], [], [], false, new Scope()];
    // The promise stays open until the case answers it: a list resolves it, null makes it fail
    // like a gateway that can't be read.
    const question = (name: string, reading: Answer[]) => ({
      gateway: { index: 1, name, info: { sys: 'uxa', ip: '10.0.0.9' } },
      entries: new Promise<string[]>((resolve, reject) =>
        reading.push((entries) => (entries ? resolve(entries) : reject(new Error('silent')))),
      ),
    });
    gathering = new Gathering(scope, {
      // Each reading gets its own row of answers: answers[1]![0] is Home's answer to the second
      // reading, answers[1]![1] that of Attic.
      ask() {
        const reading: Answer[] = [];
        answers.push(reading);
        return ['Home', 'Attic'].map((name) => question(name, reading));
      },
      async cover(work) {
        isCovered = true;
        await work();
        isCovered = false;
      },
      show: (entries) => shown.push(entries),
      tellMissing: (gateways) => missing.push(...gateways.map((gateway) => gateway?.name)),
    });
  });
  afterEach(() => {
    scope.end();
    vi.useRealTimers();
    vi.restoreAllMocks();
  });
  // Also lets waiting promise callbacks run, so pass(0) is enough for an answer just given to take
  // effect.
  const pass = (time: number) => vi.advanceTimersByTimeAsync(time);

  // Home alone is shown within a second and the cover goes. Attic is not reported while its answer
  // is still open, even after ten seconds, but only once it has failed; the list is not drawn
  // again for that.
  it('is shown without those that are silent, which are told in the end', async () => {
    gathering.refresh();
    answers[0]![0]!(['a']);
    await pass(1000);
    expect([shown, isCovered]).toEqual([[['a']], false]);
    await pass(9000);
    expect(missing).toEqual([]);
    answers[0]![1]!(null);
    await pass(0);
    expect([missing, shown.length]).toEqual([['Attic'], 1]);
  });

  it('is shown at once when all have answered, and a late answer is added in its place', async () => {
    gathering.refresh();
    for (const [place, answer] of answers[0]!.entries()) answer([`${place}`]);
    await pass(0);
    // A second reading asked for by refresh starts afresh: what Home said before is not shown in
    // place of its open answer.
    gathering.refresh();
    answers[1]![1]!(['b']);
    await pass(3000);
    answers[1]![0]!(['a']);
    await pass(0);
    // Home's late answer stands before Attic's, in the order of the gateways and not of their
    // arrival.
    expect(shown).toEqual([['0', '1'], ['b'], ['a', 'b']]);
  });

  // An empty answer from one gateway proves nothing about the other, so the cover stays and
  // nothing is drawn until Attic has answered too.
  it('is not said to be nothing before all have answered', async () => {
    gathering.refresh();
    answers[0]![0]!([]);
    await pass(5000);
    expect([shown, isCovered]).toEqual([[], true]);
    answers[0]![1]!([]);
    await pass(0);
    expect([shown, isCovered]).toEqual([[[]], false]);
  });

  it('is said not to be known when the first reading was cut short and nobody answers', async () => {
    gathering.follow();
    gathering.refresh();
    // Starts a second reading while the first is still open. The first is never answered here, so
    // the outcome rests on the second alone.
    MEvents.trigger(MEvents.APP_RESUME);
    for (const answer of answers[1]!) answer(null);
    await pass(1000);
    expect([shown, isCovered, missing]).toEqual([[[]], false, ['Home', 'Attic']]);
  });

  it('stays as it was told after a pause, until it is told anew', async () => {
    gathering.follow();
    gathering.refresh();
    for (const [place, answer] of answers[0]!.entries()) answer([`${place}`]);
    await pass(0);
    MEvents.trigger(MEvents.APP_RESUME);
    answers[1]![0]!(['new']);
    await pass(1000);
    answers[1]![1]!(null);
    await pass(60_000);
    // Attic failed after the pause, so its earlier entry stays beside Home's new one. The two
    // readings show that a minute of waiting asks nobody again.
    expect([shown, answers.length]).toEqual([
      [
        ['0', '1'],
        ['new', '1'],
      ],
      2,
    ]);
  });

  it('is shown as the last reading found it, and not once the view has gone', async () => {
    // Two readings run at once, and the newer is answered first. The old answers that follow must
    // not replace it, and those to the third reading come after the scope has ended.
    for (let reading = 0; reading < 2; reading++) gathering.refresh();
    for (const answer of answers[1]!) answer(['new']);
    for (const answer of answers[0]!) answer(['old']);
    await pass(0);
    gathering.refresh();
    scope.end();
    for (const answer of answers[2]!) answer(['late']);
    await pass(0);
    expect(shown).toEqual([['new', 'new']]);
  });
});

describe('the editor', () => {
  const road = useHome();
  // Gives the simulated gateway's own record, not a copy: cases that compare before and after have
  // to clone it first.
  const stored = (id: string): { [field: string]: unknown } =>
    road.home.gateways.workshop.tasks.find((task) => task.id === id)!;
  // The default task holds an action of an odd subtype and an internal one, so a plain save also
  // shows that neither is lost. Given fields replace the defaults, even with undefined.
  const store = (fields: object): void => {
    const odd = { type: 'action', subtype: 'SMS' };
    const root = rootOf([MTaskSkeletons.timer()], [at('01:00'), AND!, at('02:00')], [odd, internal]);
    SystemData.save(homeConfig(['workshop']));
    road.home.gateways.workshop.tasks = [{ sys: 'GROUP', id: '5', name: 'Morning', active: '0', root, ...fields }];
  };
  const tapEdit = async (): Promise<void> => {
    openScreen('task-list');
    // Without a pencil this throws instead of handing on null, so the touch below always has an
    // element.
    const pencil = await settled(
      () => document.querySelector<HTMLElement>('.automation-card [aria-label=Edit]') ?? expect.fail(),
    );
    for (const type of ['touchstart', 'touchend']) pencil.dispatchEvent(new Event(type));
  };
  // For cases in which the editor should open. Those in which it must stay shut use tapEdit alone
  // and check what appears instead.
  const edit = async (): Promise<void> => {
    await tapEdit();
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

  it('stores what it has an outside device do, also without access to the cloud', async () => {
    const device = { sys: 'cloudservice', module: 'hue', id: '5', commands: { on: {} } };
    const command = { type: 'action', subtype: 'command', device, cloud: true, command: { ref: { value: 'on' } } };
    store({ root: rootOf([MTaskSkeletons.timer()], [], [command]) });
    SystemData.addDevice({ name: 'Reading lamp', info: device });
    await edit();
    // The name has to be on the page before the save, which shows that the outside device was
    // recognised.
    await settled(() => expect(button('Reading lamp')).toBeDefined());
    await tapOn('Save');
    await isClosed();
  });

  it('stores a mail as gateways take it, which they tell field by field', async () => {
    const mail = { type: 'action', subtype: 'EMAIL', token: 't' };
    store({ root: rootOf([MTaskSkeletons.timer()], [], [{ ...mail, recipients: 'a@b.de', message: 'Hello' }]) });
    await edit();
    await settled(() => expect(document.querySelector('.page:last-child')?.textContent).toContain('a@b.de'));
    await tapOn('Save');
    await isClosed();
    const message = {
      subject: '',
      snsType: 'EMAIL',
      message: 'Hello',
      app: CFG.defaults.vendorName,
      recipients: 'a@b.de',
    };
    // The flat text and recipients have moved into one message object, filled up with a subject, a
    // type and the app's name, while the token stays beside it.
    expect((stored('5').root as TaskRoot).then[0].then).toEqual([{ ...mail, isKx: false, message }]);
  });

  it("changes the sun's event and its minutes in one dialog", async () => {
    store({ root: rootOf([MTaskSkeletons.astro()], [], [internal]) });
    await edit();
    await tapOn('Sunrise');
    const entries = await settled(() => {
      const found = [...document.querySelectorAll<HTMLElement>('.dropdown-sunoffset li')];
      expect(found).toHaveLength(121);
      return found;
    });
    expect([entries[0]!.textContent, entries[120]!.textContent]).toEqual(['-60', '60']);
    // The entries run from -60 to 60 in 121 steps, so number 45 is -60 + 45 = -15, the delay
    // expected below.
    for (const type of ['touchstart', 'touchend']) entries[45]!.dispatchEvent(new Event(type));
    await tapOn('Apply to');
    await tapOn('Save');
    await isClosed();
    expect((stored('5').root as TaskRoot).if).toEqual([{ ...MTaskSkeletons.astro(), delay: -15 }]);
  });

  it('asks for another device in place of one that was deleted', async () => {
    const device = { type: 'IT', address: 'gone' };
    const state = { type: 'device.status', device, status: 'state', op: '=', value: 1 };
    const command = { type: 'action', subtype: 'command', device, command: { ref: { value: 'on' } } };
    // The same missing device is used in the trigger and in the action, so the notice has to ask
    // twice, and the stored task has to stay untouched.
    store({ root: rootOf([state], [], [command]) });
    const before = structuredClone(stored('5'));
    await edit();
    await tapOn('Save');
    await settled(() => expect(notice().match(/Please select a device/g)).toHaveLength(2));
    expect(stored('5')).toEqual(before);
  });

  it('stores what only another phone has a name for', async () => {
    const named = { type: 'ir', ir: { code: '26005C00' }, name: 'Mute' };
    // Besides the named signal, the triggers hold a null. Only the name is changed, so both must
    // come back as they were.
    const root = rootOf([named, null as never], [], [internal]);
    store({ root });
    await edit();
    field('name')!.value = 'Noon';
    // Setting a value from code fires no event, so the input has to be announced by hand for the
    // page to take it over.
    field('name')!.dispatchEvent(new Event('input'));
    await tapOn('Save');
    await isClosed();
    expect(stored('5')).toMatchObject({ root, name: 'Noon' });
  });

  // Such records are odd, but nothing in them could be lost by a save, so the editor opens.
  // Compare the case below in which ids point to elements that did not arrive.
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
    road.home.gateways.workshop.pin = '1234';
    await edit();
    for (const pin of ['9999', '1234']) {
      // Waits until the dialog of the previous round has gone; otherwise its old field would pass
      // for the new question. The wrong PIN comes first, so the second round also shows that a
      // refusal can be followed by another attempt.
      await settled(() => expect(field('pin')).toBeNull());
      await tapOn('Save');
      await settled(() => expect(field('pin')).toBeTruthy());
      field('pin')!.value = pin;
      await tapOn('OK');
      if (pin === '9999') await settled(() => expect(notice()).toMatch(/Error while saving: .*PIN is invalid/));
    }
    await isClosed();
  });

  it('does not open for the task of an armed alarm, which offers nothing else', async () => {
    store({ isAlarmTask: true, active: '1' });
    await tapEdit();
    await settled(() => expect(document.querySelector('.dialog')?.textContent).toContain('may not be edited'));
    expect(document.querySelectorAll('.dialog footer > *')).toHaveLength(1);
  });

  it('does not open without all elements: saving would lose them', async () => {
    // The ids say that there are triggers, but their contents are absent.
    store({ root: undefined, triggerids: '0102' });
    await tapEdit();
    await settled(() => expect(notice()).toContain('could not be loaded'));
    expect(MPageHandler.has('task-edit')).toBe(false);
  });

  it('tells that a task could not be run, also when that is known late', async () => {
    const error = { code: '1', msg: 'no answer', message: '' } as const;
    store({});
    // The first reading is that of the first gateway's tasks, since tasks are asked for before
    // rules.
    const [task] = (await askForAutomations()[0]!.entries) as Task[];
    // The error arrives after 400 ms, so the notice that the task is executing can be seen before
    // the failure replaces it.
    vi.spyOn(taskManager, 'runTask').mockImplementation((_task, done) => void setTimeout(() => done(error), 400));
    const running = runTask(task!);
    await settled(() => expect(notice()).toContain('executing'));
    await running;
    await settled(() => expect(notice()).toContain('Failed to execute'));
  });

  it('stores a new task once, also when the answer to the first attempt got lost', async () => {
    store({});
    const { workshop } = road.home.gateways;
    openScreen('task-edit', null, [], SystemData.getGateways()[0]!);
    await settled(() => expect(field('name')).toBeTruthy());
    // Bound before the spy takes its place: calling workshop.answer inside the mock would call the
    // mock again.
    const answer = workshop.answer.bind(workshop);
    const lost = vi.spyOn(workshop, 'answer').mockImplementation(async (request) => {
      const answered = await answer(request);
      // One task was there before, so a second means that the save has arrived. Throwing only now
      // loses the answer, not the task.
      if (workshop.tasks.length > 1) throw new Error('lost');
      return answered;
    });
    await tapOn('Save');
    await settled(() => expect(notice()).toContain('Error while saving'));
    // The next attempt, under another name, doesn't arrive at all.
    const refused = vi.fn();
    lost.mockImplementation(async (request) => {
      // Other requests are still answered, so only saving fails, and this time before the gateway
      // hears of it.
      if (!/savetask/i.test(request.body)) return answer(request);
      refused();
      throw new Error('lost');
    });
    field('name')!.value = 'Later';
    field('name')!.dispatchEvent(new Event('input'));
    await tapOn('Save');
    // The notice of the first attempt has the same words, so this call is what proves that a
    // second one was made.
    await settled(() => expect(refused).toHaveBeenCalled());
    await settled(() => expect(notice()).toContain('Error while saving'));
    lost.mockRestore();
    await tapOn('Save');
    await isClosed();
    // The old task and the new one: the last save has to replace what the first attempt stored,
    // not add a third.
    expect(workshop.tasks).toHaveLength(2);
  });

  it('takes no name twice, nor a long one', async () => {
    store({});
    road.home.gateways.workshop.tasks.push({ ...stored('5'), id: '6', name: 'Evening' });
    await edit();
    // Names are compared without regard to case, 41 characters are one too many, and a blank
    // counts as no name. Each refusal leaves the editor open for the next try.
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
