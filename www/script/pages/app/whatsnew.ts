/** What a new version brings, shown once after the update. */
import { APP } from '../../core/app';
import { CFG } from '../../core/config';
import { storage } from '../../core/storage';
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MPageHandler } from '../../ui/pages';
import { loadPage } from '../../ui/webpage';
import { buttonLink } from '../links';
import { isOnTopPage } from '../lists/shown';

export class MWhatsNew extends View {
  /** `closed` is told only when the user closes the page with its button. */
  constructor(private readonly closed: () => void = () => {}) {
    super();
  }

  render(container: HTMLElement): void {
    const url = `./whatsnew/${MUI.text('lang') === 'de' ? 'de' : 'en'}/whatsnew.html`;
    loadPage({ url }).then(
      this.scope.guard((page: DocumentFragment) => this.draw(container, page)),
      // An offer of new firmware may have opened over the page meanwhile: that one stays.
      this.scope.guard(() => isOnTopPage(container) && MPageHandler.back()),
    );
  }

  override onDestroy(): void {
    storage.setItem('whatsnew', Number(APP.version.replaceAll('.', '')));
  }

  private draw(container: HTMLElement, page: DocumentFragment): void {
    if (!page.textContent?.trim()) return;
    const form = new MFormBuilder().addInfo(text('t_info_detailed_changelog'), undefined, true);
    if (CFG.links.changelog) form.addCustomElement(buttonLink(text('changelog'), CFG.links.changelog));
    form.addButton('close', text('close'), 'blue', () => {
      MPageHandler.back();
      this.closed();
    });
    container.append(el('article', { class: 'page-text' }, page));
    form.appendTo(container);
  }
}
