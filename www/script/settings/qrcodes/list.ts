/** The stored QR codes, by their names. */
import { SystemData } from '../../../modules/systemdata';
import type { QrCodeRecord } from '../../core/records';
import { View } from '../../core/view';
import { MSelectDlg } from '../../ui/dialogs';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { openScreen } from '../../ui/routes';
import { MEmptyListView, MListView } from '../../ui/widgets';

/** A list with more codes can be searched. */
const LONG_LIST = 10;
/**
 * The keys are the values of the selection dialog, so its callback can look up the route without a
 * case for each choice.
 */
const PAGES = { new: 'qr-archive-add', load: 'qr-archive-load' } as const;

export class MQrCodeArchiveView extends View {
  private place!: HTMLElement;

  render(container: HTMLElement): void {
    this.place = container;
    container.classList.add('own-names');
    this.draw();
  }
  /**
   * The form and the loading pages change the store while this page lies below them, so the list
   * is read afresh on return.
   */
  override onResume(): void {
    this.draw();
  }

  addSelection(): void {
    new MSelectDlg<keyof typeof PAGES>([
      { text: text('add_qr'), value: 'new' },
      { text: text('load_qr_codes'), value: 'load' },
    ])
      .setCallback((choice) => openScreen(PAGES[choice]))
      .show();
  }

  private draw(): void {
    const codes = SystemData.getQrCodes();
    // The container is used again for each drawing; without this, a second list would appear under
    // the first.
    this.place.replaceChildren();
    if (codes.length) this.drawList(codes);
    else this.drawEmpty();
  }

  /**
   * The search comes with the eleventh code; ten are shown without it.
   */
  private drawList(codes: QrCodeRecord[]): void {
    new MListView<{ text: string; code: QrCodeRecord }>()
      .setList(codes.map((code) => ({ text: code.name, code })))
      .setSearch(codes.length > LONG_LIST)
      .setAutoScroll(false)
      .setCallback(({ code }) => {
        // The search's keyboard would lie over the form.
        (document.activeElement as HTMLElement | null)?.blur();
        // Hands over the stored record with its index, by which the form overwrites or deletes it.
        openScreen('qr-archive-edit', code);
      })
      .render(this.place);
  }

  /**
   * Offers both ways to get a first code directly on the page, the same two that `addSelection`
   * offers in a dialog.
   */
  private drawEmpty(): void {
    new MEmptyListView()
      .setDescription(text('t_qr_archive_empty'))
      .setActionText(text('add_qr'))
      .setActionIcon('icons/add.png')
      .setCallback(() => openScreen(PAGES.new))
      .render(this.place);
    new MFormBuilder()
      .addInfo(text('t_info_store_qr_codes'))
      .addButton('load-qr-codes', text('load_qr_codes'), '', () => openScreen(PAGES.load))
      .appendTo(this.place);
  }
}
