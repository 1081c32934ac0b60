/** The button that leads to the page on which a hub itself is set up. */
import { MValidator } from '../../core/validator';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { openOutside } from '../../ui/outside';

/** Stored addresses may have come from elsewhere: what is none gets no link. */
export function addHubPage(form: MFormBuilder, address: string, page: string): void {
  if (!MValidator.validateIP(address)) return;
  form.addButton('hub-page-btn', text('settings'), '', () => openOutside(`http://${address}${page}`));
}
