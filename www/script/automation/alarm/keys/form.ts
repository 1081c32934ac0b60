/** One key: the device, the press that arms and the press that disarms. */
import type { DeviceRecord } from '../../../core/records';
import { confirmed } from '../../../devices/confirm';
import type { GatewayIds } from '../../../services/gateway-ids';
import { FramedScreen } from '../../../settings/gateways/screen';
import type { TextKey } from '../../../texts/keys';
import { MFormBuilder } from '../../../ui/forms';
import { Guard } from '../../../ui/guard';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { deviceText } from '../../editor/devices';
import { isMeant, referenceTo } from '../../model/references';
import { pressName } from '../../model/texts';
import type { Key } from './pair';
import { pressesOf } from './presses';

/**
 * The first item is the property of the key that a field changes, the others are the field's name
 * and its label.
 */
const PRESSES: [name: 'arming' | 'disarming', field: string, label: TextKey][] = [
  ['arming', 'activate-select', 'activate'],
  ['disarming', 'deactivate-select', 'deactivate'],
];

export class MAddAlarmKeyView extends FramedScreen {
  private key: Key;
  /**
   * Given as a function because another device puts a new object in the place of the key.
   */
  private readonly guard = new Guard(() => this.key);

  /** `save` gets null for a key that is to go. */
  constructor(
    private readonly ids: GatewayIds,
    key: Key,
    private readonly devices: DeviceRecord[],
    private readonly isStored: boolean,
    private readonly save: (key: Key | null) => Promise<void>,
  ) {
    super();
    // The form changes its key in place. With a copy, leaving without saving doesn't touch the
    // caller's.
    this.key = structuredClone(key);
  }
  override canDestroy = (): boolean => this.guard.mayLeave();

  /**
   * Begins the guard once. Redrawing for another device goes through drawForm alone, so that it
   * doesn't start the guard afresh.
   */
  protected draw(): void {
    this.drawForm();
    this.guard.begin();
  }

  private drawForm(): void {
    const { ids, devices, key } = this;
    // The key's device may be missing from the list. Then there are no presses to choose from, and
    // the entry for an unknown device stands first with an empty value.
    const device = devices.find((one) => isMeant(key.device, one, ids));
    const presses = device ? pressesOf(device, ids.primary) : [];
    const unknown = { value: '', text: MUI.text('unknown_device') };
    const form = new MFormBuilder().addSelect({
      name: 'key-select',
      label: text('alarm_key'),
      list: [...(device ? [] : [unknown]), ...devices.map((one) => ({ value: one.index, text: deviceText(one) }))],
      value: device?.index ?? '',
      // The entry for an unknown device matches no index, so choosing it changes nothing.
      callback: (index: number) => this.change(devices.find((one) => one.index === index)),
    });
    for (const [name, field, label] of PRESSES) {
      form.addSelect({
        name: field,
        label: text(label),
        list: presses.map(({ status }) => ({ value: status, text: pressName(status, device?.info) })),
        value: key[name]?.status,
        // Writes to the key that this form was drawn for. When another key takes its place, the
        // form is drawn again with it.
        callback: (status: string) => {
          key[name] = presses.find((press) => press.status === status);
        },
      });
    }
    form.addButton('save-btn', text('save'), 'blue', () => void this.finish());
    // A key that was never stored has nothing to delete.
    if (this.isStored) form.addButton('delete-btn', text('delete'), 'red', () => void this.remove());
    this.content.replaceChildren(form.build());
  }

  /** Another device has other presses. */
  private change(device?: DeviceRecord): void {
    // Choosing the same device again keeps the presses that were set.
    if (!device || isMeant(this.key.device, device, this.ids)) return;
    // Proposes the first press for arming and the second for disarming. A device with a single
    // press leaves disarming undefined, and finish then refuses to save.
    const [arming, disarming] = pressesOf(device, this.ids.primary);
    this.key = { device: referenceTo(device, this.ids)!, arming, disarming };
    this.drawForm();
  }

  private async finish(): Promise<void> {
    const { arming, disarming } = this.key;
    // One press would run both rules, and leave the alarm armed or not by chance.
    if (!arming || !disarming || arming.status === disarming.status)
      return MNoty.within(this).info(text('t_info_same_press'));
    await this.hand(this.key);
  }
  /**
   * Null goes to save only after the user has confirmed.
   */
  private async remove(): Promise<void> {
    if (await confirmed(text('t_warning_delete_device'))) await this.hand(null);
  }
  /**
   * Saving and deleting both end here. The guard is released first, so that it doesn't hold up
   * leaving, and the screen is left only after save is done.
   */
  private async hand(key: Key | null): Promise<void> {
    this.guard.release();
    await this.save(key);
    this.leave();
  }
}
