/** The fan's name, and the lights by which one finds it among several. */
import { SystemData } from '../../../../modules/systemdata';
import { MEvents } from '../../../ui/events';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askFan } from '../fans';
import { IDENTIFY, nameError, readFanName } from '../name';
import { trueOnceDone } from '../view';
import { FanDeviceScreen } from './screen';

/**
 * Renames the fan and makes it show itself by its lights. The form opens with the name from the
 * app's record and takes the fan's own once that is read; a failed read leaves the first one
 * standing. Saving checks the trimmed name before anything is sent.
 */
export class MGealanDeviceNameView extends FanDeviceScreen {
  private readonly form = new MFormBuilder();

  protected draw(): void {
    this.form
      .addInputText({ name: 'name', label: text('name'), value: this.device.name })
      .addButton('save-btn', text('save'), 'blue', () => void this.saveName())
      .addButton('identify-btn', text('identify'), '', () => void this.identify())
      .appendTo(this.root);
    void this.load();
  }
  private async load(): Promise<void> {
    const name = await this.attempt('errorFanRead', () => readFanName(this.fan), null);
    if (name) this.form.setValue('name', name);
  }

  async identify(): Promise<void> {
    // The lamps screen saves these two in the record; until then the defaults of IDENTIFY are
    // sent.
    const { identify_rgb = IDENTIFY.colour, identify_duration = IDENTIFY.seconds } = this.device.info;
    await this.command('identify', [identify_rgb, identify_duration], null);
  }

  async saveName(): Promise<void> {
    const name = this.form.getValue('name').trim();
    if (!this.validateName(name)) return;
    if (await this.attempt(null, () => trueOnceDone(this.rename(name)), null)) MNoty.info(text('successChangeFanName'));
  }
  private async rename(name: string): Promise<void> {
    const { fan, device } = this;
    // The fan comes first: if it refuses, the lines below don't run, and the record keeps the old
    // name. The event follows once the record has the new one.
    await askFan(fan, 'changeName', name);
    device.name = name;
    SystemData.saveDevice(device);
    MEvents.trigger(MEvents.DEVICE_EDITED, device.index);
  }
  validateName(name: string): boolean {
    const error = nameError(name);
    if (error) MNoty.warning(error);
    return !error;
  }
}
