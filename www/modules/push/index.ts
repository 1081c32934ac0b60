/** The token by which the platform's push service knows this phone. */
import { credentials } from '../../script/core/storage';

const KEY = 'pushToken';

export const Push = {
  /** The shell has no push service behind it: the token names this installation, and the simulated services know it. */
  getDeviceToken(done: (error: unknown, token?: string) => void): void {
    const token = credentials.get(KEY) ?? crypto.randomUUID();
    credentials.set(KEY, token);
    setTimeout(() => done(null, token));
  },
};
