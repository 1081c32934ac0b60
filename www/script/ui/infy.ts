/** The help button and the panel that shows the help page of the current screen. */
import { CFG } from '../core/config';
import { Dialog } from './dialogs/dialog';
import { type Child, el, fill } from './dom';
import { iconButton } from './header';
import { text } from './markup';
import { MUI } from './mui';
import { MUtils } from './utils';
import { loadPage } from './webpage';

const TIMEOUT = 15_000;
/**
 * Each row is an icon, the key of a text and the value that fills the place in it. `load` makes
 * one paragraph of each.
 */
const NOT_FOUND = [
  ['help/warning.png', 'help_site_not_found', ''],
  ['help/service.png', 'help_site_not_found_service', CFG.links.service],
  ['help/community.png', 'help_site_not_found_community', CFG.links.community],
] as const;

/**
 * Shows a spinner at once and swaps it for the page when that has arrived. The button that opened
 * the panel is marked as `open` from `build` until `hide`.
 */
class HelpPanel extends Dialog {
  constructor(
    private readonly key: string,
    private readonly opener: HTMLElement,
  ) {
    super();
  }

  override hide(): void {
    super.hide();
    this.opener.classList.remove('open');
  }

  protected build(panel: HTMLElement): void {
    panel.classList.add('infy');
    this.opener.classList.add('open');
    const page = el(
      'div',
      { class: 'dialog-body page-text' },
      el('img', { class: 'spin', src: MUI.icon('icons/refresh.png'), alt: '' }),
    );
    const close = iconButton('icons/delete.png', MUI.text('close'), () => this.hide());
    panel.append(page, el('footer', null, close));
    // A page that fails to load arrives here as content too, since `load` answers with the hints
    // instead of rejecting.
    void this.load().then((content) => fill(page, ...content));
  }

  private async load(): Promise<Child[]> {
    // The parts are encoded one by one so that the slashes between them survive: a space in a
    // model becomes "%20", while "devices/eltako/en/fkc" stays the same.
    const url = CFG.links.helpDomain + this.key.split('/').map(encodeURIComponent).join('/');
    try {
      // The `await` has to stand inside the `try`: a promise merely handed on would reject after
      // the `catch` could act.
      return [await loadPage({ url, timeout: TIMEOUT, edit: MUtils.replaceAppName })];
    } catch {
      return NOT_FOUND.map(([icon, key, address]) =>
        el(
          'p',
          { class: 'help-missing' },
          el('img', { src: MUI.icon(icon), alt: '' }),
          el('span', null, text(key, address)),
        ),
      );
    }
  }
}

class Help {
  private key = '';
  private button: HTMLElement | null = null;
  private panel: HelpPanel | null = null;

  setKey(key: string): this {
    // Read when a panel is opened, so one that is already open keeps its page.
    this.key = key;
    return this;
  }
  show(): this {
    // Removes the button of an earlier call, so that repeated calls never leave two of them.
    this.hide();
    const button = iconButton('icons/help.png', MUI.text('help'), () => this.toggle(button));
    button.classList.add('infy-btn');
    MUI.main.append(button);
    this.button = button;
    return this;
  }
  /** An open panel stays open. */
  hide(): this {
    this.button?.remove();
    this.button = null;
    return this;
  }

  private toggle(button: HTMLElement): void {
    // A closed panel is not used again: a new one takes the key of this moment and loads its page
    // afresh.
    if (this.panel?.isOpen) this.panel.hide();
    else this.panel = new HelpPanel(this.key, button).show();
  }
}

export const MInfy = new Help();
