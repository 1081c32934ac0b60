/** Takes QR codes out of a configuration that the account keeps, and leaves all else of it there. */
import { SystemData } from '../../../modules/systemdata';
import type { QrCodeRecord } from '../../core/records';
import { View } from '../../core/view';
import { listConfigurations, readConfiguration } from '../../services/account/configurations';
import { decrypted } from '../../services/backup/app-data';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MEmptyListView, MListView } from '../../ui/widgets';

/**
 * Leads from the account's configurations to the QR codes in one of them. The base class keeps the
 * container and starts the drawing, and the subclasses fetch through `need`, which turns a failure
 * into null, a step back and a warning. The first page lists the names and opens the second with
 * the chosen one. That page fetches the encrypted devices part before it asks for the password,
 * then decrypts it and adds the codes to `SystemData`.
 */
abstract class LoadingView extends View {
  protected place!: HTMLElement;

  render(container: HTMLElement): void {
    this.place = container;
    container.classList.add('own-names');
    void this.draw();
  }
  protected abstract draw(): Promise<void>;

  /** Without what it needs the page goes, and says why. */
  protected async need<T>(work: () => Promise<T>): Promise<T | null> {
    const found = await busy(text('pleasewait'), () => work().catch(() => null), this.place);
    // A page that ended meanwhile gets null without a step back or a warning, as the user has
    // already left it.
    if (this.scope.ended || found !== null) return this.scope.ended ? null : found;
    MPageHandler.back();
    MNoty.warning(text('t_error_getting_configs'));
    return null;
  }
}

export class MLoadQrCodesConfigView extends LoadingView {
  protected async draw(): Promise<void> {
    const names = await this.need(listConfigurations);
    // Stops only after a failure: an empty array is truthy and goes on to the text for an account
    // without configurations.
    if (!names) return;
    this.place.replaceChildren();
    if (!names.length) return new MEmptyListView().setDescription(text('t_no_configs_yet')).render(this.place);
    new MListView()
      .setList(names.map((name) => ({ text: name })))
      .setAutoScroll(false)
      .setCallback(({ text: name }) => openScreen('load-qr-code-config', String(name)))
      .render(this.place);
  }
}

export class MLoadQrCodesView extends LoadingView {
  private readonly form = new MFormBuilder();

  constructor(private readonly name: string) {
    super();
  }

  protected async draw(): Promise<void> {
    const encrypted = await this.need(() => readConfiguration(this.name, 'devices'));
    if (!encrypted) return;
    // The fetched text stays in this closure, so another try after a wrong password doesn't fetch
    // it again.
    const load = (): void => void this.load(encrypted);
    const modes = [
      { value: 'extend', name: text('extend') },
      { value: 'replace', name: text('replace') },
    ];
    this.place.replaceChildren();
    this.form
      .addInfo(text('t_load_qr_codes_from_config', this.name), undefined, true)
      .addPasswordInput({
        name: 'pw',
        label: text('password'),
        placeholder: text('required').toString(),
        required: true,
        enterCb: load,
      })
      .addRadioGroup('extend-mode', '', 'extend', modes)
      .addButton('load', text('load'), 'blue', load)
      .appendTo(this.place);
  }

  private async load(encrypted: string): Promise<void> {
    const typed = this.form.getValue('pw');
    if (!typed) return MNoty.within(this).warning(text('t_error_password'));
    // Blanks around it were not used when the configuration was saved.
    const found = await busy(null, () => decrypted(encrypted, typed.trim()));
    if (this.scope.ended) return;
    // Returns before anything in the store is touched and leaves the page open for another
    // password.
    if ('problem' in found) return MNoty.warning(text(found.problem));
    const codes = codesIn(found.content);
    if (codes.length) {
      // Old codes go only once the configuration is decrypted and has proved to hold at least one
      // code, so a failed load can't empty the archive.
      if (this.form.getValue('extend-mode') === 'replace') SystemData.deleteQrCodes(() => true);
      // The index belongs to the archive the code came from, so it is left out and the code is
      // added as a new one.
      for (const { index: _index, ...code } of codes) SystemData.addQrCode(code);
      MNoty.success(text('t_suc_load_qr_code'));
    } else MNoty.info(text('t_info_no_qrcodes', this.name));
    // Passes over the list of configurations too and ends on the page from which that list was
    // opened, also when no codes were found.
    MPageHandler.back(1);
  }
}

/** Configurations of the older form are the home itself. */
function codesIn(content: unknown): QrCodeRecord[] {
  const { qrcodes, system } = content as { qrcodes?: unknown; system?: { qrcodes?: unknown } };
  const isCode = (entry: Partial<QrCodeRecord> | null): boolean =>
    [entry?.name, entry?.vendor, entry?.code].every((value) => typeof value === 'string');
  // Drops entries in which name, vendor or code is no string: of Fan with all three and an entry
  // with only the name 4, Fan remains.
  const lists = [qrcodes, system?.qrcodes].map((list) => (Array.isArray(list) ? list.filter(isCode) : []));
  // The top-level list wins if it has a usable entry; otherwise the one under `system` counts. The
  // two are not merged.
  return lists.find((list) => list.length) ?? [];
}
