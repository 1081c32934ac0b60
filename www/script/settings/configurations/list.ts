/** The configurations that the account keeps. */
import { SystemData } from '../../../modules/systemdata';
import { View } from '../../core/view';
import { listConfigurations } from '../../services/account/configurations';
import type { AppData } from '../../services/backup/app-data';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openOnce } from '../../ui/viewpage';
import { MEmptyListView, MListView } from '../../ui/widgets';
import { drawRetry } from '../retry';
import { MConfigurationsEditView } from './loading';

/**
 * Fetches the names of the saved configurations and shows them as a list, as an empty view, or as
 * a warning with a retry when fetching failed. It draws itself anew whenever a configuration is
 * added or deleted, so the pages that do so needn't know it. Tapping a name opens the page that
 * loads or deletes that configuration, and the callback, if there is one, is passed on to it. From
 * the empty view, saving a first configuration can be started.
 */
export class MConfigurationsListView extends View {
  private place!: HTMLElement;

  /** With a callback the chosen configuration is handed over, and nothing is stored. */
  constructor(private readonly chosen?: (data: AppData) => void) {
    super();
  }

  render(container: HTMLElement): void {
    this.place = container;
    container.classList.add('own-names');
    // The subscription is handed to the scope, which ties it to the life of this view. The events
    // are what brings the list up to date after a save or a deletion on a page above it.
    this.scope.add(MEvents.on(MEvents.CONFIG_ADDED, MEvents.CONFIG_DELETED, () => void this.draw()));
    void this.draw();
  }

  private async draw(): Promise<void> {
    this.place.replaceChildren();
    // A failure becomes null, which is kept apart from an empty array: null leads to the retry, []
    // to the empty view.
    const names = await busy(text('pleasewait'), () => listConfigurations().catch(() => null), this.place);
    if (this.scope.ended) return;
    // Cleared a second time because two events can start overlapping draws. Without this, the
    // later one would append its list below that of the earlier.
    this.place.replaceChildren();
    if (!names) {
      MNoty.warning(text('t_error_getting_configs'));
      drawRetry(this.place, () => void this.draw());
    } else if (names.length) this.drawNames(names);
    else this.drawEmpty();
  }

  private drawNames(names: string[]): void {
    new MListView()
      .setList(names.map((name) => ({ text: name })))
      .setAutoScroll(false)
      .setCallback(({ text: name }) => this.open(String(name)))
      .render(this.place);
  }
  /** Without a gateway there is nothing to save yet. */
  private drawEmpty(): void {
    const empty = new MEmptyListView().setDescription(text('t_no_configs_yet'));
    if (SystemData.getGateways().length) empty.setCallback(() => void saveFirst());
    empty.render(this.place);
  }

  private open(name: string): void {
    const view = new MConfigurationsEditView(this.chosen).setConfigName(name);
    openOnce({ id: 'edit-config', icon: 'settings/load-from-cloud.png', title: name, view });
  }
}

async function saveFirst(): Promise<void> {
  const view = new (await import('./saving')).MSaveConfigView();
  openOnce({ id: 'save-config', icon: 'settings/save-to-cloud.png', title: text('save_config'), view });
}
