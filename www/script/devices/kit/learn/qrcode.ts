/** The QR codes on devices: scanned or taken from the archive, read by their maker's rule, and offered to be kept. */
import { SystemData } from '../../../../modules/systemdata';
import { CFG } from '../../../core/config';
import { XC } from '../../../core/host';
import type { Scope } from '../../../core/scope';
import { MConfirmDlg, MSelectDlg } from '../../../ui/dialogs';
import type { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { MPageHandler } from '../../../ui/pages';
import { openScreen } from '../../../ui/routes';
import { scanCode } from '../../../ui/scanner';

/** A maker's rule, a pure function: what it finds in a code, or nothing when the code isn't for this teach-in. */
export type ReadCode<Label> = (code: string) => Label | undefined;

/** Milliseconds until a dialog has faded out or a screen has faded in. What follows waits for that. */
const FADING = 500;
/** A list with more codes can be searched. */
const LONG_LIST = 10;

/** Nothing when the user cancels, or the device has no scanner; then he is told. */
export function scanQrCode(vendor = ''): Promise<string | undefined> {
  const testCode = XC.type === 'node-webkit' && CFG.testCodes[vendor];
  return testCode ? Promise.resolve(testCode) : scanCode();
}

/** Nothing when the user picks none, or the archive has none of the vendor; then he is told. */
export function pickQrCode(owner: Scope, vendor: string): Promise<string | undefined> {
  const codes = SystemData.getQrCodes((code) => code.vendor === vendor);
  if (!codes.length) MNoty.info(text('t_qr_archive_empty'));
  return new Promise((resolve) => {
    if (!codes.length) return resolve(undefined);
    const dialog = new MSelectDlg(codes.map(({ name, code }) => ({ text: name, value: code })))
      .setSearch(codes.length > LONG_LIST)
      .setCallback((code) => owner.after(FADING, () => resolve(code)))
      .setOverlayCallback(() => resolve(undefined))
      .show();
    owner.onEnd(() => {
      dialog.hide();
      resolve(undefined);
    });
  });
}

/** After a teach-in with a code that the archive doesn't have. The question goes with the page that the user is on. */
export function offerToKeep(vendor: string, code: string): void {
  const isKept = SystemData.getQrCodes((kept) => kept.code === code).length > 0;
  if (isKept || !CFG.defaults.hasQrCodeArchive) return;
  MPageHandler.current()?.page.scope?.after(FADING, () => {
    new MConfirmDlg({
      body: text('t_save_qr_code_archive'),
      okText: text('yes'),
      cancelText: text('no'),
      callback: () => openScreen('qr-archive-edit', { name: '', vendor, code }),
    }).show();
  });
}

/** The two buttons by which a code comes in, what it says, and whether it may be offered to the archive. */
export class QrReader<Label> {
  /** What the last valid code said. */
  label?: Label;
  private scanned?: string;

  constructor(
    private readonly owner: Scope,
    private readonly vendor: string,
    private readonly read: ReadCode<Label>,
  ) {}

  addButtons(form: MFormBuilder, found: () => void): void {
    const take = async (asked: Promise<string | undefined>, isScanned: boolean): Promise<void> => {
      const code = await asked;
      if (code && !this.owner.ended && this.take(code, isScanned)) found();
    };
    form.addButton('qrscan-btn', text('addnewdeviceqrcode'), 'blue', () => void take(scanQrCode(this.vendor), true));
    if (!CFG.defaults.hasQrCodeArchive) return;
    form.addButton('qr-archive', text('qr_archive'), '', () => void take(pickQrCode(this.owner, this.vendor), false));
  }

  private take(code: string, isScanned: boolean): boolean {
    this.label = this.read(code);
    this.scanned = isScanned ? code : undefined;
    if (!this.label) MNoty.warning(text('unknown_device_typ'));
    return !!this.label;
  }

  /** To be called after a success: codes that were scanned may be kept. */
  offer(): void {
    if (this.scanned) offerToKeep(this.vendor, this.scanned);
    this.scanned = undefined;
  }
}
