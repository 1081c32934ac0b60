/** Sets how long a shutter takes from end to end. It then drives up once within that time. */
import { CommandHandler } from '../../../../modules/commandhandler';
import type { DeviceRecord } from '../../../core/records';
import { View } from '../../../core/view';
import { el } from '../../../ui/dom';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { MPageHandler } from '../../../ui/pages';
import { confirmed } from '../../confirm';
import { drawButtons } from '../../kit/buttons';
import { SettingsForm } from '../../settings/form';
import { numberIn } from '../../state-control';
import { driveOf } from '../shades';

/**
 * Lets the user enter a run time and drive the shutter meanwhile to measure it. The state 'rt'
 * fills the field through follow(), and `known` remembers what was filled in, so that later
 * reports don't overwrite typing and save() can tell a change from none. A new value is checked,
 * confirmed, sent as 'setRunTime' and followed by 'sync'; then the view closes.
 */
const FIELD = 'run-time';
/** In seconds; also what an actuator has that never told its own. */
const LONGEST = 200;

export class MEltakoBlindSetRunTimeView extends View {
  private readonly form: SettingsForm;
  /**
   * Starts as '', like the empty field, so the first report counts as untouched and is filled in.
   */
  private known = '';

  constructor(private readonly device: DeviceRecord) {
    super();
    this.form = new SettingsForm(device, this.scope, () => {});
  }

  render(root: HTMLElement): void {
    root.classList.add('device-settings');
    const { form } = this;
    const label = join(text('runtime'), ' (', text('seconds'), ` [1-${LONGEST}])`);
    form.builder.addInputText({ name: FIELD, label });
    form.follow('rt', (told) => {
      // Has to be compared before `known` changes. If 200 was filled in and the user typed 45, a
      // report of 60 updates `known` but leaves 45 standing.
      const isTyped = form.entered(FIELD) !== this.known;
      this.known = String(Number(told) > 0 ? told : LONGEST);
      if (!isTyped) form.builder.setValue(FIELD, this.known);
    });
    const buttons = el('div', { class: 'device-buttons wide' });
    drawButtons(buttons, driveOf(form.info).moves, (command) => void form.move(command));
    form.builder.addCustomElement(buttons).addButton('btn-runtime', text('save'), 'blue', () => void this.save());
    form.builder.appendTo(root);
  }

  private async save(): Promise<void> {
    const { form, device } = this;
    const typed = form.enteredNumber(FIELD);
    // An empty or unchanged field sends nothing and skips the question.
    if (!typed || typed === this.known) return this.leave();
    // An unreadable entry becomes 0 and fails the range check.
    const seconds = numberIn(typed) ?? 0;
    if (seconds < 1 || seconds > LONGEST) return MNoty.within(this).warning(text('t_validate_interval', 1, LONGEST));
    if (!(await confirmed(text('t_settings_eltako_set_runtime'), text('ok'), text('cancel')))) return;
    // 'sync' goes out after 'setRunTime' has succeeded. If either fails, the view stays open with
    // the entry.
    if (!(await form.send('setRunTime', String(seconds))) || !(await form.send('sync'))) return;
    CommandHandler.getStatesForDevice(device);
    this.leave();
  }
  private leave(): void {
    if (this.scope.ended) return;
    MNoty.success(text('t_save_setting_success', { '%setting%': text('runtime') }));
    MPageHandler.back();
  }
}
