/** The token by which the platform's push service knows this phone. Only the phone's shell can ask for it. */
import { require } from '../../script/core/modules';

interface PushModule {
  getDeviceToken(done: (error: unknown, token?: string) => void): void;
}

export const Push: PushModule = {
  getDeviceToken(done) {
    const module = require('dov.uxa.push') as PushModule | null;
    if (module) module.getDeviceToken(done);
    else done('no push service');
  },
};
