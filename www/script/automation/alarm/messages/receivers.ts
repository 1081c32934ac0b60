/** The account's phones that push messages can reach. */
import { promised } from '../../../core/async';
import { MPushHandler, type PushDevice } from '../../../services/account/push';
import type { Receiver } from './messages';

type Phone = PushDevice & { endpoint?: string };

/** `name` is the member by which a message names its phone. */
export async function readReceivers(name: 'name' | 'endpoint'): Promise<Receiver[]> {
  const phones = await promised<Phone[] | null>((done) => MPushHandler.getPushDevices(done));
  return (phones ?? []).map((phone) => ({ value: String(phone[name]), text: phone.name }));
}
