/** Teaching a receiver in without the remote control that came with it: the app makes up the address that it obeys. */
import { SystemData } from '../../../../modules/systemdata';
import type { TextKey } from '../../../texts/keys';
import type { MFormBuilder } from '../../../ui/forms';
import { join, Markup, text } from '../../../ui/markup';

/** Draws again until no stored device has the address. */
export function freeAddress(draw: () => string): string {
  let address = draw();
  while (SystemData.findDevices('address', address).length) address = draw();
  return address;
}

/** `question` is the key of the text that asks whether the remote control is missing. */
export function explainMissingRemote(form: MFormBuilder, question: TextKey): void {
  form.addDivider().addInfo(join(text(question), new Markup('<br>'), text('missing_remote_info')), undefined, true);
}
