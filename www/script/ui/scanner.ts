/** Reads a QR code or bar code with the camera. Where the host has none to rely on, such as a computer, it is typed. */
import { XC } from '../core/host';
import { MInputDlg } from './dialogs';
import { text } from './markup';
import { MNoty } from './noty';

/** Undefined when the user cancels, and when the device reads no codes, which the user is told. */
export function scanCode(format?: string): Promise<string | undefined> {
  const [ok, scan, cancel] = ['ok', 'scan', 'cancel'].map((key) => text(key).toString());
  const options = { autoClose: true, ...(format && { format }), text: { ok, scan, cancel } };
  return new Promise((resolve) => {
    XC.callHost('barcodescanner', 'supportScanner', {}, ({ value, isTyped }) => {
      if (isTyped) return void new CodeDialog(resolve).show();
      if (value) {
        return XC.callHost('barcodescanner', 'showScanner', options, (reply) => resolve(reply?.value || undefined));
      }
      MNoty.warning(text('qrnotsupported'));
      resolve(undefined);
    });
  });
}

class CodeDialog extends MInputDlg {
  private code?: string;

  constructor(private readonly read: (code?: string) => void) {
    super();
    this.setLabel(text('qrcode')).setSubLabel(text('qrcode_typed'));
    this.setCallback((code) => {
      this.code = code.trim();
      if (this.code) this.hide();
    });
  }
  /** What the code leads to begins when the dialog has gone. */
  protected override onClosed(): void {
    this.read(this.code || undefined);
  }
}
