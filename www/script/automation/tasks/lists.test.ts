/** An open list, while another phone deletes and makes automations: numbers are given again. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import { recordOf } from '../../../../simulator/test-phone';
import { field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MCalendarView } from '../calendar/view';
import { MRulesSkeletons } from '../model/rules';
import { MTaskSkeletons } from '../model/tasks';
import { newSchedule } from '../schedules/record';
import '.';
import '../rules';
import '../schedules';

/**
 * Runs the real pages against simulated gateways and changes the stored records behind their back,
 * as another phone would. KINDS lets the same tests run for rules, heating schedules and tasks,
 * each with its own way to store, remove and read. The tests open a page, alter the store, tap a
 * button or wake the app, and then compare the store, the names on the page and the notice.
 */
const road = useHome();
// Added only where the DOM of the tests has no such method; an existing one is kept.
Element.prototype.scrollIntoView ??= () => {};
beforeEach(() => SystemData.save(homeConfig(['home', 'workshop'])));

/**
 * Waits until the button is there, since cards appear only after the gateways have answered. `row`
 * counts the buttons with this label, not the cards: a card without such a button is passed over.
 */
const press = async (label: string, row = 0): Promise<void> => {
  const find = () => document.querySelectorAll<HTMLElement>(`.automation-card [aria-label="${label}"]`)[row];
  const button = await settled(() => find() ?? expect.fail());
  for (const type of ['touchstart', 'touchend']) button.dispatchEvent(new Event(type));
};
const names = (): (string | null)[] =>
  [...document.querySelectorAll('.automation-card h2')].map(({ textContent }) => textContent);

type Stored = Record<string, unknown> & { active?: unknown };
/**
 * These work directly on the simulated gateway and trigger no event, so an open page learns
 * nothing of them by itself.
 */
interface Kind {
  page: 'task-list' | 'heating-schedules';
  store(id: string, name: string): void;
  remove(id: string): void;
  all(): Stored[];
}
const rules = (page: Kind['page'], make: (name: string) => object): Kind => ({
  page,
  // The name goes into the content too, through `make`. That way "New Year" and "Guests" differ in
  // more than their names, even under the same number.
  store: (id, name) => void road.home.gateways.home.records.rle.set(id, { ...make(name), name }),
  remove: (id) => void road.home.gateways.home.records.rle.delete(id),
  all: () => [...road.home.gateways.home.records.rle.values()] as Stored[],
});
/**
 * Rules and heating schedules lie in the same records of the gateway `home`, tasks in a list of
 * `workshop`.
 */
const KINDS: Record<string, Kind> = {
  rule: rules('task-list', (name) => ({ ...MRulesSkeletons.rule(), actions: [{ action: name }] })),
  'heating schedule': rules('heating-schedules', (name) => ({ ...newSchedule(), devices: [{ id: name }] })),
  task: {
    page: 'task-list',
    store(id, name) {
      // Copied, because the trigger is set in the next line and would otherwise stay in the
      // skeleton for later tests.
      const { root } = structuredClone(MTaskSkeletons.task);
      root.if = [{ type: 'timer', time: name }];
      // Adds without replacing: a task with the same number has to be removed first, or there are
      // two.
      road.home.gateways.workshop.tasks.push({ sys: 'GROUP', id, name, active: '1', root });
    },
    remove(id) {
      const { workshop } = road.home.gateways;
      // Makes a new array, so one that was fetched earlier still holds the removed task. Read it
      // again through `all`.
      workshop.tasks = workshop.tasks.filter((task) => task.id !== id);
    },
    all: () => road.home.gateways.workshop.tasks,
  },
};

describe.each(Object.entries(KINDS))('a %s that another phone changes', (_name, kind) => {
  beforeEach(async () => {
    kind.store('5', 'New Year');
    openScreen(kind.page);
    await settled(() => expect(names()).toEqual(['New Year']));
  });

  // The first word is the button, the rest are the answers to what is asked then. Only deleting
  // asks a question.
  it.each([['Active'], ['Edit'], ['Delete', 'Yes']])(
    'is deleted, and the next one with its number left alone: %s',
    async (label, ...answers) => {
      kind.remove('5');
      kind.store('5', 'Guests');
      // A copy, as the stored objects could be changed in place and would then equal themselves.
      // It shows that the new entry under number 5 was not touched.
      const before = structuredClone(kind.all());
      await press(label);
      await tapOn(...answers);
      await settled(() => expect(notice()).toContain('deleted or replaced on another phone'));
      expect(kind.all()).toEqual(before);
      await settled(() => expect(names()).toEqual(['Guests']));
    },
  );

  // Only the name is changed, in the stored object itself; its action, device or time still says
  // "New Year". So it counts as the same entry, unlike "Guests" above.
  it('is switched at the first tap when it was only renamed', async () => {
    const [stored] = kind.all();
    const before = stored!.active;
    stored!.name = 'Party';
    await press('Active');
    await settled(() => expect(kind.all()[0]!.active).not.toBe(before));
    expect(notice()).toBe('');
  });

  // Switching writes to the gateway, and a write to a missing number could bring the entry back.
  // The store has to stay empty.
  it('stays deleted when it is switched here', async () => {
    kind.remove('5');
    await press('Active');
    await settled(() => expect(notice()).toContain('deleted'));
    expect(kind.all()).toEqual([]);
  });

  // Number 5 is gone and 6 is new, so the list is right only if it was read again as a whole.
  it('is listed no longer once it was deleted and the phone wakes up', async () => {
    kind.remove('5');
    kind.store('6', 'Guests');
    MEvents.trigger(MEvents.APP_RESUME);
    await settled(() => expect(names()).toEqual(['Guests']));
  });
});

it.each(['rule', 'task'])(
  'a %s that was called deleted is listed no longer, also when it is not saved as a new one',
  async (name) => {
    const kind = KINDS[name]!;
    kind.store('5', 'New Year');
    openScreen(kind.page);
    await press('Edit');
    await settled(() => expect(field('name')).not.toBeNull());
    kind.remove('5');
    field('name')!.value = 'Party';
    // Setting the value alone fires nothing; the form hears of the new name by this event.
    field('name')!.dispatchEvent(new Event('input'));
    // "No" declines saving it as a new one. The list beneath loses the entry all the same, while
    // the editor stays on top with what was typed.
    await tapOn('Save', 'No');
    await settled(() => expect(names()).toEqual([]));
    expect(MPageHandler.list().at(-1)).toBe(`${name}-edit`);
  },
);

it.each(['rule', 'heating schedule'])('a %s that another app has stored without a name is deleted', async (name) => {
  const kind = KINDS[name]!;
  kind.store('5', 'New Year');
  // Removed in the store before the page opens. The card must still have a heading, or there would
  // be nothing to count and no button to press.
  delete kind.all()[0]!.name;
  openScreen(kind.page);
  await settled(() => expect(names()).toHaveLength(1));
  await press('Delete');
  await tapOn('Yes');
  await settled(() => expect(kind.all()).toEqual([]));
});

it('a list stays as it was, and free, where nothing can be read when the phone wakes up', async () => {
  KINDS.rule!.store('5', 'New Year');
  openScreen('task-list');
  await settled(() => expect(names()).toEqual(['New Year']));
  const isCovered = () => !!document.querySelector('.automation-list .inactive-overlay');
  // The cover of the first reading has to be gone first, or it could be mistaken for one put up on
  // waking.
  await settled(() => expect(isCovered()).toBe(false));
  const { home, workshop } = road.home.gateways;
  const asked = [home, workshop].map((gateway) => vi.spyOn(gateway, 'answer').mockRejectedValue(new Error('asleep')));
  MEvents.trigger(MEvents.APP_RESUME);
  await settled(() => asked.forEach((answer) => void expect(answer).toHaveBeenCalled()));
  expect(isCovered()).toBe(false);
  // Nothing is expected to happen, so there is nothing to wait for. The pause gives an unwanted
  // notice or an emptied list time to show.
  await pause(50);
  expect([names(), notice()]).toEqual([['New Year'], '']);
});

it('that there is nothing yet is not said any more once something was made', async () => {
  openScreen('task-list');
  const said = () => document.querySelector('.automation-list')?.textContent ?? '';
  await settled(() => expect(said()).toContain('not have any tasks yet'));
  KINDS.rule!.store('5', 'New Year');
  MEvents.trigger(MEvents.TASK_EDITED);
  // Checked at once, without waiting: the sentence has to go with the event and not only when the
  // new list has arrived.
  expect(said()).toBe('');
  await settled(() => expect(names()).toEqual(['New Year']));
});

it('the calendar follows what is switched in the list', async () => {
  KINDS.rule!.store('5', 'New Year');
  const trigger = [MRulesSkeletons.trigger.time().data];
  // The rule gets a trigger with a time, so that the calendar has something to show.
  Object.assign(road.home.gateways.home.records.rle.get('5')!, { trigger });
  const place = el('div');
  document.body.append(place);
  const calendar = new MCalendarView();
  calendar.render(place);
  openScreen('task-list');
  const isOn = () => place.querySelector('[role=switch]')?.getAttribute('aria-checked');
  await settled(() => expect(isOn()).toBe('true'));
  await press('Active');
  await settled(() => expect(isOn()).toBe('false'));
  // The calendar was rendered by hand and not opened as a page, so the test has to end its scope
  // itself.
  calendar.scope.end();
});

it('a task of older apps, of which lists tell the ids of its elements alone, is switched and deleted', async () => {
  const { workshop } = road.home.gateways;
  // There is no `root` here and no name; the name comes from the record of the gateway below,
  // matched by the id.
  workshop.tasks = [{ sys: 'GROUP', id: '5', active: '0', triggerids: '0102', actionids: '03' }];
  recordOf('workshop').info.tasks = [{ id: '5', name: 'Morning' }];
  openScreen('task-list');
  await settled(() => expect(names()).toEqual(['Morning']));
  // Its details only say whether the cloud starts it as well.
  loseAnswer(road.home, 'GetTaskDetails');
  await press('Active');
  await settled(() => expect(workshop.tasks[0]!.active).toBe('1'));
  await press('Delete');
  await tapOn('Yes');
  await settled(() => expect(workshop.tasks).toEqual([]));
});

it('a rule counts as switched when only the answer got lost', async () => {
  KINDS.rule!.store('5', 'New Year');
  openScreen('task-list');
  const { home } = road.home.gateways;
  // Bound before the spy takes its place. Calling `home.answer` inside the replacement would call
  // the replacement again.
  const answer = home.answer.bind(home);
  vi.spyOn(home, 'answer').mockImplementation(async (request) => {
    // The gateway carries out the command first and the error follows, so the rule is switched
    // although the phone sees a failure.
    const answered = await answer(request);
    if (/rulecommand/i.test(request.body)) throw new Error('lost');
    return answered;
  });
  await press('Active');
  const isOn = () => document.querySelector('.automation-card [role=switch]')?.getAttribute('aria-checked');
  await settled(() => expect(isOn()).toBe('false'));
  expect(notice()).toBe('');
});

it('the rules of a former main gateway go on running there, and are listed, ordered and switched off', async () => {
  // Replaces the homes set before each test. Both rules have the number 1, so only the gateway
  // tells them apart.
  SystemData.save(homeConfig(['home', 'upstairs']));
  const { home, upstairs } = road.home.gateways;
  home.records.rle.set('1', { ...MRulesSkeletons.rule(), name: 'new', active: 1, order: 2 });
  upstairs.records.rle.set('1', { ...MRulesSkeletons.rule(), name: 'old', active: 1, order: 1 });
  openScreen('task-list');
  // "old" has the lower `order` and still comes second: the order of one gateway says nothing
  // about the rules of another.
  await settled(() => expect(names()).toEqual(['new', 'old']));
  const [ours, former] = document.querySelectorAll('.automation-card');
  expect([ours, former].map((card) => card!.textContent!.includes(recordOf('upstairs').name))).toEqual([false, true]);
  await press('Active', 1);
  // Switching writes the text "0", while the rule of `home` keeps the number 1 it was stored with,
  // which shows that it was not written to.
  await settled(() => expect(upstairs.records.rle.get('1')).toMatchObject({ active: '0' }));
  expect(home.records.rle.get('1')).toMatchObject({ active: 1 });
});
