/*
 * Drives the dialogs through the DOM as a user would: a test shows one, taps buttons or the
 * overlay with synthetic touch events, and reads what is left in the document. Time is faked, so a
 * fade ends only when a test advances the clock, and what is checked before that is the state
 * during the fade. The tests share `MUI.main` and the overlay, both set up afresh before each one.
 * Several of them depend on the order in which dialogs and spinners open and close, since these
 * cover one another.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SystemData } from '../../../modules/systemdata';
import { View } from '../../core/view';
import { MUI } from '../mui';
import { busy, MOverlay } from '../overlay';
import { MBackupInfoDlg, MConfirmDlg, MInputDlg, MProgressbarDlg, MSelectDlg, MViewDlg } from '.';

/**
 * A tap is a touchstart followed by a touchend, both bubbling so that a listener on an ancestor
 * hears them too. A missing target is passed over silently and shows only in a later expectation.
 */
const tapOn = (target: Element | null | undefined): void => {
  for (const type of ['touchstart', 'touchend']) target?.dispatchEvent(new Event(type, { bubbles: true }));
};
const dialogs = (): Element[] => [...document.querySelectorAll('.dialog')];
/**
 * The default is worked out at each call, so it is the last dialog in the document at that moment.
 * The caption must match the whole text of the button.
 */
const press = (caption: string, dialog = dialogs().at(-1)): void =>
  tapOn([...(dialog?.querySelectorAll('button') ?? [])].find((button) => button.textContent === caption));
/**
 * 500 ms outlasts the 400 ms fade of `MViewDlg`. The async variant also lets promise callbacks run
 * between the timers.
 */
const faded = () => vi.advanceTimersByTimeAsync(500);

// The clock is faked before `MUI.init`, so timers started from there on obey the test. The body is
// emptied first, or it would lose what `init` adds.
beforeEach(() => {
  vi.useFakeTimers();
  localStorage.clear();
  document.body.replaceChildren();
  MUI.init();
});
afterEach(() => vi.useRealTimers());

describe('what a dialog covers', () => {
  it('keeps a spinner that its callback asked for, until the request has ended', async () => {
    let finish = (): void => {};
    const work = new Promise<void>((resolve) => {
      finish = resolve;
    });
    const callback = vi.fn(() => void busy('Deleting', () => work));
    new MConfirmDlg({ callback }).show();
    press('ok');
    // No time has passed since the first tap, so this one meets a dialog that is already closing.
    // The callback must still have run only once.
    press('ok');
    await faded();
    expect(callback).toHaveBeenCalledTimes(1);
    expect(dialogs()).toHaveLength(0);
    // The dialog's fade is over by now, and its end must not have taken the spinner away.
    expect(MUI.main.querySelector('.overlay-text')?.textContent).toBe('Deleting');
    finish();
    await faded();
    expect(MUI.main.childElementCount).toBe(0);
  });

  it('uncovers nothing of a request that was running when it came', async () => {
    let finish = (): void => {};
    const work = new Promise<void>((resolve) => {
      finish = resolve;
    });
    // Here the spinner is there first and the dialog comes on top, the reverse of the test above.
    void busy('Deleting', () => work);
    new MConfirmDlg({}).show();
    press('ok');
    await faded();
    expect(MUI.main.querySelector('.overlay-text')?.textContent).toBe('Deleting');
    finish();
    await faded();
    expect(MUI.main.childElementCount).toBe(0);
  });

  it('uncovers nothing of the dialog below', async () => {
    const outer = new MViewDlg({ render: () => {} }).show();
    new MConfirmDlg({}).show();
    // A tap beside a confirmation does not close it, so both dialogs stay. The same tap further
    // down closes the `MViewDlg`, whose `dismiss` hides it.
    tapOn(MOverlay.top());
    expect(dialogs()).toHaveLength(2);
    press('ok');
    await faded();
    expect(outer.isOpen).toBe(true);
    tapOn(MOverlay.top());
    await faded();
    expect(MUI.main.childElementCount).toBe(0);
  });

  it('leaves its overlay to what follows when it is detached', async () => {
    new MConfirmDlg({ callback: (dialog) => dialog._detach() }).show();
    press('ok');
    expect(dialogs()).toHaveLength(0);
    // Detaching removes the dialog at once but keeps the overlay set. The next dialog takes it
    // over, and hiding that one clears it.
    expect(MOverlay.isSetted()).toBe(true);
    const next = new MInputDlg().show();
    next.hide();
    await faded();
    expect(MUI.main.childElementCount).toBe(0);
  });
});

it('a dialog opens again while it still fades out', async () => {
  const dialog = new MConfirmDlg({}).show();
  dialog.hide();
  // The removal still pending from `hide` must not hit the dialog that is open again, nor may a
  // second copy appear.
  dialog.show();
  await faded();
  expect(dialogs()).toHaveLength(1);
  press('ok');
  await faded();
  expect(MUI.main.childElementCount).toBe(0);
});

describe('MViewDlg', () => {
  it('hands over data on OK, and tells only the cancel button from a tap beside', async () => {
    // With `cantClose`, OK hands over the 7 but leaves the dialog open, so the tap beside it can
    // be tried next.
    const view = { render: () => {}, getData: () => 7, cantClose: true };
    const [callback, cancelled] = [vi.fn(), vi.fn()];
    const dialog = new MViewDlg(view).showCancel().setCallback(callback).setCancelCallback(cancelled).show();
    press('ok');
    expect(callback).toHaveBeenCalledWith(7, dialog);
    expect(dialog.isOpen).toBe(true);
    tapOn(MOverlay.top());
    await faded();
    expect(cancelled).not.toHaveBeenCalled();
    dialog.show();
    // Only this button passes the reason 'cancel' to `hide`; the tap on the overlay went through
    // `dismiss`, which gives none.
    press('cancel');
    expect(cancelled).toHaveBeenCalledTimes(1);
  });
});

it('a title names its dialog, and the field that stands there without a label', () => {
  const render = (body: HTMLElement) => body.append(document.createElement('input'));
  new MViewDlg({ render }).setTitle('Duration').show();
  const named = [...document.querySelectorAll('.dialog, .dialog input')];
  expect(named.map((element) => element.ariaLabel)).toEqual(['Duration', 'Duration']);
});

it('for a screen reader only the topmost dialog is there, a question under its title and its own words', async () => {
  // The page has no label, which is why the last expectation hears a single null.
  MUI.main.innerHTML = '<div class="page"></div>';
  const heard = (): (string | null)[] =>
    [...document.querySelectorAll(':is(.page, .dialog):not([aria-hidden], [inert])')].map(({ ariaLabel }) => ariaLabel);
  new MViewDlg({ render: () => {} }).setTitle('Duration').show();
  const question = new MConfirmDlg({ title: 'Evening', body: 'Delete it?' }).show();
  expect(heard()).toEqual(['Evening: Delete it?']);
  // No time passes before the next check: a dialog that fades out is already gone for a screen
  // reader.
  question.hide();
  expect(heard()).toEqual(['Duration']);
  question.show();
  await faded();
  question._detach();
  expect(heard()).toEqual(['Duration']);
  press('ok');
  expect(heard()).toEqual([null]);
});

it('a view that is shown again works again', async () => {
  const ticked = vi.fn();
  class Clock extends View {
    render(): void {
      this.scope.every(1000, ticked);
    }
  }
  const dialog = new MViewDlg(new Clock());
  // Each round lasts for one tick. The 5000 ms after `hide` would bring more if the timer outlived
  // the dialog, and the second round gets its tick only because `build` gives the view a new
  // scope.
  for (const times of [1, 2]) {
    dialog.show();
    vi.advanceTimersByTime(1000);
    dialog.hide();
    await vi.advanceTimersByTimeAsync(5000);
    expect(ticked).toHaveBeenCalledTimes(times);
  }
});

it('an input dialog hands over any text and stays open', () => {
  const callback = vi.fn();
  const dialog = new MInputDlg().setCallback(callback).show();
  // The key that opened the dialog is released in its field.
  document.activeElement?.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter' }));
  expect(callback).not.toHaveBeenCalled();
  press('ok');
  expect(callback).toHaveBeenCalledWith('');
  expect(dialog.isOpen).toBe(true);
});

it('a select dialog marks the active value 0 and answers once', () => {
  const callback = vi.fn();
  // The values are 0 and 1, so the active one is falsy and must still be marked.
  const list = ['one', 'two'].map((text, value) => ({ text, value }));
  new MSelectDlg(list, 0).setActiveItem().setCallback(callback).show();
  const rows = document.querySelectorAll('.list-item');
  expect([...rows].map((row) => row.classList.contains('checked'))).toEqual([true, false]);
  // The first tap answers with 0 and closes the dialog; the second finds it closed and is ignored.
  for (const row of rows) tapOn(row);
  expect(callback.mock.calls).toEqual([[0]]);
});

it('a confirmation remembers only when asked to', async () => {
  const told: string[] = [];
  const dialog = new MConfirmDlg({
    rememberButton: true,
    callback: () => told.push('ok'),
    remberCallback: () => told.push('remember'),
  });
  // The first round leaves the box alone and adds 'ok'. The second taps it and adds 'ok' and then
  // 'remember'.
  for (const ticks of [0, 1]) {
    dialog.show();
    if (ticks) tapOn(document.querySelector('.dialog img'));
    press('ok');
    await faded();
  }
  expect(told).toEqual(['ok', 'ok', 'remember']);
});

it('a progress dialog logs with the newest line on top and can start again', () => {
  // Month 0 is January. Hour, minute and second have one digit each, so the expected times also
  // prove the padding.
  vi.setSystemTime(new Date(2024, 0, 1, 9, 5, 7));
  const start = vi.fn();
  const dialog = new MProgressbarDlg({ log: true, retry: true, callback: start }).show();
  dialog.addLog('a');
  vi.advanceTimersByTime(1000);
  dialog.addLog('<b>');
  const lines = (): string[] => [...document.querySelectorAll('li')].map((line) => line.textContent ?? '');
  expect(lines()).toEqual(['09:05:08: <b>', '09:05:07: a']);
  dialog.colorStateBar('crc_error');
  dialog.showRetryBtn();
  press('retry');
  expect(start).toHaveBeenCalledTimes(2);
  expect(document.querySelector('.progress-bar.error')).toBeNull();
  // Starting again puts a line with a non-breaking space on top, which `trim` removes.
  expect(lines()[0]?.trim()).toBe('');
});

it('the backup reminder comes once, from ten devices on', () => {
  const device = { name: '', room: 0, info: {} };
  const devices = vi.spyOn(SystemData, 'getDevices').mockReturnValue(Array(9).fill(device));
  const show = vi.fn((dialog: MBackupInfoDlg) => dialog.show('Back up', true));
  new MBackupInfoDlg().canDisplay(show);
  expect(show).not.toHaveBeenCalled();
  // Nine devices showed nothing and ten are enough. The third reminder is a new object, so the
  // answer has to outlive the one that was tapped.
  devices.mockReturnValue(Array(10).fill(device));
  new MBackupInfoDlg().canDisplay(show);
  press('ok');
  new MBackupInfoDlg().canDisplay(show);
  expect(show).toHaveBeenCalledTimes(1);
});
