/*
 * Sends made-up error events to the window and checks what reaches `show` and the stored log. The
 * listeners are registered once, so all tests share one `show`, whose calls are cleared before
 * each.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { handleErrors, isStorageFull, readErrorLog } from './errors';

const show = vi.fn();
handleErrors(show);
beforeEach(() => void show.mockClear());

test('an error log that cannot be read counts as empty', () => {
  // The first text doesn't parse, the second parses but is no array. Either way the log must hold
  // just the new entry.
  for (const stored of ['{broken', '{}']) {
    localStorage.setItem('errorLog', stored);
    window.dispatchEvent(new ErrorEvent('error', { message: 'lost', filename: 'app.js', error: new Error('lost') }));
    expect(readErrorLog()).toMatchObject([{ message: 'lost' }]);
  }
  expect(show).toHaveBeenCalledTimes(2);
});

test('a full storage is told as such, and nothing more is written', () => {
  localStorage.setItem('errorLog', '[]');
  const error = new DOMException('full', 'QuotaExceededError');
  window.dispatchEvent(new ErrorEvent('error', { message: 'full', error }));
  expect([isStorageFull(show.mock.lastCall?.[1]), readErrorLog()]).toEqual([true, []]);
});

test('the layout of a long list is no error', () => {
  window.dispatchEvent(new ErrorEvent('error', { message: 'ResizeObserver loop limit exceeded' }));
  expect(show).not.toHaveBeenCalled();
});
