/*
 * Drives the touch widgets in a simulated page and checks what lands in the DOM and which
 * callbacks run. A test builds a widget through chained setters, renders it into the shared
 * container, then acts through the tap and typing helpers or the widget's own methods.
 * Expectations mostly read texts and class names back from the page. Time is faked, so the step
 * tests advance the clock themselves, and their shared log turns the order of lifecycle events
 * into something to compare.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Scope } from '../../core/scope';
import { View } from '../../core/view';
import { MEvents } from '../events';
import { MUI } from '../mui';
import {
  MButtonView,
  MGridView,
  MListView,
  MMenuListView,
  MStateListView,
  MStepsView,
  MSwitchView,
  MTabView,
  MTileView,
  type StepChange,
} from '.';

let container: HTMLElement;
const all = (selector: string): HTMLElement[] => [...container.querySelectorAll<HTMLElement>(selector)];
const texts = (selector: string): string[] => all(selector).map((element) => element.textContent ?? '');
/**
 * A tap is a touchstart followed by a touchend, both bubbling so that a listener on an ancestor
 * hears them too. A missing target is skipped without an error, so the expectations after it must
 * show that the tap landed.
 */
const tapOn = (target?: Element | null): void => {
  for (const type of ['touchstart', 'touchend']) target?.dispatchEvent(new Event(type, { bubbles: true }));
};
/**
 * Setting a value from script fires no event, so the input event is sent by hand.
 */
const type = (words: string): void => {
  const field = container.querySelector('input') as HTMLInputElement;
  field.value = words;
  field.dispatchEvent(new Event('input', { bubbles: true }));
};

// The body is emptied before init, and the container is read after it, so that no test sees
// elements of the one before.
beforeEach(() => {
  vi.useFakeTimers();
  document.body.replaceChildren();
  MUI.init();
  container = MUI.main;
});
afterEach(() => vi.useRealTimers());

describe('list', () => {
  const items = [
    { text: 'Abc', value: 0 },
    { text: 'xab', value: 3 },
    { text: 'b', value: 4 },
  ];

  // 'AB ' finds both 'Abc' and 'xab', so neither case nor the trailing space counts. Three inputs
  // give three updates, including the one without a match and the emptied one. The tap at the end
  // shows that a row still answers after having been filtered out.
  it('finds texts whatever their case, tells each change, and keeps its rows alive', () => {
    const updates = vi.fn();
    const handle = MEvents.on(MEvents.SEARCH_UPDATE, updates);
    const callback = vi.fn();
    new MListView().setSearch(true).setList(items).setCallback(callback).render(container);
    type('AB ');
    expect(texts('.list-item')).toEqual(['Abc', 'xab']);
    type('zz');
    expect(texts('.list-item, .list-placeholder:not([hidden])')).toEqual(['t_no_search_results']);
    type('');
    expect(texts('.list-item, .list-placeholder:not([hidden])')).toEqual(['Abc', 'xab', 'b']);
    expect(updates).toHaveBeenCalledTimes(3);
    tapOn(all('.list-item')[1]);
    expect(callback.mock.calls).toEqual([[items[1]]]);
    handle.off();
  });

  // Row 0 is a different item after the search: first it is value 0, then, with 'x' typed, value
  // 3. With the preset 4 all three are chosen, and a second tap takes 3 away again. The values
  // come in list order, although 4 was chosen first.
  it('keeps what was chosen before a search', () => {
    const list = new MListView().setSearch(true).setMultipleSelection(true).setCheckedItems([4]).setList(items);
    list.render(container);
    tapOn(all('.list-item')[0]);
    type('x');
    tapOn(all('.list-item')[0]);
    expect(list.getValues()).toEqual(items);
    tapOn(all('.list-item')[0]);
    expect(list.getValues().map((item) => item.value)).toEqual([0, 4]);
  });

  // Zero must count as a value although it is falsy, and the string '3' must find the number 3.
  it.each([
    [0, 'Abc'],
    ['3', 'xab'],
  ])('marks the active value %o', (value, text) => {
    new MListView().setList(items).setActiveValue(value).render(container);
    expect(texts('.checked')).toEqual([text]);
    expect(all('.arrow')).toHaveLength(0);
  });

  it('tells one tap each time that it is armed', () => {
    const callback = vi.fn();
    const list = new MListView().setList(items).setCallback(callback).fireCallbackOnce().render(container);
    const [row] = all('.list-item');
    tapOn(row);
    tapOn(row);
    expect(callback).toHaveBeenCalledTimes(1);
    list.fireCallbackOnce();
    tapOn(row);
    expect(callback).toHaveBeenCalledTimes(2);
  });

  it('shows names as text', () => {
    new MListView().setList([{ text: '<img src=x>' }, { text: 'Living Room' }]).render(container);
    expect(texts('.list-item')[0]).toBe('<img src=x>');
    expect(all('.list-item')[1]?.id).toBe('vantrelId-listItem-living-room');
  });

  // A state of 0 is written as '0', not taken for a missing one. The update without a type must
  // not reach the address row, which has no type either.
  it('writes states into the rows of their type', () => {
    const rows = [{ text: 'Temperature', type: 'temp' }, { text: 'Humidity', type: 'hum' }, { text: 'Address' }];
    new MStateListView()
      .setList(rows)
      .render(container)
      .updateStates([
        { type: 'temp', value: 0 },
        { type: undefined, value: 1 },
      ]);
    expect(texts('.state')).toEqual(['0', '-', '-']);
  });
});

describe('tabs and menu', () => {
  const tabs = [{ text: 'a' }, { text: 'b' }];

  // The callback runs once, for the preset tab 1. Tapping that tab again, going next from the last
  // one and tapping while deactivated all add nothing.
  it('tells a selection once, and none after it was deactivated', () => {
    const callback = vi.fn();
    const bar = new MTabView().setTabs(tabs).setCallback(callback).setActive(1).render(container);
    expect(callback.mock.calls).toEqual([[tabs[1]]]);
    const [first, second] = all('.tab');
    tapOn(second);
    bar.next().deactivate();
    tapOn(first);
    bar.activate();
    expect(callback).toHaveBeenCalledTimes(1);
    expect(texts('.active')).toEqual(['b']);
    bar.prev();
    expect(texts('.active')).toEqual(['a']);
    expect(bar.getActive()).toBe(0);
  });

  // The place is looked up by value, and 1 and '1' count as equal, so tapping the second entry
  // reports its own item with index 0. Focusing place 9, which does not exist, and tapping the
  // edit icon leave the main callback at two calls.
  it('reports the first place of a value that two menu entries share', () => {
    const items = [
      { text: 'a', value: 1 },
      { text: 'b', value: '1' },
    ];
    const callback = vi.fn();
    const edit = vi.fn();
    const menu = new MMenuListView().setList(items).setActive(0).setCallback(callback).setSubCallback(edit);
    menu.render(container);
    tapOn(all('.menu-item')[1]);
    expect(callback.mock.calls).toEqual([
      [items[0], 0],
      [items[1], 0],
    ]);
    menu.setActiveFocus(9);
    tapOn(all('.icon-btn')[1]);
    expect(edit).toHaveBeenCalledWith(items[1]);
    expect(callback).toHaveBeenCalledTimes(2);
  });
});

describe('tiles and grid', () => {
  // An odd count gets one filler: 7 tiles become 8, while 8 stay 8. Updating tile 99 changes
  // nothing, and no spinner is left on tile 1 once it has been updated.
  it.each([
    [7, 1],
    [8, 0],
  ])('fills up %i tiles with %i', (count, fillers) => {
    const board = new MTileView().setTiles(Array.from({ length: count }, (_, index) => ({ text: `${index}` })));
    board.render(container).setSpinner(1).updateTile(1, { subtext: 'on' }).updateTile(99, { text: 'none' });
    expect(all('.tile')).toHaveLength(count + fillers);
    expect(all('.spin')).toHaveLength(0);
    expect(texts('.tile')[1]).toBe('1on');
  });

  // A last row with a single view gets one empty cell, even when rows hold three: 4 views give 3
  // and then 1 + 1. The full row of three is not padded.
  it.each([
    [5, 2, [2, 2, 2]],
    [4, 3, [3, 2]],
    [4, 2, [2, 2]],
  ])('puts %i views, %i in a row, into cells', (count, perRow, cells) => {
    const views = Array.from({ length: count }, () => new MSwitchView());
    new MGridView().setViews(views).setCellsPerRow(perRow).render(container);
    expect(all('.grid-row').map((row) => row.childElementCount)).toEqual(cells);
    expect(all('.switch-view')).toHaveLength(count);
  });
});

describe('steps', () => {
  const log: string[] = [];
  // Logs the end of its scope apart from its destruction, so that tests can tell the two apart and
  // compare their order.
  class Step extends View {
    constructor(private readonly name: string) {
      super();
      this.scope.onEnd(() => log.push(`${name} ends`));
    }
    render(place: HTMLElement): void {
      place.append(this.name);
    }
    override onResume = (): void => void log.push(`${this.name} resumes`);
    override onDestroy = (): void => void log.push(`${this.name} destroyed`);
  }
  const tell = ({ action, index }: StepChange): void => void log.push(`${action} ${index}`);
  // The async variant also lets promise callbacks run between timers, which the plain one would
  // not.
  const slid = () => vi.advanceTimersByTimeAsync(250);
  // Empties the array in place, because the steps and the callback hold on to this same one.
  beforeEach(() => log.splice(0));

  // Adding does not move, so both adds report index 0. Going back, B is destroyed and its scope
  // ended before A resumes, and the callback comes last. From the first step there is no way back,
  // and prev returns undefined.
  it('destroys the step that it leaves before the one below resumes', async () => {
    const steps = new MStepsView(new Scope()).setCallback(tell).render(container);
    steps.add(new Step('A')).add(new Step('B'));
    steps.next();
    await slid();
    steps.prev();
    await slid();
    expect(log).toEqual(['add 0', 'add 0', 'next 1', 'B destroyed', 'B ends', 'A resumes', 'prev 0']);
    expect(texts('.step')).toEqual(['A']);
    expect(steps.prev()).toBeUndefined();
  });

  it('shows nothing but the step that it goes back to', async () => {
    const steps = new MStepsView(new Scope()).render(container);
    for (const name of 'ABC') steps.add(new Step(name));
    steps.next();
    await slid();
    steps.prev();
    await slid();
    expect(texts('.step')).toEqual(['A']);
  });

  // The field is focused while the slide is still running, and the focus move that follows a slide
  // must not take it away.
  it('lets who hears the screen go on at the new step, unless that has chosen a field', async () => {
    const steps = new MStepsView(new Scope()).render(container);
    const field = document.createElement('input');
    steps.add(new Step('A')).add(new Step('B')).add(field);
    steps.next();
    await vi.advanceTimersByTimeAsync(300);
    expect(document.activeElement?.textContent).toBe('B');
    steps.next();
    field.focus();
    await vi.advanceTimersByTimeAsync(300);
    expect(document.activeElement).toBe(field);
  });

  // The slice skips the four adds. Moving on by 3 from A skips B and C; setting step 1 then ends D
  // and also C, which was never on screen. With true as its second argument, next drops A and B,
  // so E becomes index 0, and F, added during the slide, stays. Ending the owner ends E too.
  it('ends every step, whichever way it goes', async () => {
    const owner = new Scope();
    const steps = new MStepsView(owner).setCallback(tell).render(container);
    for (const name of 'ABCD') steps.add(new Step(name));
    steps.next(null, false, 2);
    await slid();
    steps.setStep(1);
    await slid();
    expect(log.slice(4)).toEqual(['next 3', 'D destroyed', 'D ends', 'B resumes', 'C ends', 'set 1']);
    steps.add(new Step('E')).next(null, true);
    steps.add(new Step('F'));
    await slid();
    expect(texts('.step')).toEqual(['E', 'F']);
    expect(log.slice(-3)).toEqual(['A ends', 'B ends', 'next 0']);
    owner.end();
    expect(log.at(-1)).toBe('E ends');
  });
});

describe('switch and button', () => {
  // The free switch reports true, then false for its second tap. The fixed one ignores its tap,
  // but toggle still flips it and reports true, since callbacks on set values were enabled.
  it('flips by a tap unless the user has no say', () => {
    const callback = vi.fn();
    const free = new MSwitchView().setCallback(callback).render(container);
    const fixed = new MSwitchView().disableUserControl().enableCbOnSetValue().setCallback(callback).render(container);
    for (const image of all('.switch-btn')) tapOn(image);
    expect([free.getValue(), fixed.getValue()]).toEqual([true, false]);
    fixed.toggle();
    tapOn(all('.switch-btn')[0]!);
    expect(callback.mock.calls).toEqual([[true], [true], [false]]);
  });

  it('shows its state beside the text', () => {
    const button = new MButtonView().setText('Armed').hasActiveIndicator().render(container).setActive(true);
    expect(all('.btn-active-state .status-on')).toHaveLength(1);
    expect(button.getActiveState()).toBe(true);
  });
});
