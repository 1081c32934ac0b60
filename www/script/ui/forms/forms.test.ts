/*
 * Drives forms by touch, key and focus events and reads the outcome through the builder or from
 * the elements. Each test gets a fresh form that is attached to the page, since focus, dialogs and
 * taps outside a field need a real document. Time is faked, so a test moves the clock itself
 * wherever a field acts late. The helpers search the current form alone; what opens outside it,
 * such as the dialog of a select, is looked up in the document.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { MUI } from '../mui';
import { closeOpenList } from '../touch';
import { MFormBuilder } from '.';

let form: MFormBuilder;
/**
 * The cast hides a null, so a wrong selector shows up as an error where the element is used.
 */
const find = (selector: string): HTMLElement => form.build().querySelector<HTMLElement>(selector) as HTMLElement;
const all = (selector: string): HTMLElement[] => [...form.build().querySelectorAll<HTMLElement>(selector)];
const touch = (target: Element, type: string, x = 0): void => {
  const event = new Event(type, { bubbles: true, cancelable: true });
  // A plain event gets its `touches` assigned by hand. The list is empty at the end of a touch, as
  // the finger has left the screen by then.
  target.dispatchEvent(Object.assign(event, { touches: type === 'touchend' ? [] : [{ pageX: x, pageY: 0 }] }));
};
const tapOn = (target: Element, slide = 0): void => {
  touch(target, 'touchstart');
  // Without a slide no move is sent, as with a finger that stays still.
  if (slide) touch(target, 'touchmove', slide);
  touch(target, 'touchend');
};
const typeInto = (field: HTMLElement, value: string): void => {
  // Sets the text without any event, which is the state of a field in the middle of typing. Tests
  // that need `input` or `blur` send it themselves.
  (field as HTMLInputElement).value = value;
};

beforeEach(() => {
  // Comes before the page and the form are set up, so that timers started by them are faked as
  // well.
  vi.useFakeTimers();
  document.body.replaceChildren();
  MUI.init();
  form = new MFormBuilder().appendTo(MUI.main);
});
afterEach(() => vi.useRealTimers());

describe('number stepper', () => {
  const [down, up] = ['.step-btn:first-child', '.step-btn:last-child'];

  it('keeps each field within its own bounds until new ones are given to all', () => {
    form.addInputRange({ name: 'a', from: 0, to: 100, value: 99 }).addInputRange({ name: 'b', from: 0, to: 2 });
    tapOn(all(up)[0] as HTMLElement);
    tapOn(all(up)[0] as HTMLElement);
    // `a` goes from 99 to 100 and stays there at the second tap; `b`, which has no start value,
    // stays at its lower bound of 0.
    tapOn(all(down)[1] as HTMLElement);
    expect([form.getValue('a'), form.getValue('b')]).toEqual(['100', '0']);
    form.updateInputRange(0, 101);
    tapOn(all(up)[0] as HTMLElement);
    expect(form.getValue('a')).toBe('101');
  });

  // Too large a number is cut to the upper bound, while a text without a number brings back the
  // former value of 5.
  it.each([
    ['350', '300'],
    ['17', '17'],
    ['abc', '5'],
    ['', '5'],
  ])('takes a typed %o as %s before the focus has left', (typed, value) => {
    const callback = vi.fn();
    form.addInputRange({ name: 'time', from: 0, to: 300, value: 5, callback });
    typeInto(find('.stepper input'), typed);
    expect(form.getValue('time')).toBe(value);
    find('.stepper input').dispatchEvent(new Event('blur'));
    // The rows that end at 5 show one call without any change. A changed value adds exactly one
    // more, although both the read and the blur come after the typing.
    expect(callback).toHaveBeenCalledTimes(value === '5' ? 1 : 2);
  });

  it('changes its step with the value and names it', () => {
    const stepConditions = [
      { from: 10, step: 5 },
      { from: 0, step: 1 },
    ];
    form.addInputRange({ name: 'a', from: 0, to: 50, value: 10, stepConditions });
    tapOn(find(up));
    expect(form.getValue('a')).toBe('15');
    tapOn(find(down));
    // Up from 10 goes by 5 to 15, and the first tap down leads back to 10. The next one goes by 1
    // to 9: on the way down, 10 already counts with the smaller step.
    tapOn(find(down));
    expect(form.getValue('a')).toBe('9');
    let setValue = (_value: number): void => {};
    const named = { descriptions: ['low', 'high'], cbSetValue: (set: typeof setValue) => (setValue = set) };
    form.addInputRange({ name: 'b', from: 0, to: 2, ...named });
    setValue(2);
    // The number is shown with its description; 2, the upper bound, gets the last of the two
    // texts.
    expect((all('.stepper input')[2] as HTMLInputElement).value).toBe('2 - high');
  });
});

describe('choices', () => {
  const list = [
    { value: 1, text: 'One' },
    { value: 2, text: 'Two' },
  ];

  it('finds the start value of a select by its text and takes the one chosen in the dialog', async () => {
    const callback = vi.fn();
    // The text "2" has to find the entry with the number 2. The callback below then gets the
    // entry's own number 1, whereas the form gives the text "1".
    form.addSelect({ name: 'a', list, value: '2', callback }).addSelect({ name: 'none', list: [] });
    expect(find('.chosen').textContent).toBe('Two');
    tapOn(find('.select'));
    tapOn(document.querySelector('.dialog .list-item') as HTMLElement);
    expect(callback.mock.calls).toEqual([[1]]);
    expect([find('.chosen').textContent, form.getValue('a')]).toEqual(['One', '1']);
    // The select with an empty list has added no group.
    expect(all('.form-group')).toHaveLength(1);
  });

  it('names a choice by its label, also where none is made yet', () => {
    // The select has no value yet and is named by its label alone. The dropdown adds the chosen
    // text, and the radio group gets its name from the caption of its row.
    form.addSelect({ name: 'a', label: 'Type', list }).addDropdown('b', 'Size', list, 1);
    form.addRadioGroup('c', 'Colour', 1, []);
    expect(all('.select, [role=radiogroup]').map((field) => field.ariaLabel)).toEqual(['Type', 'Size One', 'Colour']);
  });

  it('closes an open dropdown by the back key, which does nothing else then', () => {
    form.addDropdown('a', 'A', list);
    expect(closeOpenList()).toBe(false);
    tapOn(find('.select'));
    // The first call closes the list and says so; the second finds nothing open.
    expect([closeOpenList(), find('.dropdown').hidden, closeOpenList()]).toEqual([true, true, false]);
  });

  it('has one dropdown open at a time, and none after a tap elsewhere', () => {
    // The part of the name before the underscore goes into the class of the list, hence
    // `.dropdown-b` for the second field.
    form.addDropdown('a_1', 'A', list).addDropdown('b', 'B', list, 1);
    const shown = (): boolean[] => all('.dropdown').map((dropdown) => !dropdown.hidden);
    tapOn(all('.select')[0] as HTMLElement);
    tapOn(all('.select')[1] as HTMLElement);
    expect(shown()).toEqual([false, true]);
    tapOn(find('.dropdown-b li:last-child'));
    expect([form.getValue('b'), ...shown()]).toEqual(['2', false, false]);
    tapOn(all('.select')[0] as HTMLElement);
    tapOn(document.body);
    expect(shown()).toEqual([false, false]);
  });

  it('compares the start value of a radio group strictly and tells texts', () => {
    const callback = vi.fn();
    const entries = [
      { value: '1', name: 'One' },
      { value: '2', name: 'Two' },
    ];
    form.addRadioGroup('a', 'A', 2, entries, callback);
    // The number 2 is not the text "2", so no row starts out checked.
    expect(all('[aria-checked=true]')).toHaveLength(0);
    const [one] = all('.radio-item');
    tapOn(one as HTMLElement);
    // The pause keeps the second tap from passing for a double tap. What holds back another
    // callback is then that the row is checked already.
    vi.advanceTimersByTime(400);
    tapOn(one as HTMLElement);
    expect(callback.mock.calls).toEqual([['1']]);
    expect(form.getValue('a')).toBe('1');
  });

  it('flips a switch by its whole row', () => {
    const callback = vi.fn();
    form.addSwitch({ name: 'a', label: 'A', callback });
    expect(form.getValue('a')).toBe('false');
    tapOn(find('.switch .texts'));
    expect(form.getValue('a')).toBe('true');
    expect(callback.mock.calls).toEqual([[true]]);
  });
});

describe('typed fields', () => {
  const enter = (field: HTMLElement): void => {
    for (const name of ['keydown', 'keyup']) field.dispatchEvent(new KeyboardEvent(name, { key: 'Enter' }));
    vi.advanceTimersByTime(50);
  };

  it('lead with Enter to the next field that can be typed into', () => {
    form.addInputText({ name: 'name' }).addSwitch({ name: 'on' }).addInputText({ name: 'fixed', disabled: true });
    form.addPasswordInput({ name: 'password' }).addButton('save', 'Save');
    // Enter has to pass over the switch, whose input is hidden, and over the disabled field. From
    // the password, the last field, the focus stays where it is, since a button is no target.
    enter(find('[name=name]'));
    expect(document.activeElement).toBe(find('[name=password]'));
    enter(find('[name=password]'));
    expect(document.activeElement).toBe(find('[name=password]'));
  });

  it('are emptied by their button, which tells the change', () => {
    const editCallback = vi.fn();
    form.addInputText({ name: 'name', type: 'number', value: 0, editCallback });
    // A start value of 0 must show as "0" and not count as missing.
    expect(form.getValue('name')).toBe('0');
    tapOn(find('.clear'));
    vi.advanceTimersByTime(1);
    expect(form.getValue('name')).toBe('');
    expect(document.activeElement).toBe(find('[name=name]'));
    expect(editCallback).toHaveBeenCalledWith(find('[name=name]'));
  });

  it('take digits only for a PIN, and show how strong a password is', () => {
    form.addPasswordInput({ name: 'pin', type: 'number' });
    typeInto(find('[name=pin]'), '1a2');
    find('[name=pin]').dispatchEvent(new Event('input'));
    expect(form.getValue('pin')).toBe('12');
    form.addPasswordInput({ name: 'password', value: 'Sommer-2024', showStrength: true });
    expect(find('.password-strength img').getAttribute('src')).toContain('password_bar_4.png');
  });
});

// The limit is the travel of 8 pixels in `STRICT`: exactly 8 is still a tap, one more is
// scrolling.
it.each([
  [8, 1],
  [9, 0],
])('a finger that slides %i px on an image action taps %i times', (slide, count) => {
  const callback = vi.fn();
  form.addImgAction('icons/add.png', 'Add', callback);
  tapOn(find('.img-action'), slide);
  expect(callback).toHaveBeenCalledTimes(count);
});

it('keeps the data and the text of a link apart', () => {
  const callback = vi.fn();
  // Zero as data checks that a falsy value is stored.
  form.addLink({ name: 'link', label: 'Device', value: 'None', data: 0, callback });
  expect([form.getLinkText('link'), form.getLinkData('link')]).toEqual(['None', '0']);
  form.setLinkText('link', '<b>Lamp</b>').setLinkData('link', 7);
  // Markup given as a link's text is shown literally and does not become an element.
  expect([form.getLinkText('link'), form.getLinkData('link')]).toEqual(['<b>Lamp</b>', '7']);
  tapOn(find('.link-item'));
  expect(callback).toHaveBeenCalledTimes(1);
});
