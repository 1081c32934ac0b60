/** Sets how long a blind's motor runs to turn the slats by one step. The gateway keeps the times. */
import { Systems } from '../../../../modules/gateway';
import type { DeviceRecord } from '../../../core/records';
import { View } from '../../../core/view';
import type { TextKey } from '../../../texts/keys';
import { join, text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { busy } from '../../../ui/overlay';
import { MPageHandler } from '../../../ui/pages';
import { SettingsForm } from '../../settings/form';
import { numberIn } from '../../state-control';

/**
 * Loads a blind's two step times from its gateway, lets the user edit them and writes both back.
 * The form is drawn after load() has resolved, and save() reads the fields by the names in FIELDS,
 * which thus ties each stored time to its input. The view's scope is shared with the form and is
 * checked after each wait, so that a view already left neither draws nor navigates.
 */
interface Times {
  stepUp?: number;
  stepDown?: number;
}
type Fields = readonly [time: keyof Times, name: string, label: TextKey][];

const FIELDS: Fields = [
  ['stepUp', 'lamella-step-up-time', 'step_up_time'],
  ['stepDown', 'lamella-step-down-time', 'step_down_time'],
];
/** In milliseconds. */
const [SHORTEST, LONGEST, USUAL] = [100, 2000, 1000];

export class MEltakoLamellaPositionSettingsView extends View {
  private readonly form: SettingsForm;

  constructor(device: DeviceRecord) {
    super();
    this.form = new SettingsForm(device, this.scope, () => {});
  }

  render(root: HTMLElement): void {
    root.classList.add('device-settings');
    // The fields need the loaded times as their first values, hence drawing waits. If the view is
    // closed before that, nothing is added to `root`.
    void busy(null, () => this.load()).then((times) => {
      if (!this.scope.ended) this.renderForm(root, times);
    });
  }
  private renderForm(root: HTMLElement, times: Times): void {
    const { builder } = this.form;
    for (const [time, name, label] of FIELDS) {
      const range = join(text(label), ' (', text('milliseconds'), ` [${SHORTEST}-${LONGEST}])`);
      // `||` and not `??`: a stored 0 is as good as no time and also shows the usual 1000.
      builder.addInputText({ name, label: range, value: String(times[time] || USUAL) });
    }
    builder.addButton('save-btn', text('save'), 'blue', () => void this.save()).appendTo(root);
  }

  private load(): Promise<Times> {
    const { uxa, info } = this.form;
    return new Promise((resolve) => {
      // Resolves with no times, so the form still appears, with 1000 in both fields.
      if (!uxa) return resolve({});
      Systems.ENOCEAN?.getConfig(uxa, info, (error: unknown, reply: unknown) => {
        if (error && !this.scope.ended) MNoty.warning(text('t_error_getting_device_settings'));
        // The reply may be one object or an array of them; flat() evens this out and the first is
        // used. After an error without a reply, the empty object leads to the usual times.
        const [settings] = [reply ?? {}].flat() as { lamella?: Times }[];
        resolve(settings?.lamella ?? {});
      });
    });
  }

  private async save(): Promise<void> {
    const { uxa, info } = this.form;
    // What can't be read as a number becomes 0, which lies below 100 and is refused with the rest.
    const times = FIELDS.map(([time, name]) => [time, numberIn(this.form.entered(name)) ?? 0] as const);
    if (times.some(([, value]) => value < SHORTEST || value > LONGEST))
      return MNoty.within(this).warning(text('t_blindtime_numbers_only'));
    // Cut to whole milliseconds after the range check: 100.5 passes and goes out as 100, still in
    // range.
    const lamella = Object.fromEntries(times.map(([time, value]) => [time, Math.trunc(value)]));
    const error = await busy(
      null,
      () =>
        new Promise((resolve) => {
          if (uxa) Systems.ENOCEAN?.setConfig(uxa, { adr: info.address, lamella }, resolve);
          else resolve(null);
        }),
    );
    if (this.scope.ended) return;
    if (error) MNoty.warning(text('t_error_set_step_up_time'));
    else MNoty.success(text('t_save_setting_success', { '%setting%': text('lamella-position') }));
    // Reached after an error too; it is values out of range that keep the form open.
    MPageHandler.back();
  }
}
