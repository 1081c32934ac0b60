/** A message that the user answers with a button, and with nothing else. */
import { append, type Child, el } from '../dom';
import { text } from '../markup';
import { MSwitchView } from '../widgets';
import { Dialog, footer, titleRow } from './dialog';

/**
 * Asks a question in a dialog whose content and callbacks come from one config object. Either
 * button leads to `answer`, which runs the matching callback and then closes the dialog. No
 * `dismiss` is defined, so a tap beside it or the back key doesn't answer.
 */
export interface ConfirmConfig {
  title?: Child;
  body?: Child;
  okText?: Child;
  cancelText?: Child;
  align?: 'center' | 'left' | 'right';
  noCancel?: boolean;
  /** The answer deletes something: its button is red. */
  deletes?: boolean;
  callback?: (dialog: MConfirmDlg) => void;
  cancelCallback?: (dialog: MConfirmDlg) => void;
  /** Offers "Don't show this again". */
  rememberButton?: boolean;
  /** Told after `callback` when the user ticked that. */
  remberCallback?: () => void;
}

export class MConfirmDlg extends Dialog {
  constructor(private readonly config: ConfirmConfig) {
    super();
  }

  protected build(dialog: HTMLElement): void {
    const { title, body, okText, cancelText, align = 'center', noCancel, deletes, rememberButton } = this.config;
    dialog.classList.add('confirm');
    // Made anew at each opening, so an earlier tick isn't carried over.
    const remember = rememberButton
      ? new MSwitchView().setType('checkbox').setLabel(text('t_do_not_show_again'))
      : undefined;
    const remembers = el('div', { class: 'dialog-remember' });
    remember?.render(remembers);
    const message = el('div', { class: 'dialog-body' }, body);
    message.style.textAlign = align;
    append(
      dialog,
      titleRow(title),
      message,
      remember && remembers,
      footer(
        this.button(okText || text('ok'), () => this.accept(remember?.getValue()), deletes ? 'blue red' : 'blue'),
        !noCancel && this.button(cancelText || text('cancel'), () => this.answer(this.config.cancelCallback)),
      ),
    );
  }

  /**
   * Without a checkbox the argument is undefined and counts as not ticked. If `callback` throws,
   * `remberCallback` isn't called.
   */
  private accept(isRemembered = false): void {
    this.answer((dialog) => {
      this.config.callback?.(dialog);
      if (isRemembered) this.config.remberCallback?.();
    });
  }

  private answer(tell?: (dialog: MConfirmDlg) => void): void {
    try {
      tell?.(this);
    } finally {
      // Closes the dialog even when the callback throws; the error still goes on to the caller.
      // Hiding comes last, so the callback meets a dialog that is still open.
      this.hide();
    }
  }
}
