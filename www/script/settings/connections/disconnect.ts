/** Disconnects the account from one outside cloud. */
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { MCloudConnection } from '../../services/cloud';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { disconnect, readHosts } from './clouds';

export class MDeleteCloudConnectionView extends View {
  constructor(private readonly type: string) {
    super();
  }

  render(root: HTMLElement): void {
    new MFormBuilder()
      .addInfo(text('delete_cloud_conn_desc'), undefined, true)
      .addButton('delete-btn', text('delete'), 'red', () => void this.ask())
      .appendTo(root);
  }

  /**
   * Without the hosts nothing is sent: the user gets a warning and stays on the page. Otherwise
   * `disconnect` resolves with any answer, and the list is told to read the connections again.
   */
  private async ask(): Promise<void> {
    const isSure = await confirmed(text('cloud_conn_delete_confirm'), text('yes'), text('no'), { deletes: true });
    // The user may have left the page while the question was open.
    if (!isSure || this.scope.ended) return;
    const isAsked = await busy(null, async () => {
      const hosts = await readHosts();
      if (hosts) await disconnect(new MCloudConnection(this.type, hosts[this.type]?.domain));
      return !!hosts;
    });
    if (!isAsked) return void (this.scope.ended || MNoty.warning(text('t_error_getting_cloud_connection')));
    // Whether it has worked, the list shows.
    MEvents.trigger(MEvents.CLOUD_CONNECTION_DELETED);
    // The event above goes out even when this page has gone, since the list may still be there.
    // Going back then would close whatever page the user has moved on to.
    if (!this.scope.ended) MPageHandler.back();
  }
}
