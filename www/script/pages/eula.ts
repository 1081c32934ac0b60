/** The first screen of all: the agreement, which the user accepts or leaves the app. */
import { CFG } from '../core/config';
import type { Scope } from '../core/scope';
import type { TextKey } from '../texts/keys';
import { el, fill } from '../ui/dom';
import { text } from '../ui/markup';
import { busy } from '../ui/overlay';
import { MPageHandler, type Page } from '../ui/pages';
import { loadSitePage } from '../ui/webpage';
import { MButtonView } from '../ui/widgets';

export interface EulaActions {
  onAccept: () => void;
  onDecline: () => void;
}

/** A slow web site isn't waited for: the app has a copy. */
const TIMEOUT = 3000;

export class MEulaPage implements Page {
  _ui?: { $root: HTMLElement };
  scope?: Scope;

  constructor(private readonly actions: EulaActions) {
    MPageHandler.add('eula', this, true);
  }

  onStart(): void {
    const agreement = el('main', { class: 'eula-text page-text' });
    const footer = el('footer', { class: 'eula-actions' });
    button('accept', 'blue', this.actions.onAccept).render(footer);
    button('decline', 'red', this.actions.onDecline).render(footer);
    this._ui?.$root.append(el('header', { class: 'eula-header' }, el('h1', null, text('eula'))), agreement, footer);
    void this.load(agreement);
  }

  /** Only the text is waited for; the buttons work from the start. */
  private async load(agreement: HTMLElement): Promise<void> {
    const page = { addresses: CFG.links.eula, copy: './eula/{0}/eula.html', selector: CFG.filterSelector.eula };
    const content = await busy(null, () => loadSitePage({ ...page, timeout: TIMEOUT }).catch(() => null), agreement);
    fill(agreement, content ?? el('p', { class: 'text-center' }, text('request_error')));
  }
}

const button = (key: TextKey, type: string, run: () => void): MButtonView =>
  new MButtonView().setId(`vantrelId-eula-${key}`).setText(text(key)).setType(type).setCallback(run);
