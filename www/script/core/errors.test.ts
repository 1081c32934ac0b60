import { expect, test, vi } from 'vitest';
import { handleErrors, readErrorLog } from './errors';

test('an error log that cannot be read counts as empty', () => {
  const show = vi.fn();
  handleErrors(show);
  for (const stored of ['{broken', '{}']) {
    localStorage.setItem('errorLog', stored);
    window.dispatchEvent(new ErrorEvent('error', { message: 'lost', filename: 'app.js', error: new Error('lost') }));
    expect(readErrorLog()).toMatchObject([{ message: 'lost' }]);
  }
  expect(show).toHaveBeenCalledTimes(2);
});
