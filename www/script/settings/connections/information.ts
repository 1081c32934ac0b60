/** The steps that come before the permission: what the user has to prepare, or to type off his device. */
import { View } from '../../core/view';
import { scanQrCode } from '../../devices/kit/learn/qrcode';
import type { TextKey } from '../../texts/keys';
import { MConfirmDlg } from '../../ui/dialogs';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';

export class InfoView extends View {
  constructor(
    private readonly information: TextKey,
    private readonly proceed: () => void,
  ) {
    super();
  }
  render(root: HTMLElement): void {
    new MFormBuilder()
      .addInfo(text(this.information), undefined, true)
      .addButton('next-btn', text('next'), 'blue', this.proceed)
      .appendTo(root);
  }
}

const LENGTH = 29;
const GROUPS = 6;
/** The scanner has gone by then. */
const DIALOG_DELAY = 250;

/** The number of an access point, out of what its barcode says. */
export const sgtinIn = (code: string): string => (code.slice(6, 30).match(/.{1,4}/g) ?? []).join('-');

/** The first rule that the number breaks. */
export function sgtinError(sgtin: string): TextKey | null {
  if (!sgtin) return 't_error_gtlt_value';
  if (sgtin.length !== LENGTH) return 't_error_sgtin_length';
  return sgtin.split('-').length === GROUPS ? null : 't_error_sgtin_format';
}

export class HomematicInfoView extends View {
  private readonly form = new MFormBuilder();

  constructor(private readonly proceed: (sgtin: string) => void) {
    super();
  }
  render(root: HTMLElement): void {
    this.form
      .addInfo(text('t_enter_sgtin_hmip_ap'), undefined, true)
      .addInputText({ name: 'sgtin', label: 'SGTIN' })
      .addButton('scan-btn', text('addnewdeviceqrcode'), 'wide', () => void this.scan())
      .addButton('next-btn', text('next'), 'blue', () => this.next())
      .appendTo(root);
  }
  private next(): void {
    const sgtin = this.form.getValue('sgtin').trim();
    const error = sgtinError(sgtin);
    if (error) return MNoty.within(this).warning(text(error));
    MNoty.succeeded(this);
    this.proceed(sgtin);
  }
  private async scan(): Promise<void> {
    const code = await scanQrCode();
    if (!code || this.scope.ended) return;
    this.form.setValue('sgtin', sgtinIn(code));
    this.scope.after(DIALOG_DELAY, () => {
      new MConfirmDlg({ body: text('t_check_sgtin'), noCancel: true }).show();
    });
  }
}
