/** The pages of text about the app: what it consists of, what becomes of the user's data, and who publishes it. */
import { APP } from '../../core/app';
import { CFG } from '../../core/config';
import { format } from '../../core/format';
import { XC } from '../../core/host';
import { View } from '../../core/view';
import { MAccountHandler } from '../../services/account';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { addressInLanguage, loadPage, loadSitePage } from '../../ui/webpage';
import { MSwitchView } from '../../ui/widgets';

const TIMEOUT = 15_000;
const { links, filterSelector } = CFG;

/** What can't be had is left out: the app's own copy was the last thing to try. */
async function showText(container: HTMLElement, load: () => Promise<DocumentFragment>): Promise<void> {
  const page = await busy(text('pleasewait'), load).catch(() => null);
  if (page) container.append(el('article', { class: 'page-text' }, page));
}

export class MAboutView extends View {
  render(container: HTMLElement): void {
    const language = XC.host?.getLanguage?.() ?? 'de';
    const url = `./about/${['de', 'en'].includes(language) ? language : CFG.defaults.lang}/about.html`;
    const edit = (source: string): string => format(source.replace('{version}', APP.version), CFG.version);
    void showText(container, () => loadPage({ url, edit }));
  }
}

export class MImprintView extends View {
  render(container: HTMLElement): void {
    const page = { addresses: links.imprint, copy: './imprint/{0}/imprint.html', selector: filterSelector.imprint };
    void showText(container, () => loadSitePage({ ...page, timeout: TIMEOUT }));
  }
}

export class MPrivacyView extends View {
  private readonly account = new MAccountHandler();
  private choice?: boolean;
  private isStoring = false;

  render(container: HTMLElement): void {
    const consent = new MSwitchView()
      .setLabel(text('t_privacy_setting'))
      .setCallback((agrees) => void this.store(agrees));
    new MFormBuilder().addView(consent).appendTo(container);
    this.account.getPrivacy(
      this.scope.guard((failure, agrees) => {
        if (failure) MNoty.info(text('t_err_get_privacy_setting'));
        else if (agrees && this.choice === undefined) consent.setValue(true);
      }),
    );
    void showText(container, loadPrivacy);
  }

  /** One choice after another, so that the last one is what the account keeps. */
  private async store(agrees: boolean): Promise<void> {
    this.choice = agrees;
    if (this.isStoring) return;
    this.isStoring = true;
    let stored: boolean;
    do {
      stored = this.choice;
      await new Promise<unknown>((resolve) => this.account.setPrivacy(stored, resolve));
    } while (stored !== this.choice);
    this.isStoring = false;
  }
}

async function loadPrivacy(): Promise<DocumentFragment> {
  const page = { addresses: links.privacy, copy: './privacy/{0}/privacy.html', selector: filterSelector.privacy };
  const content = await loadSitePage({ ...page, timeout: TIMEOUT });
  for (const link of content.querySelectorAll('a')) {
    if (isSwitch(link)) Object.assign(link, { href: addressInLanguage(links.privacy), target: '_blank' });
  }
  return content;
}

/** Links by which visitors of the web site change their consent work only there. */
const isSwitch = (link: HTMLElement): boolean =>
  link.matches('.borlabs-cookie-preference') || !!link.textContent?.includes('Google Analytics deaktivieren');
