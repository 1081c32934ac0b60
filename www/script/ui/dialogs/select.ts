/** Picks one entry of a list. */
import { append, type Child, el } from '../dom';
import { text } from '../markup';
import { MListView } from '../widgets';
import type { Item } from '../widgets/rows';
import { Dialog, footer, titleRow } from './dialog';

export interface SelectEntry<V> extends Item {
  value: V;
}

export class MSelectDlg<V = unknown> extends Dialog {
  private title?: Child;
  private hasCancel = false;
  private hasSearch = false;
  private marksActive = false;
  private callback?: (value: V) => void;
  private overlayCallback?: () => void;

  constructor(
    private readonly list: SelectEntry<V>[],
    private readonly active?: unknown,
  ) {
    super();
  }

  setTitle(title: Child): this {
    this.title = title;
    return this;
  }
  showCancel(on = true): this {
    this.hasCancel = on;
    return this;
  }
  setSearch(on = true): this {
    this.hasSearch = on;
    return this;
  }
  /** Marks the entry of the active value. */
  setActiveItem(on = true): this {
    this.marksActive = on;
    return this;
  }
  setCallback(callback: (value: V) => void): this {
    this.callback = callback;
    return this;
  }
  /** Told after a tap beside the dialog has closed it. */
  setOverlayCallback(callback: () => void): this {
    this.overlayCallback = callback;
    return this;
  }

  /**
   * Scrolling needs the list laid out in the document, so it comes after `super.show`. The method
   * itself is called optionally, since a DOM without layout may lack it.
   */
  override show(): this {
    super.show();
    this.element?.querySelector('.checked')?.scrollIntoView?.({ block: 'center' });
    return this;
  }

  protected build(dialog: HTMLElement): void {
    dialog.classList.add('select');
    const list = new MListView<SelectEntry<V>>()
      .hideArrowIcon()
      .setSearch(this.hasSearch)
      .setList(this.list)
      .setCallback((entry) => this.choose(entry.value));
    // Null and undefined mean that there is no active value. A plain truth test would also leave
    // out 0, an empty string and false.
    if (this.marksActive && this.active !== undefined && this.active !== null) list.setActiveValue(this.active);
    const body = el('div', { class: 'dialog-body' });
    append(dialog, titleRow(this.title), body);
    list.render(body);
    if (this.hasCancel) dialog.append(footer(this.button(text('cancel'), () => this.hide())));
  }
  /**
   * A second tap during the fade finds the dialog closed, so the overlay callback is told once per
   * showing.
   */
  protected override dismiss(): void {
    if (!this.isOpen) return;
    this.hide();
    this.overlayCallback?.();
  }

  /**
   * The callback runs while the dialog is still open, and `finally` closes it even if the callback
   * throws; the error still reaches the caller. The check above lets only the first of two quick
   * taps answer.
   */
  private choose(value: V): void {
    if (!this.isOpen) return;
    try {
      this.callback?.(value);
    } finally {
      this.hide();
    }
  }
}
