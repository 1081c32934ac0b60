import { expect, it, vi } from 'vitest';
import { Push } from '.';

it("has the token of the shell's own module, and none where there is no such module", () => {
  const done = vi.fn();
  Push.getDeviceToken(done);
  class Handler {
    getDeviceToken = (tell: typeof done): void => tell(null, 'token');
  }
  vi.stubGlobal('dov', { uxa: { push: { Handler } } });
  Push.getDeviceToken(done);
  expect(done.mock.calls).toEqual([['no push service'], [null, 'token']]);
});
