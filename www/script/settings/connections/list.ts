/** The clouds that the account is connected to. The list lives in the maker's cloud: it is read anew each time. */
import { CFG } from '../../core/config';
import type { Scope } from '../../core/scope';
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { openScreen } from '../../ui/routes';
import { MUtils } from '../../ui/utils';
import { openOnce } from '../../ui/viewpage';
import { MEmptyListView, MListView } from '../../ui/widgets';
import { drawRetry } from '../retry';
import { type Cloud, cloudOf, connectionsTo, type FoundClouds, readHosts } from './clouds';
import { MDeleteCloudConnectionView } from './disconnect';

/**
 * Each drawing starts from nothing: `draw` empties the page, `read` asks the clouds, and the
 * result decides between list, retry and empty view. The two events lead to the same `draw` and
 * differ only in the hint.
 */
export class MCloudConnectionsView extends View {
  private root!: HTMLElement;
  /** Ends when a newer one begins: the last one draws. */
  private loading?: Scope;

  render(root: HTMLElement): void {
    this.root = root;
    root.classList.add('cloud-connections');
    // The subscription is handed to the scope of the view, so that it doesn't outlive the page.
    const on = (name: string, isAdded: boolean): unknown => this.scope.add(MEvents.on(name, () => this.draw(isAdded)));
    on(MEvents.CLOUD_CONNECTION_ADDED, true);
    on(MEvents.CLOUD_CONNECTION_DELETED, false);
    void this.draw(false);
  }

  private async draw(isAdded: boolean): Promise<void> {
    // Two drawings can overlap, for example when an event comes in during the first load. The
    // older scope ends before the new one is stored, so the older `draw` returns after its wait
    // and adds nothing to the page.
    this.loading?.end();
    const loading = this.scope.child();
    this.loading = loading;
    this.root.replaceChildren();
    // Only this page waits: the user may be on another one by now.
    const { clouds, hasFailed } = await busy(text('cloud_conn_load'), () => read(loading), this.root);
    if (loading.ended) return;
    // Clouds that were found are listed even if another one failed. An empty result counts as "no
    // connections" only when nothing failed; otherwise the user can retry, and `isAdded` is passed
    // on so that the hint isn't lost.
    if (clouds.length) this.drawList(clouds);
    else if (hasFailed) drawRetry(this.root, () => void this.draw(isAdded));
    else this.drawEmpty();
    if (isAdded) {
      const hint = MUtils.replaceAppName(MUI.text('cloud_conn_added_hint'));
      this.root.append(el('p', { class: 'hint' }, hint));
    }
    if (hasFailed) MNoty.warning(text('t_error_getting_cloud_connection'));
  }

  private drawList(clouds: Cloud[]): void {
    new MListView<Cloud>().setList(clouds).setAutoScroll(false).setCallback(openCloud).render(this.root);
  }
  private drawEmpty(): void {
    new MEmptyListView()
      .setTitle(text('cloud_connections'))
      .setDescription(text('no_cloud_connections'))
      .setActionText(text('add'))
      .setCallback(() => openScreen('add-cloud-connection'))
      .render(this.root);
  }
}

function openCloud({ type, text: title }: Cloud): void {
  const view = new MDeleteCloudConnectionView(type);
  openOnce({ id: 'delete-cloud-connection', view, icon: 'settings/cloud.png', title });
}

/** One cloud after another; those that can't be asked are missing. */
async function read(loading: Scope): Promise<FoundClouds> {
  const hosts = await readHosts();
  if (!hosts) return { clouds: [], hasFailed: true };
  const connected: FoundClouds = { clouds: [], hasFailed: false };
  // The clouds are asked in turn, which keeps the order of the configuration.
  for (const { type } of CFG.cloudConnections) {
    // A newer load has begun. What was gathered so far may be incomplete, but `draw` checks the
    // same scope and drops it.
    if (loading.ended) break;
    const connections = await connectionsTo(type, hosts);
    // Null means unknown and an empty array means not connected. If one cloud gives null, the next
    // `[]` and a third one entry, the result is that third cloud with `hasFailed` set.
    if (!connections) connected.hasFailed = true;
    else if (connections.length) connected.clouds.push(cloudOf(type));
  }
  return connected;
}
