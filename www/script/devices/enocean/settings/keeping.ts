/** Settings of which the device keeps one itself: that goes to it before the rest of the form is looked at. */
import { CommandHandler } from '../../../../modules/commandhandler';
import { MNoty } from '../../../ui/noty';
import type { SettingsRow } from '../../kit/settings';
import { MSimpleSettingsView } from '../../settings/simple';

export abstract class KeepingSettingsView extends MSimpleSettingsView {
  protected abstract readonly kept: SettingsRow;

  protected override async _save(): Promise<void> {
    const { form, _device: device } = this;
    const { when, check, send } = this.kept;
    if (!when || when(device.info, form)) {
      const errors = check?.(form) ?? [];
      if (errors.length) return MNoty.within(this).warnings(errors);
      if (!(await send?.(form))) return;
      CommandHandler.getStatesForDevice(device);
    }
    await super._save();
  }
}
/** The row as the form has it: it is checked and sent apart from the others. */
export const keptRow = ({ when, fields }: SettingsRow): SettingsRow => ({ when, fields });
