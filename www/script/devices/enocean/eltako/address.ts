/** The step on which the user types a device's address. */
import type { View } from '../../../core/view';
import { join, type Markup, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import type { CatalogItem } from '../../catalogs/items';
import { type Step, ToldFailure } from '../../kit/learn';

const LENGTH = 8;
const ADDRESS = /\b[\dA-F]{8}\b/i;

/** Feedback addresses are those that the actuator itself sends from. */
const FEEDBACK = ['eltako_fsva', 'eltako_fsr61va'];

export function addressStep(instruction: Markup, { subtype = '', category }: CatalogItem): Step {
  const hint = text(FEEDBACK.includes(subtype) ? 't_eo_fill_address_hint_actuator' : 't_eo_fill_address_hint');
  return {
    text: join(instruction, ' ', hint, ...(category === 'meter' ? [' ', text('tap_on_continue')] : [])),
    fields: (form) => form.addInputText({ name: 'address', placeholder: text('address').toString() }),
  };
}

/** Tells what is wrong with the address typed on a screen, which ends the attempt. Relays may have another form of them. */
export function validateAddress(screen: View, address: string, isRelay = false): void {
  const reasons = [
    address.length > LENGTH && text('validation_error_length_exceeded', text('address')),
    !address && text('validation_error_value_required_for', text('address')),
    !isRelay && !ADDRESS.test(address) && text('t_adr_only_in_hex'),
  ].filter((reason) => reason !== false);
  if (!reasons.length) return;
  MNoty.within(screen).warnings(reasons);
  throw new ToldFailure();
}
