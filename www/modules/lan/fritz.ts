/** The FRITZ!Box as a hub: whether it takes the login, and its devices. */
import { calledBack } from '../../script/core/async';
import { asName, asWord, listOf, oneOf, optional, recordOf } from '../../script/core/readers';
import { LanPeer, type PeerCallback, SECURE_PORT, withName } from './peer';

const device = withName(
  recordOf({
    name: optional(asName),
    address: asWord,
    /** "switch", "thermo", "shutter" or "colorlight", possibly among other words. */
    data: asWord,
  }),
);
export type FritzDevice = ReturnType<typeof device>;

/** Only a box that says so has taken the login: routers answer strangers too, each in its own way. */
const welcome = recordOf({ isLoggedIn: oneOf(true) });

export class Box {
  private readonly peer: LanPeer;
  constructor(address: string, password: string, user: string) {
    this.peer = new LanPeer({ ip: address, port: SECURE_PORT, user, password });
  }
  getState2(done: PeerCallback): void {
    calledBack(this.peer.ask('state', welcome), done);
  }
}

/** After a failure the list is missing, and the error stands in its own place. */
export const resolveGateway = ({ ip, user, password }: { ip: string; user: string; password: string }) => ({
  getDevices2(done: (devices?: FritzDevice[], error?: Error) => void): void {
    const box = new LanPeer({ ip, port: SECURE_PORT, user, password });
    calledBack(box.ask('devices', listOf(device)), (error: Error | null, devices) =>
      error ? done(undefined, error) : done(devices),
    );
  },
});
