/** The JUNG HOME hub: where it is, its access token, and its devices. It speaks HTTPS only. */
import { calledBack } from '../../script/core/async';
import { asName, asText, asWord, listOf, oneOf, optional, recordOf } from '../../script/core/readers';
import { discovery } from './discovery';
import { isUnproven, LanPeer, type PeerCallback, SECURE_PORT, withName } from './peer';

const datapoint = recordOf({ type: asWord, id: asWord });
const device = withName(
  recordOf({
    /** One without an address is listed by its name, but can't be added. */
    address: optional(asText),
    name: optional(asName),
    type: asWord,
    jungInfo: optional(recordOf({ datapoints: listOf(datapoint) })),
  }),
);
export type JungDevice = ReturnType<typeof device>;

export const discoverWithTimeout = discovery('junghome', { name: optional(asName) });

/** The hub waits for its button to be pressed. */
const BUTTON_TIMEOUT = 120_000;

export function resolveGateway({ ip, token }: { ip?: string; token?: string }) {
  const peer = new LanPeer({ ip, port: SECURE_PORT, token });
  return {
    /** False also for a device that doesn't answer. Fails for one whose certificate isn't known. */
    isJungGateway: (): Promise<boolean> =>
      peer.ask('isJungGateway', oneOf(true)).catch((error) => {
        if (isUnproven(error)) throw error;
        return false;
      }),
    getToken: (username: string): Promise<string> => peer.ask('getToken', asWord, [username], BUTTON_TIMEOUT),
    getDevices: (done: PeerCallback<JungDevice[]>): void => calledBack(peer.ask('getDevices', listOf(device)), done),
  };
}
