/** The push service of a phone in the simulated home, as the module that a real phone's shell adds to the page. */
export function offerPush(token: string): void {
  class Handler {
    getDeviceToken(done: (error: null, token: string) => void): void {
      setTimeout(() => done(null, token));
    }
  }
  Object.assign(window, { dov: { uxa: { push: { Handler } } } });
}
