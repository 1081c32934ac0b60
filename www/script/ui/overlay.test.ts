/*
 * Checks how long an overlay covers the app, and which input gets through meanwhile. Works are
 * held open by promises that the tests settle themselves, or that never settle. Keys and clicks
 * are dispatched at controls below the overlay, so that they pass the capturing listeners on
 * `window` first.
 */
import { expect, test, vi } from 'vitest';
import { busy, busyUntilLeft, LEFT, MOverlay } from './overlay';
import { tap } from './touch';

test('the app stays covered until the last of several works has ended, also by a failure', async () => {
  document.body.innerHTML = '<div id="main"></div>';
  // `busy` calls its work before its first `await`, so both entries are there as soon as `map`
  // returns.
  const ends: (() => void)[] = [];
  const works = [1, 2].map((number) =>
    busy('waiting', () => new Promise<void>((resolve, reject) => ends.push(number === 2 ? reject : resolve))),
  );
  ends[0]?.();
  await works[0];
  // The second `set` returned null and the works share the first overlay: the count has gone from
  // 2 to 1, not to 0.
  expect(MOverlay.isSetted()).toBe(true);
  ends[1]?.();
  await works[1]?.catch(() => {});
  expect(MOverlay.isSetted()).toBe(false);
});

test('a wait that takes long can be left, by the one control that it leaves in reach', async () => {
  vi.useFakeTimers();
  document.body.innerHTML = '<div id="main"></div>';
  const wayOut = (): HTMLButtonElement | null => document.querySelector('.overlay-info button');
  expect(await busyUntilLeft('deleting', Promise.resolve('done'))).toBe('done');
  // A work that never ends: only the button can settle the race.
  const waiting = busyUntilLeft('deleting', new Promise(() => {}));
  expect(wayOut()).toBeNull();
  vi.advanceTimersByTime(3000);
  const below = document.createElement('button');
  document.getElementById('main')!.append(below);
  // `keepOut` cancels this Tab because its target is covered, and `stopKeys` then moves the focus
  // to the overlay's button.
  below.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true, cancelable: true }));
  expect(document.activeElement).toBe(wayOut());
  wayOut()!.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true }));
  expect(await waiting).toBe(LEFT);
  expect(MOverlay.isSetted()).toBe(false);
  vi.useRealTimers();
});

test('what is covered while something runs takes no clicks of a screen reader, and no keys save for those that lead back', async () => {
  document.body.innerHTML = '<div id="main"></div>';
  const told: string[] = [];
  const button = tap(document.createElement('button'), () => told.push('started'));
  document.getElementById('main')!.append(button);
  const press = (key: string): void => {
    button.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  };
  const hear = (event: Event): void => void told.push(event instanceof KeyboardEvent ? event.key : event.type);
  // These listeners bubble, so they hear only what `keepOut` didn't stop while capturing.
  for (const name of ['keydown', 'click']) window.addEventListener(name, hear);
  press('Enter');
  button.click();
  await busy(null, async () => {
    button.click();
    press('Enter');
    press('Escape');
  });
  // The overlay may still be fading, but one marked so blocks nothing.
  press(' ');
  for (const name of ['keydown', 'click']) window.removeEventListener(name, hear);
  expect(told).toEqual(['started', 'Enter', 'click', 'Escape', 'started', ' ']);
});
