/** Gives a gateway another PIN, which locks it and arms its alarm. */
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { changePin, isPin } from './pin';
import { GatewayScreen } from './screen';

/**
 * Asks for the current and the new PIN and hands both to `changePin` once they have passed the
 * checks on the phone. Both must be filled in and of the right length, and they must differ; the
 * first check that fails shows its notice and ends the attempt before anything is sent. The
 * outcome is null or the key of a notice: null closes the screen, while a problem leaves it open
 * for another try.
 */
export class MPinSettingsView extends GatewayScreen {
  private readonly form = new MFormBuilder();

  /** `pagesBelow` are left as well when the PIN has been changed, such as the choice of the gateway. */
  constructor(
    record: GatewayRecord,
    private readonly pagesBelow = 0,
  ) {
    super(record);
  }

  protected draw(): void {
    const placeholder = text('required').toString();
    this.form
      .addHeading({ text: this.record.name })
      .addInfo(text('t_info_default_pin', CFG.alarm.defaultPin), undefined, true)
      .addPasswordInput({ name: 'pin_curr', label: text('pin_current'), type: 'number', placeholder })
      .addPasswordInput({ name: 'pin_new', label: text('pin_new'), type: 'number', placeholder })
      .addButton('save-pin-btn', text('save_pin'), 'blue', () => void this.save())
      .appendTo(this.content);
  }

  private async save(): Promise<void> {
    const [current, chosen] = ['pin_curr', 'pin_new'].map((name) => this.form.getValue(name)) as [string, string];
    for (const pin of [current, chosen]) {
      if (!pin) return MNoty.within(this).info(text('alarm_settings_pin_required'));
      if (!isPin(pin, this)) return;
    }
    if (current === chosen) return MNoty.within(this).info(text('t_info_matching_pins'));
    const problem = await this.wait(() => changePin(this.record, current, chosen));
    // `leave` does nothing when the user has already gone elsewhere, but the notice below is shown
    // in either case.
    if (!problem) this.leave(this.pagesBelow);
    if (problem) MNoty.info(text(problem));
    else MNoty.success(text('pin_change_success'));
  }
}
