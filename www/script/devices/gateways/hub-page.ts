/** The button that leads to the page on which a hub itself is set up. */
import { XC } from '../../core/host';
import { MValidator } from '../../core/validator';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';

/** Stored addresses may have come from elsewhere: what is none gets no link. */
export function addHubPage(form: MFormBuilder, address: string, page: string): void {
  if (!MValidator.validateIP(address)) return;
  form.addButton('hub-page-btn', text('settings'), '', () => open(`http://${address}${page}`));
}

function open(url: string): void {
  if (XC.type === 'Android') XC.callHost('SYSTEM', 'loadUrl', { url });
  else window.open(url, XC.type === 'iOS' ? '_self' : '_blank', 'noopener');
}
