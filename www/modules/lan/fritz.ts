/** The FRITZ!Box as a hub: whether it takes the login, and its devices. */
import { type Answer, LanPeer, tell } from './peer';

export interface FritzDevice {
  name: string;
  address: string;
  /** "switch", "thermo", "shutter" or "colorlight", possibly among other words. */
  data: string;
}

export class Box {
  private readonly peer: LanPeer;
  constructor(address: string, password: string, user: string) {
    this.peer = new LanPeer({ ip: address, user, password });
  }
  getState2(done: Answer): void {
    tell(this.peer.ask('state'), done);
  }
}

/** After a failure the list is missing, and the error stands in its own place. */
export const resolveGateway = ({ ip, user, password }: { ip: string; user: string; password: string }) => ({
  getDevices2(done: (devices?: FritzDevice[], error?: Error) => void): void {
    tell(new LanPeer({ ip, user, password }).ask<FritzDevice[]>('devices'), (error, devices) =>
      error ? done(undefined, error) : done(devices),
    );
  },
});
