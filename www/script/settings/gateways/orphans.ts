/** Devices that a gateway still knows and the app doesn't, so that they can be taken off it. */
import { devicemanager } from '../../../modules/gateway';
import type { GatewayError } from '../../core/gateway';
import { deletionConfirmed } from '../../devices/confirm';
import { showFor } from '../../services/joining';
import type { GatewayDevice } from '../../services/sync/records';
import { MConfirmDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MListView, picture } from '../../ui/widgets';
import { orphansOf } from './expert';
import { GatewayScreen } from './screen';

/**
 * Shows the devices that orphansOf finds for a gateway and removes the one the user picks. Loading
 * fills the devices field, from which the list is drawn, and then explains the screen in a dialog.
 * Picking a row asks for confirmation, has the gateway delete the device, and redraws the list
 * without it. After each wait the screen checks that it is still open before touching anything.
 */
const explanation = (): HTMLElement =>
  el('div', { class: 'dialog-reminder' }, picture('icons/help.png'), el('p', null, text('orphaned_devices_info')));
/**
 * Used for the row and for the confirmation, so that the user sees the same label in both.
 */
const nameOf = ({ type, adr }: GatewayDevice): string => `${type} (${adr})`;

export class MUxaOrphanedDevicesView extends GatewayScreen {
  private devices: GatewayDevice[] = [];

  protected draw(): void {
    void this.load();
  }
  private async load(): Promise<void> {
    const devices = await this.wait(() => orphansOf(this.record));
    if (this.scope.ended) return;
    // No list means that the gateway could not be read. An empty array passes this check and shows
    // the placeholder.
    if (!devices) {
      this.leave();
      return MNoty.warning(text('t_error_Gateway'));
    }
    this.devices = devices;
    this.drawList();
    showFor(this.scope, new MConfirmDlg({ body: explanation(), noCancel: true }));
  }

  private drawList(): void {
    // Emptied first, since the list is drawn again after each removal.
    this.content.replaceChildren();
    new MListView()
      .setList(this.devices.map((device) => ({ text: nameOf(device), device })))
      .setAutoScroll(false)
      .setPlaceholder(text('no_available_devices'))
      .setCallback(({ device }) => void this.askToRemove(device))
      .render(this.content);
  }

  private async askToRemove(device: GatewayDevice): Promise<void> {
    if (!(await deletionConfirmed(text('orphaned_devices_confirmation'), nameOf(device)))) return;
    const isRemoved = await this.wait(() => this.remove(device));
    if (this.scope.ended) return;
    if (!isRemoved) return MNoty.warning(text('t_error_remove_dev'));
    MNoty.info(text('unlearn_success'));
    // Compared by identity, and without asking the gateway for the list again.
    this.devices = this.devices.filter((known) => known !== device);
    this.drawList();
  }
  private async remove({ type = '', adr = '' }: GatewayDevice): Promise<boolean> {
    // The device's type decides which system deletes it. Without one, or without its delSensor,
    // nothing is sent and the removal counts as failed.
    const system = devicemanager.getSystem({ sys: 'uxa', type }, this.record.info);
    if (!system?.delSensor) return false;
    const error = await new Promise<GatewayError | null>((resolve) => system.delSensor?.(this.gateway, adr, resolve));
    const isGone = async (): Promise<boolean> => {
      // Reads the list anew after an error. Only a list that lacks this type and address proves
      // the removal; a failed read doesn't.
      const left = await orphansOf(this.record);
      return !!left && !left.some((one) => one.type === type && one.adr === adr);
    };
    // The answer may have got lost, or another phone was first.
    return !error || (await isGone());
  }
}
