/** Asks for one text. The callback closes the dialog when it accepts the text. */
import { type Child, el } from '../dom';
import { MFormBuilder } from '../forms';
import { text } from '../markup';
import { Dialog, footer } from './dialog';

/**
 * `addField` and `accept` must use the same name, or the value would not be found.
 */
const FIELD = 'input';

export class MInputDlg extends Dialog {
  private kind: 'text' | 'password' | 'digits' | 'area' = 'text';
  private label: Child = '';
  private subLabel?: Child;
  /**
   * Set in `build`, so it can be read only once the dialog has been built.
   */
  private form!: MFormBuilder;
  private callback?: (value: string) => void;

  constructor(private readonly value = '') {
    super();
  }

  setLabel(label: Child): this {
    this.label = label;
    return this;
  }
  setSubLabel(label: Child): this {
    this.subLabel = label;
    return this;
  }
  isPassword(): this {
    this.kind = 'password';
    return this;
  }
  isNumericPassword(): this {
    this.kind = 'digits';
    return this;
  }
  isTextArea(): this {
    this.kind = 'area';
    return this;
  }
  setCallback(callback: (value: string) => void): this {
    this.callback = callback;
    return this;
  }

  protected build(dialog: HTMLElement): void {
    dialog.classList.add('input');
    this.form = new MFormBuilder();
    this.addField();
    const body = el('div', { class: 'dialog-body' }, this.form.build());
    const field = body.querySelector<HTMLInputElement | HTMLTextAreaElement>('input, textarea');
    if (field) {
      field.autofocus = true;
      // The keyboard of mail addresses, without a field that changes what is typed as if it were one.
      if (this.kind === 'text') field.inputMode = 'email';
    }
    dialog.append(
      body,
      footer(
        this.button(text('cancel'), () => this.hide()),
        this.button(text('ok'), () => this.accept(), 'blue'),
      ),
    );
  }
  /**
   * A tap beside the dialog closes it without handing over the text.
   */
  protected override dismiss(): void {
    this.hide();
  }

  /**
   * Text and password fields hand over on Enter. A text area is given no such callback, so there
   * only the OK button does.
   */
  private addField(): void {
    const { label, subLabel, value } = this;
    const field = { name: FIELD, label, subLabel, value, enterCb: () => this.accept() };
    if (this.kind === 'area') this.form.addTextArea(FIELD, label, value);
    else if (this.kind === 'text') this.form.addInputText(field);
    else {
      const type = this.kind === 'digits' ? 'number' : undefined;
      // The label is an empty string unless one was set, and `||` replaces that too, so a password
      // field is never without a label.
      this.form.addPasswordInput({ ...field, type, label: label || text('password') });
    }
  }

  /**
   * The check drops an OK or Enter that arrives while the dialog fades out. The text goes out as
   * it is, even when empty, and the dialog stays open until the callback hides it.
   */
  private accept(): void {
    if (this.isOpen) this.callback?.(this.form.getValue(FIELD));
  }
}
