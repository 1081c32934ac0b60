/** Shows a shading actuator where its ends are: the user drives it there with five buttons, and saves. */

import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { MViewDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { type ButtonLine, drawButtons, stepButton } from '../kit/buttons';
import type { SettingsForm } from '../settings/form';
import { driveDevice, tellDevice } from './configuration';

export type End = 'top' | 'bottom' | 'lamella';

const ENDS: Record<End, readonly [command: string, title: TextKey]> = {
  top: ['calibrationStart100', 't_hmip_shading_top_pos'],
  bottom: ['calibrationStart0', 't_hmip_shading_bottom_pos'],
  lamella: ['calibrationOpen', 't_hmip_shading_lamella'],
};
const DRIVES: readonly ButtonLine[] = [
  stepButton('btn_up', 'calibrationStepUp'),
  stepButton('btn_stepup', 'calibrationStepUp1'),
  ['btn_stop', 'calibrationStop'],
  stepButton('btn_stepdown', 'calibrationStepDown1'),
  stepButton('btn_down', 'calibrationStepDown'),
];

export class MHmIPShadingBasicControlView extends View {
  constructor(private readonly form: SettingsForm) {
    super();
  }
  render(container: HTMLElement): void {
    const row = el('div', { class: 'device-buttons shade-drives' });
    container.append(row);
    drawButtons(row, DRIVES, async (command) => {
      const [error] = await driveDevice(this.form, command);
      if (error) MNoty.warning(text('request_error'));
    });
  }
}

export async function adjustEnd(form: SettingsForm, end: End): Promise<void> {
  const [command, title] = ENDS[end];
  const [error] = await tellDevice(form, command);
  if (form.scope.ended) return error ? undefined : abort(form);
  if (error) MNoty.warning(text('t_could_not_start_calibration'));
  else openDialog(form, text(title));
}

/** The device stays in its calibration until it is told that it is over, so every way out tells it. */
function openDialog(form: SettingsForm, title: Markup): void {
  let isSaved = false;
  const control = new MHmIPShadingBasicControlView(form);
  const dialog = new MViewDlg(control)
    .setTitle(title)
    .setOkText(text('save'))
    .showCancel(true)
    .setCallback(() => {
      isSaved = true;
      void save(form);
    })
    .show();
  form.scope.onEnd(() => dialog.hide());
  // "Cancel", a tap beside the dialog, the back key.
  control.scope.onEnd(() => {
    if (!isSaved) void abort(form);
  });
}

async function save(form: SettingsForm): Promise<void> {
  const [error] = await tellDevice(form, 'calibrationFinish');
  if (error) MNoty.warning(text('t_could_not_save_calibration'));
  else MNoty.success(text('t_calibration_success'));
}
async function abort(form: SettingsForm): Promise<void> {
  const [error] = await tellDevice(form, 'calibrationAbort');
  if (error) MNoty.warning(text('t_could_not_abort_calibration'));
  else MNoty.success(text('t_calibration_abort_success'));
}
