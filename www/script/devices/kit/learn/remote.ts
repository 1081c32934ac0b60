/** Teaching a receiver in without the remote control that came with it: the app makes up the address that it obeys. */
import { freshAddress } from '../../../../modules/gateway/kit/addresses';
import { takenAddresses } from '../../../../modules/systemdata/identity';
import type { GatewayObject } from '../../../core/gateway';
import type { TextKey } from '../../../texts/keys';
import type { MFormBuilder } from '../../../ui/forms';
import { join, Markup, text } from '../../../ui/markup';
import { learned } from './request';

/** An address that no device has: neither here nor at the gateway. */
export async function freeAddress(system: string, gateway: GatewayObject, draw: () => string): Promise<string> {
  return freshAddress(await takenAt(system, gateway), draw);
}
export const takenAt = async (system: string, gateway: GatewayObject): Promise<string[]> =>
  (await learned((done) => takenAddresses(system, gateway, done))) as string[];

/** `question` is the key of the text that asks whether the remote control is missing. */
export function explainMissingRemote(form: MFormBuilder, question: TextKey): void {
  form.addDivider().addInfo(join(text(question), new Markup('<br>'), text('missing_remote_info')), undefined, true);
}
