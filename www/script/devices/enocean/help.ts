/** Help pages that the app brings along for single topics of EnOcean devices. */

import { MViewDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { busy } from '../../ui/overlay';
import { loadSitePage } from '../../ui/webpage';

/**
 * Each value is also a folder in the path below, so a new topic needs a help.html of its own.
 */
type Topic = 'eltako_fhk' | 'radio_level';

const TIMEOUT = 15_000;

export async function showHelp(topic: Topic): Promise<void> {
  const page = await busy(null, () =>
    loadSitePage({ addresses: {}, copy: `./help/{0}/${topic}/help.html`, selector: '#content', timeout: TIMEOUT }),
  );
  // The page is awaited before the dialog is built, so render only has to append a finished
  // element.
  const content = el('div', { class: 'page-text' }, page);
  new MViewDlg({ render: (container) => container.append(content) }).setOkText(text('close')).show();
}
