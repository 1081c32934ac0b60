/** A frame around any view: a picker, a list, a form. OK hands over the view's data. */
import { views } from '../../core/registry';
import { Scope } from '../../core/scope';
import { destroy, View } from '../../core/view';
import { append, type Child, el } from '../dom';
import { text } from '../markup';
import { MViewPage } from '../viewpage';
import { Dialog, footer, titleRow } from './dialog';

interface DialogView {
  render(container: HTMLElement): unknown;
  getData?(): unknown;
  setDialog?(dialog: MViewDlg): void;
  /** Set by a view that closes the dialog itself, once its data are complete. */
  cantClose?: boolean;
}

// biome-ignore lint/suspicious/noExplicitAny: the data are between the view and whoever opens it.
type Callback = (data: any, dialog: MViewDlg) => void;

export class MViewDlg extends Dialog {
  protected override readonly fade = 400;
  private title?: Child;
  private okText?: Child;
  private hasOk = true;
  private hasCancel = false;
  private hasUnlockAll = false;
  private callback?: Callback;
  private cancelCallback?: () => void;

  constructor(private readonly view: DialogView) {
    super();
    view.setDialog?.(this);
  }

  setTitle(title: Child): this {
    this.title = title;
    return this;
  }
  setOkText(caption: Child): this {
    this.okText = caption;
    return this;
  }
  showCancel(on = true): this {
    this.hasCancel = on;
    return this;
  }
  hideOkay(on = true): this {
    this.hasOk = !on;
    return this;
  }
  setUnlockAll(on = true): this {
    this.hasUnlockAll = on;
    return this;
  }
  setCallback(callback: Callback): this {
    this.callback = callback;
    return this;
  }
  setCancelCallback(callback: () => void): this {
    this.cancelCallback = callback;
    return this;
  }
  /** Whether content that is too wide scrolls sideways; for a dialog that is shown. */
  setScroll(on: boolean): this {
    this.element?.querySelector('.dialog-body')?.classList.toggle('scrolls-x', on);
    return this;
  }
  /** Views call this when their height changes. The styles keep the dialog centred at any height. */
  reposition(): this {
    return this;
  }

  override hide(reason?: 'cancel'): void {
    const wasOpen = this.isOpen;
    super.hide();
    if (wasOpen && reason === 'cancel') this.cancelCallback?.();
  }

  protected build(dialog: HTMLElement): void {
    const { view } = this;
    // What the view started has ended with the last time that it was shown.
    if (view instanceof View && view.scope.ended) Object.assign(view, { scope: new Scope() });
    const body = el('div', { class: 'dialog-body' });
    append(dialog, titleRow(this.title), body);
    view.render(body);
    const buttons = [
      this.hasCancel && this.button(text('cancel'), () => this.hide('cancel')),
      this.hasOk && this.button(this.okText ?? text('ok'), () => this.accept(), 'blue'),
      this.hasUnlockAll && this.button(text('unlock_all'), () => void this.unlockAll()),
    ];
    if (buttons.some(Boolean)) dialog.append(footer(...buttons));
  }
  protected override dismiss(): void {
    this.hide();
  }
  protected override onClosed(): void {
    if (this.view instanceof View) destroy(this.view);
  }

  private accept(): void {
    if (!this.view.cantClose) this.hide();
    this.callback?.(this.view.getData?.() ?? null, this);
  }

  /** The gateways to unlock are the entries of this dialog's list. */
  private async unlockAll(): Promise<void> {
    if (!this.view.cantClose) this.hide();
    const UnlockAll = await views.load('MUnlockAllGatewayView');
    if (!UnlockAll) return;
    const view = new UnlockAll(this.view, null);
    new MViewPage({ id: 'lock-gateway', view, icon: 'settings/lock.png', title: text('unlock_gateway') });
  }
}
