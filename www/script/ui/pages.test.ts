/*
 * Drives the one page stack through adding and going back, and checks the order of the hooks, the
 * end of the scopes and the place of the focus. The pages write their hooks into `told`, which is
 * emptied before the step that counts. Fades need the fake clock, while titles are focused in a
 * microtask, for which awaiting a resolved promise is enough.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../core/scope';
import { press } from '../devices/testing';
import { MConfirmDlg } from './dialogs';
import { MPageHandler, type Page } from './pages';

const told: string[] = [];
const page = (name: string): Page => ({
  scope: new Scope(),
  onStart: () => void told.push(`${name} start`),
  onPause: () => void told.push(`${name} pause`),
  onResume: () => void told.push(`${name} resume`),
  onDestroy: () => void told.push(`${name} destroy`),
});

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="main"></div>';
  // As a root it drops what the last test left on the stack. Those pages may still report their
  // end, so `told` is emptied afterwards.
  MPageHandler.add('root', {}, true);
  told.length = 0;
});

test('going back over several pages', async () => {
  const pages = ['B', 'C', 'D'].map(page);
  for (const [index, each] of pages.entries()) MPageHandler.add('BCD'.charAt(index), each);
  told.length = 0;
  // D is popped as the top and C as the one more, which leaves root and B. C's scope ends at once
  // without `onDestroy`; D keeps its scope until its fade is over.
  MPageHandler.back(1);
  expect([MPageHandler.list(), told]).toEqual([['root', 'B'], ['B resume']]);
  expect(pages.map(({ scope }) => scope?.ended)).toEqual([false, true, false]);
  await vi.advanceTimersByTimeAsync(250);
  expect(told).toEqual(['B resume', 'D destroy']);
  expect(pages[2]?.scope?.ended).toBe(true);
});

test('a root page clears the stack from the top down', () => {
  MPageHandler.add('A', page('A'));
  MPageHandler.add('B', page('B'));
  told.length = 0;
  // The old pages go before the check for unique names, so "A" can be used again. With no page
  // left below, nothing is paused.
  MPageHandler.add('A', page('new A'), true);
  expect([MPageHandler.list(), told]).toEqual([['A'], ['B destroy', 'A destroy', 'new A start']]);
});

test('a page may refuse to go, and names are unique', () => {
  MPageHandler.add('editor', { canDestroy: () => false });
  MPageHandler.back();
  expect(MPageHandler.list()).toEqual(['root', 'editor']);
  expect(() => MPageHandler.add('editor', {})).toThrow('page-name already exists');
});

test('a new page is read out by its title, unless it has chosen a field or a dialog lies above it', async () => {
  const draw = (fields: string) => (): void => {
    // The entry is on the stack before `onStart` is called, so `current()` is already the new
    // page.
    const { view } = MPageHandler.current()!;
    view.innerHTML = `<h1>Rooms</h1>${fields}`;
    view.querySelector('input')?.focus();
  };
  MPageHandler.add('rooms', { onStart: draw('') });
  await Promise.resolve();
  expect(document.activeElement?.textContent).toBe('Rooms');
  MPageHandler.add('search', { onStart: draw('<input>') });
  await Promise.resolve();
  expect(document.activeElement?.tagName).toBe('INPUT');
  const dialog = new MConfirmDlg({
    body: 'Update?',
    callback: () => MPageHandler.add('update', { onStart: draw('') }),
  });
  dialog.show();
  // `readTitle` finds a dialog on top and leaves the focus there, although this page has a title.
  MPageHandler.add('late', { onStart: draw('') });
  await Promise.resolve();
  expect(document.activeElement).toBe(document.querySelector('.dialog'));
  expect(document.querySelector('#late')?.ariaHidden).toBe('true');
  // The callback adds the page while the dialog is still closing; the title is looked for a
  // microtask later, when the dialog no longer holds the focus back.
  press(document.querySelector('.dialog .btn'));
  await Promise.resolve();
  expect(document.activeElement).toBe(document.querySelector('#update h1'));
});

test('the keyboard goes on where it was, also in a list that was drawn anew', () => {
  const list = document.createElement('ul');
  const draw = (...names: string[]): void => {
    list.innerHTML = names.map((name) => `<li tabindex="0">${name}</li>`).join('');
  };
  MPageHandler.add('list', { onResume: () => draw('Lamp', 'Blind') });
  MPageHandler.current()!.view.append(list);
  draw('Lamp', 'Blind');
  (list.lastElementChild as HTMLElement).focus();
  MPageHandler.add('detail', {});
  // Without focus and without an `h1` in the list's view, only `focus.return()` can bring the
  // keyboard back. It runs after `onResume`, so it has to find the new "Blind", not the element
  // that was left.
  (document.activeElement as HTMLElement).blur();
  MPageHandler.back();
  expect(document.activeElement).toBe(list.lastElementChild);
  MPageHandler.add('deletion', {});
  // From now on `readTitle` has a title to go to when the focus isn't within the view.
  list.before(document.createElement('h1'));
  MPageHandler.current()!.view.remove();
  list.replaceChildren();
  MPageHandler.back();
  expect(document.activeElement?.tagName).toBe('H1');
});
