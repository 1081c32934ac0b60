/*
 * Drives the editor's dialogs, cards and requests through the page as a user would: by touch
 * events on what is drawn, with the answers and stored lists compared afterwards. Time is faked,
 * so a dialog opens, closes or answers only when a test lets time pass. The usual order is
 * therefore to ask without awaiting, let time pass, tap, let time pass again and then look at the
 * collected answer. The page is built anew before each test, while the modules and what they
 * remember stay loaded.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { describe as kindsOf } from '../../../modules/gateway/kit/kinds';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { MSensorTexts } from '../model/texts';
import { askOne, inputDlg } from './ask';
import { type CardKind, link } from './card';
import { carryOut } from './carry-out';
import { Container } from './container';
import { turnDate } from './dates';
import { type Entry, entriesIn } from './entries';
import { askCommand, askWatch } from './events';
import { askTimes } from './times';

/**
 * A missing target is passed over silently, so a wrong selector shows up only in a later
 * expectation.
 */
const tapOn = (target: Element | null | undefined): void => {
  for (const type of ['touchstart', 'touchend']) target?.dispatchEvent(new Event(type, { bubbles: true }));
};
/**
 * Looked up anew at each call, and the last one counts, because an earlier dialog may still be in
 * the page.
 */
const dialog = (): Element => [...document.querySelectorAll('.dialog')].at(-1)!;
/**
 * The asynchronous variant also lets promises go on between timers. One second covers the pause of
 * up to 300 ms that `answerOf` keeps after the last answer, which may come from the test before.
 */
const passed = (time = 1000) => vi.advanceTimersByTimeAsync(time);
async function press(caption: string): Promise<void> {
  tapOn([...dialog().querySelectorAll('button')].find((button) => button.textContent === caption));
  await passed();
}
/**
 * `field` is the name of the input inside the dropdown; the row must match the caption exactly.
 */
async function choose(field: string, caption: string): Promise<void> {
  const holder = dialog().querySelector(`input[name=${field}]`)?.closest('.dropdown-holder');
  tapOn(holder?.querySelector('.select'));
  tapOn([...(holder?.querySelectorAll('.dropdown-item') ?? [])].find((row) => row.textContent === caption));
  await passed();
}
/** What a question was answered with, once it is. */
function answerTo<T>(question: Promise<T>): { value?: T; isThere: boolean } {
  // `isThere` tells a question still open from one answered with undefined. The same object is
  // filled in later, so a test can hold it from the start.
  const answer: { value?: T; isThere: boolean } = { isThere: false };
  void question.then((value) => Object.assign(answer, { value, isThere: true }));
  return answer;
}
const said = (key: Parameters<typeof text>[0]): string => text(key).toString();

// The body is emptied before `MUI.init`, since clearing it afterwards would take away what that
// has built.
beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  document.body.replaceChildren();
  MUI.init();
  SystemData.enterDemo({});
});
afterEach(() => vi.useRealTimers());

describe('pickers', () => {
  // The tests pick from these by place: 1 is the temperature, 4 is the pulse with its two parts.
  const offers = kindsOf('state=on|off, temp:-40-65°C, energy:0-1000Wh, setRGB, pulse(sound=off|high, seconds:10-30)');
  const choosing = { offers, info: {} as DeviceInfo, texts: MSensorTexts };

  it('say what is wrong with a text until it is right', async () => {
    // Gives false for a text with an "@", which `askText` takes as no problem.
    const refuse = (typed: string) => !typed.includes('@') && 'No mail';
    const answer = answerTo(inputDlg('me', { label: 'Mail', refuse }));
    await passed();
    const warnings = () => document.querySelectorAll('.noty').length;
    await press(said('ok'));
    expect([answer.isThere, warnings()]).toEqual([false, 1]);
    const field = dialog().querySelector('input')!;
    field.value = 'me@home';
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'e', bubbles: true }));
    await press(said('ok'));
    // No warning is left because `askText` clears the old one before it checks the new text.
    expect([answer.value, warnings()]).toEqual(['me@home', 0]);
  });

  it('change nothing when they are left', async () => {
    const times = { week: '0001000', time: '07:59', op: '>=' };
    const left = answerTo(askTimes(times));
    await passed();
    tapOn(dialog().querySelectorAll('.wheel-arrow')[2]);
    await press(said('cancel'));
    // `toEqual` ignores fields that are undefined, so it is `isThere` that proves the question has
    // ended.
    expect(left).toEqual({ isThere: true, value: undefined });
    expect(times.time).toBe('07:59');
    const beside = answerTo(askOne([{ value: 1, text: 'One' }], { title: '' }));
    await passed();
    tapOn(document.querySelector('.inactive-overlay.of-dialog'));
    await passed();
    expect(beside).toEqual({ isThere: true, value: undefined });
  });

  it('of times wrap around, and keep one day', async () => {
    const answer = answerTo(askTimes({ week: '0001000', time: '00:59' }));
    await passed();
    // The first arrow is skipped. One hour down from 00 gives 23 and one minute up from 59 gives
    // 00, without carrying into the hour. The day tapped, at place 3, is the only one set in
    // "0001000", so it must stay.
    const [, hoursDown, minutesUp] = dialog().querySelectorAll('.wheel-arrow');
    for (const arrow of [hoursDown, minutesUp, dialog().querySelectorAll('.day')[3]]) tapOn(arrow);
    await press(said('apply'));
    expect(answer.value).toEqual({ week: '0001000', time: '23:00' });
  });

  // The day is cut to the new month: 31 January becomes 28 February, or 29 in the leap year 2032.
  // Year and month stop at their limits: 2030 + 10 ends at the last year given, 2035, and month 9
  // - 10 at 1.
  it.each([
    [{ day: 31, month: 1, year: 2031 }, 'month', 1, { day: 28, month: 2, year: 2031 }],
    [{ day: 31, month: 1, year: 2032 }, 'month', 1, { day: 29, month: 2, year: 2032 }],
    [{ day: 5, month: 9, year: 2030 }, 'year', 10, { day: 5, month: 9, year: 2035 }],
    [{ day: 5, month: 9, year: 2030 }, 'month', -10, { day: 5, month: 1, year: 2030 }],
  ] as const)('of dates turn %o by one %s', (date, part, by, turned) => {
    expect(turnDate(date, part, by, 2035)).toEqual(turned);
  });

  it('keep a stored value until another command is chosen', async () => {
    const untouched = answerTo(askCommand({ value: 'setRGB', ext: '123456' }, choosing));
    await passed();
    await press(said('apply_state'));
    expect(untouched.value).toEqual({ value: 'setRGB', ext: '123456' });
    const several = answerTo(askCommand({ value: 'state', ext: 'off' }, choosing));
    await passed();
    await choose('trigger_event', MSensorTexts.action(offers[4], undefined, {}, true));
    await press(said('apply_state'));
    // The parts begin with values of their own: "off" is the first of the sounds, and 20 lies in
    // the middle of 10 to 30.
    const parts = [
      { value: 'sound', ext: 'off' },
      { value: 'seconds', ext: 20 },
    ];
    expect(several.value).toEqual({ value: 'pulse', ext: parts });
  });

  it('leave what no longer is offered as it is', async () => {
    // "gone" is not among the offers, so the picker has nothing to show for it and must still hand
    // back both fields.
    const answer = answerTo(askCommand({ value: 'gone', ext: 5 }, choosing));
    await passed();
    await press(said('apply_state'));
    expect(answer.value).toEqual({ value: 'gone', ext: 5 });
  });

  it('begin a threshold in the middle, with a hysteresis on its inner side', async () => {
    const answer = answerTo(
      askWatch({ event: 'state', operator: '=', value: 'on' }, 'trigger', { ...choosing, hysteresis: 1 }),
    );
    await passed();
    await choose('trigger_event', MSensorTexts.channel(offers[1]!, true));
    tapOn(dialog().querySelector('.hysteresis-field .switch'));
    // Read from the page at each call, as switching the hysteresis off and on may draw the field
    // anew.
    const point = (): string | undefined => dialog().querySelector<HTMLInputElement>('input[name=hysteresis]')?.value;
    expect(point()).toBe('12');
    for (let step = 0; step < 2; step++) tapOn(dialog().querySelector('.step-btn'));
    // Off and on again must bring back the point that was set, 10, not the initial 12.
    for (let change = 0; change < 2; change++) {
      tapOn(dialog().querySelector('.hysteresis-field .switch'));
      await passed();
    }
    expect(point()).toBe('10');
    await press(said('apply'));
    // The middle of -40 to 65 is 12.5, and the threshold begins at 13. The field shows a point,
    // but a distance is stored: 13 - 10 = 3. For ">=" the inner side lies below the threshold.
    expect(answer.value).toEqual({ event: 'temp', operator: '>=', value: 13, hyst: 3 });
  });

  it('offer no hysteresis for what only grows', async () => {
    // The hysteresis option is the same as in the test above, so the missing field is due to the
    // kind of value. The question stays unanswered.
    void askWatch({ event: 'energy', operator: '>=', value: 5 }, 'trigger', { ...choosing, hysteresis: 1 });
    await passed();
    expect(dialog().querySelector('.hysteresis-field')).toBeNull();
  });
});

describe('a container', () => {
  interface Pause extends Entry {
    delay: number;
    kept?: string;
  }
  const pause: CardKind<Pause> = {
    // Presence of the field is enough, so `{ delay: null }` matches too. Should it get as far as
    // `renderBody`, `toFixed` throws and `cardFor` falls back to the card for unknown entries.
    matches: (entry) => 'delay' in entry,
    icon: 'break',
    title: 'task_break',
    renderBody: ({ delay }, card) => [[link(delay.toFixed(), () => card.change({ delay: delay + 1 }))]],
    validateData: ({ delay }) => (delay > 5 ? ['too long'] : []),
  };
  const draw = (list: Entry[]): Container => {
    const container = new Container({
      ...{ kind: 'then', cards: [pause], entries: entriesIn(list), isSortable: true },
      ...{ question: 'rules_select_actiontype', empty: 'actions', between: () => 'and' },
      elements: () => [{ value: 'break', icon: '', text: 'Pause', create: () => ({ delay: 0 }) }],
    });
    container.render(MUI.main);
    return container;
  };
  // A removed card stays in the page while it fades, so it has to be left out for the places to
  // agree with the list.
  const cards = () => [...document.querySelectorAll('.task-item:not(.leaving)')];
  // The buttons of a sortable card are 0 for down, 1 for up and 2 for delete.
  const button = (card: number, index: number): void =>
    tapOn(cards()[card]?.querySelectorAll('.task-item-button')[index]);

  it('writes each change at once, and leaves alone what it doesn’t know', async () => {
    const unknown = [{ strange: 1 }, { delay: null }];
    const list: Entry[] = [{ delay: 5, kept: 'by another phone' }, ...unknown];
    const container = draw(list);
    expect(container.problems()).toEqual([]);
    tapOn(cards()[0]?.querySelector('.link'));
    // `kept` survives although the card knows nothing of it, because a change is laid over the
    // whole entry.
    expect(list).toEqual([{ delay: 6, kept: 'by another phone' }, ...unknown]);
    expect(container.problems()).toEqual([`${said('task_break')}: too long`]);
    for (const index of [1, 2]) expect(cards()[index]?.textContent).toContain(said('unknown_element_text'));
  });

  it('moves, removes and adds', async () => {
    const list: Entry[] = [{ delay: 1 }, { delay: 2 }, { delay: 3 }];
    const container = draw(list);
    const first = cards()[0];
    button(0, 0);
    expect([list, cards()[1]]).toEqual([[{ delay: 2 }, { delay: 1 }, { delay: 3 }], first]);
    await passed();
    button(2, 2);
    // What has gone is neither saved nor asked any more, even while it fades.
    expect(list).toEqual([{ delay: 2 }, { delay: 1 }]);
    await passed();
    // Two cards have one word between them; none stands before the first.
    expect(document.querySelectorAll('.task-or')).toHaveLength(1);
    for (let left = 2; left > 0; left--) {
      button(0, 2);
      await passed();
    }
    expect(document.querySelector('.task-empty')).not.toBeNull();
    // Adding ends with a scroll to the new card, and a simulated page may lack that method. An
    // existing one is kept.
    Element.prototype.scrollIntoView ??= () => {};
    // With a single element on offer nothing is asked, so this can be awaited directly; a dialog
    // would wait for a tap that never comes.
    await container.addElement();
    expect(list).toEqual([{ delay: 0 }]);
  });
});

describe('leaving an editor', () => {
  it('asks when something would be lost, and only then', async () => {
    const state = { name: 'Evening' };
    const guard = new Guard(() => state);
    // Replaced so that no page is really left and the calls can be counted.
    const back = vi.spyOn(MPageHandler, 'back').mockImplementation(() => {});
    expect(guard.mayLeave()).toBe(true);
    guard.begin();
    state.name = 'Night';
    expect(guard.mayLeave()).toBe(false);
    await press(said('no'));
    // `mayLeave` also opens the question when it answers false. The call in this expectation
    // therefore brings up the dialog in which "yes" is pressed next.
    expect([back.mock.calls.length, guard.mayLeave()]).toEqual([0, false]);
    await press(said('yes'));
    expect([back.mock.calls.length, guard.mayLeave()]).toEqual([1, true]);
  });
});

describe('carrying out', () => {
  const gateway = { index: 1, name: 'Home', info: {} } as GatewayRecord;
  type Notice = 'success_general' | 'error_general' | null;
  it.each<[string, boolean, () => Promise<number>, object | null, Notice]>([
    ['done', true, async () => 7, { result: 7 }, 'success_general'],
    ['failed', true, () => Promise.reject({ code: '1' }), null, 'error_general'],
    ['not reached', false, async () => 7, null, null],
  ])('%s: the app is free again, and the user knows', async (_name, isReached, request, outcome, notice) => {
    // The reply comes after 50 ms, well within the second that `press` waits. `isReached` decides
    // whether `attempt` gets as far as the request.
    vi.spyOn(MGateway, 'checkGatewayState').mockImplementation(
      (_record, done) => void setTimeout(() => done(isReached), 50),
    );
    const sent = vi.fn(request);
    const answer = answerTo(carryOut({ gateway, request: sent, done: 'success_general', question: 'Really?' }));
    // Nothing may be sent before the user has agreed.
    expect(sent).not.toHaveBeenCalled();
    await press(said('yes'));
    expect(answer).toEqual({ isThere: true, value: outcome });
    expect(sent).toHaveBeenCalledTimes(isReached ? 1 : 0);
    // The cover must be gone after success, failure and an unreached gateway alike.
    expect(MUI.main.querySelector('.inactive-overlay')).toBeNull();
    // Without a notice both sides are null: the missing element is turned from undefined into null
    // for `toBe`.
    expect(MUI.main.querySelector('.noty-text')?.textContent ?? null).toBe(notice && said(notice));
  });
});
