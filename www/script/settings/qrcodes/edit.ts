/** One QR code of the archive: scanned or typed, with a name and its vendor. */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import type { QrCodeRecord } from '../../core/records';
import { View } from '../../core/view';
import { deletionConfirmed } from '../../devices/confirm';
import { scanQrCode } from '../../devices/kit/learn/qrcode';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';

/**
 * Shows the form for one QR code and writes it to `SystemData`. Without an index the code is added
 * as a new entry; with one, the entry of that index is overwritten, and the form offers its
 * deletion too. A single getter reads the trimmed fields, both for saving and for the guard that
 * holds back a page with changes. Only a successful save or a confirmed deletion releases that
 * guard and goes back; a refused save leaves the typed values standing.
 */
const LONGEST_NAME = 40;
const LONGEST_CODE = 500;
const FIRST_VENDOR = 'hmip';
const VENDORS = CFG.qrVendorList ?? [
  { text: 'Becker', value: 'becker' },
  { text: 'Eltako', value: 'eltako' },
  { text: 'Homematic IP', value: 'hmip' },
  { text: 'Hoppe', value: 'hoppe' },
  { text: 'OPUS', value: 'opus' },
  { text: 'Rehau', value: 'rehau' },
];

type Values = Pick<QrCodeRecord, 'name' | 'vendor' | 'code'> & { index?: number };

export class MAddQrCodeView extends View {
  private readonly form = new MFormBuilder();
  private readonly guard = new Guard(() => this.values);

  private readonly given: Partial<QrCodeRecord>;
  private readonly isNew: boolean;

  constructor(code?: Partial<QrCodeRecord>) {
    super();
    this.given = code ?? {};
    // Depends on the argument alone, not on its index: a code given without an index still gets
    // added, but its guard begins after the fields.
    this.isNew = !code;
  }

  render(container: HTMLElement): void {
    const { form, given } = this;
    const required = text('required').toString();
    const save = (): void => this.save();
    // A new code counts as a change from the start, before it has a field.
    if (this.isNew) this.guard.begin();
    form
      .addInputText({ name: 'qr-name', label: text('name'), placeholder: required, value: given.name, enterCb: save })
      .addSelect({
        name: 'qr-code-vendor',
        label: text('vendor'),
        list: VENDORS,
        value: given.vendor || FIRST_VENDOR,
      })
      .addTextArea('qr-code', text('qr-code'), given.code, undefined, required, undefined, save)
      .addButton('scan-qr', text('scan'), '', () => void this.scan());
    if (given.index !== undefined)
      form.beginInline().addButton('delete-qr', text('delete'), 'red', () => void this.delete());
    form.addButton('save-qr', text('save'), 'blue', save).appendTo(container);
    // With the given values already in the fields, a code that was opened and not touched can be
    // left without a question.
    if (!this.isNew) this.guard.begin();
  }
  override canDestroy(): boolean {
    return this.guard.mayLeave();
  }

  private get values(): Values {
    const value = (field: string): string => this.form.getValue(field).trim();
    const { index } = this.given;
    const typed = { name: value('qr-name'), vendor: value('qr-code-vendor'), code: value('qr-code') };
    // Leaves the key out instead of setting it to undefined, so a new record reaches the store
    // without an index.
    return index === undefined ? typed : { ...typed, index };
  }

  private save(): void {
    const { values } = this;
    // Only new codes are compared, as an edited one would find itself. With Lamp stored as `hmip`
    // and A1, the same pair typed as Fan is answered with the name Lamp.
    const { name = null } = values.index === undefined ? (storedLike(values) ?? {}) : {};
    if (name !== null) return MNoty.within(this).info(text('t_info_qr_already_exists', name));
    const problem = problemOf(values);
    if (problem) return MNoty.within(this).warning(problem);
    const isStored =
      values.index === undefined
        ? SystemData.addQrCode(values)
        : SystemData.saveQrCode({ ...this.given, ...values, index: values.index });
    if (!isStored) return MNoty.warning(text('error_general'));
    MNoty.success(text('t_suc_save_qr_code'));
    this.leave();
  }

  private async delete(): Promise<void> {
    const { index, name = '' } = this.given;
    if (!(await deletionConfirmed(text('t_delete_qr_code'), name))) return;
    SystemData.deleteQrCodes((code) => code.index === index);
    MNoty.success(text('t_suc_del_qr_code'));
    this.leave();
  }

  private leave(): void {
    // Going back asks `canDestroy`, so the guard must be released first.
    this.guard.release();
    MPageHandler.back();
  }

  private async scan(): Promise<void> {
    const code = await scanQrCode();
    // The page may be gone when the scan ends, and a scan without result must not wipe what was
    // typed.
    if (code && !this.scope.ended) this.form.setValue('qr-code', code);
  }
}

const storedLike = ({ code, vendor }: Values): QrCodeRecord | undefined =>
  SystemData.getQrCodes((stored) => stored.code === code && stored.vendor === vendor)[0];

/**
 * Gives the first problem only: with both fields empty it names the name. 40 and 500 characters
 * still pass, 41 and 501 don't.
 */
function problemOf({ name, code }: Values): Markup | null {
  if (!name || !code) return text('t_validate_empty', { '%': text(name ? 'qr-code' : 'name') });
  if (name.length > LONGEST_NAME) return text('name_too_long');
  return code.length > LONGEST_CODE ? text('validation_error_length_exceeded', text('qr-code')) : null;
}
