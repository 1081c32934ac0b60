/*
 * Follows which notice stands on the screen, by moving a fake clock and reading the text out of
 * the DOM. The tests share the one `MNoty`, whose state outlives the page that `beforeEach`
 * replaces. Whatever a test puts among the unread notices has to be taken out again, or it would
 * come back in a later one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { Scope } from '../core/scope';
import { press } from '../devices/testing';
import { MNoty } from './noty';

/**
 * The clock moves asynchronously so that promise callbacks run too: `hide` removes a notice in the
 * `then` after its fade.
 */
const shown = async (after = 300): Promise<string[]> => {
  await vi.advanceTimersByTimeAsync(after);
  return [...document.querySelectorAll('.noty-text')].map(({ textContent }) => textContent ?? '');
};

beforeEach(() => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="main"></div>';
});

test('a notice takes the place of the one before at once, and has its own time', async () => {
  MNoty.info('First');
  await shown(2000);
  MNoty.warning('Second');
  expect(document.querySelector('[role=alert]')?.textContent).toBe('Second');
  expect(await shown(0)).toEqual(['Second']);
  // At 12,000 ms the first notice's timer (11,000 plus the fade) has run out, but `hide` ignores a
  // notice that is no longer connected.
  expect(await shown(10_000)).toEqual(['Second']);
  expect(await shown(2000)).toEqual([]);
  MNoty.info('Third');
  MNoty.clear();
  MNoty.info('Fourth');
  expect(await shown(0)).toEqual(['Fourth']);
  MNoty.success('Done');
  MNoty.clear();
  expect(await shown(10_000)).toEqual(['Done']);
});

test('of a failure nothing is told any more once the same thing has succeeded', async () => {
  MNoty.about('lamp').warning('Not reached', false);
  MNoty.succeeded('shutter');
  expect(await shown()).toEqual(['Not reached']);
  MNoty.succeeded('lamp');
  expect(await shown()).toEqual([]);
  MNoty.about('lamp').warnings(['Not reached']);
  MNoty.info('It rains');
  // `show` has reset `next`, so this notice tells of `undefined` and doesn't match the lamp.
  MNoty.succeeded('lamp');
  expect(await shown()).toEqual(['It rains']);
});

test('what a form lacks is told no more once its screen is left, but what has failed there is', async () => {
  const screens = [{ scope: new Scope() }, { scope: new Scope() }];
  for (const screen of screens) MNoty.within(screen).warnings(['Name required']);
  expect(await shown()).toEqual(['Name required']);
  screens[1]!.scope.end();
  expect(await shown()).toEqual([]);
  MNoty.about(screens[0]).warning('Not saved');
  // This scope still hides the form's warning, which is long detached. `about` alone ties a notice
  // to no scope.
  screens[0]!.scope.end();
  expect(await shown()).toEqual(['Not saved']);
});

test('a notice that waits for its tap has a mark to close it', async () => {
  const closed = vi.fn();
  MNoty.error('Restart', false, closed);
  expect(await shown(60_000)).toEqual(['Restart']);
  expect(document.querySelector('.noty-close')).not.toBeNull();
  press(document.querySelector('.noty')!);
  expect([await shown(), closed.mock.calls.length]).toEqual([[], 1]);
});

test('what has to last comes back until it is tapped away, or is over', async () => {
  // Elements instead of strings, because `takeOff` finds a notice by the node that it contains.
  const [away, over] = ['Not armed', 'Still armed'].map((words) =>
    Object.assign(document.createElement('p'), { textContent: words }),
  );
  MNoty.lasting(away!);
  MNoty.lasting(over!);
  MNoty.success('Saved');
  expect(await shown()).toEqual(['Saved']);
  // "Saved" ends after 11,000 ms plus the fade, and then the last of the unread ones is put back.
  expect(await shown(12_000)).toEqual(['Still armed']);
  MNoty.takeOff([over!]);
  expect(await shown()).toEqual(['Not armed']);
  press(document.querySelector('.noty')!);
  expect(await shown()).toEqual([]);
});
