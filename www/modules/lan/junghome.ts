/** The JUNG HOME hub: where it is, its access token, and its devices. */
import { discovery } from './discovery';
import { type Answer, LanPeer, type PeerAddress, tell } from './peer';

export interface JungDevice {
  address: string;
  name: string;
  type: string;
  jungInfo: { datapoints: { type: string; id: string | number }[] };
}

export const discoverWithTimeout = discovery('junghome');

/** The hub waits for its button to be pressed. */
const BUTTON_TIMEOUT = 120_000;

export function resolveGateway({ ip, port, token }: PeerAddress) {
  const peer = new LanPeer({ ip, port, token });
  return {
    /** False also for a device that doesn't answer. */
    isJungGateway: (): Promise<boolean> =>
      peer.ask<boolean>('isJungGateway').then(
        (isOne) => isOne === true,
        () => false,
      ),
    getToken: (username: string): Promise<string> => peer.ask<string>('getToken', [username], BUTTON_TIMEOUT),
    getDevices: (done: Answer<JungDevice[]>): void => tell(peer.ask<JungDevice[]>('getDevices'), done),
  };
}
