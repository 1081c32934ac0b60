/** The menu that slides in from the left and moves the dashboard aside. */
import { el } from '../../ui/dom';
import { MOverlay } from '../../ui/overlay';
import { tap } from '../../ui/touch';
import { drawRow, type Item } from '../../ui/widgets/rows';

export class MDashboardMenu<T extends Item = Item> {
  private readonly panel = el('nav', { class: 'dashboard-menu scrolls' });
  private callback?: (entry: T) => void;
  private overlay: HTMLElement | null = null;

  /** Also while the menu is open. */
  setMenu(entries: T[]): this {
    this.panel.replaceChildren(...entries.map((entry) => this.drawEntry(entry)));
    return this;
  }
  setCallback(callback: (entry: T) => void): this {
    this.callback = callback;
    return this;
  }

  render(page: HTMLElement): this {
    this.panel.inert = true;
    page.append(this.panel);
    return this;
  }

  isOpen(): boolean {
    return this.overlay !== null;
  }
  trigger(): void {
    this.show(!this.isOpen());
  }

  /** The overlay lies over the whole app but the menu, so that the back key finds it too. */
  show(open: boolean): void {
    if (open === this.isOpen()) return;
    if (open) this.overlay = MOverlay.set({ dialog: true, cb: () => this.show(false) });
    else {
      MOverlay.removeOwn(this.overlay);
      this.overlay = null;
    }
    const page = this.panel.parentElement;
    page?.classList.toggle('menu-open', open);
    // What lies behind the menu takes no keys, so that Tab leads into it.
    for (const part of (page?.children ?? []) as Iterable<HTMLElement>) part.inert = open;
    this.panel.inert = !open;
    // The dialog that an entry has opened keeps the keys.
    if (!open && !document.activeElement?.closest('.dialog'))
      page?.querySelector<HTMLElement>('.menu-trigger')?.focus({ preventScroll: true });
  }

  private drawEntry(entry: T): HTMLElement {
    return tap(drawRow(entry, { class: 'menu-item', tag: 'div' }), () => this.callback?.(entry));
  }
}
