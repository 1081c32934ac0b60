/** Buttons that try out an Internorm blind from its settings, and store its favourite position. */
import type { DeviceCommand, DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import type { TextKey } from '../../texts/keys';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MStateControl, warnUnreachable } from '../state-control';

/**
 * The loop below adds the buttons to the form in this order.
 */
const BUTTONS: [id: string, caption: TextKey, command: DeviceCommand][] = [
  ['move-up', 'action_moveup', { value: 'moveUp' }],
  ['move-down', 'action_movedown', { value: 'moveDown' }],
  ['stop', 'action_stop', { value: 'stop' }],
];

export function addInternormTest(form: MFormBuilder, device: DeviceRecord, scope: Scope): void {
  // All four buttons share this control, so a failed command from any of them ends in the same
  // warning, which is dropped once the scope has ended.
  const states = new MStateControl(device, () => scope.ended || warnUnreachable(device));
  form.addText({ text: text('test_device') });
  for (const [id, caption, command] of BUTTONS) {
    // No success callback is passed here, so only a failure is reported.
    form.addButton(id, text(caption), '', () => states.exec(command));
  }
  const onSaved = scope.guard(() => MNoty.success(text('blind_save_pos_itec_success')));
  // Unlike the three moves, this command gets a success callback, so the user is told when it has
  // gone through.
  form.addButton('i-position', text('blind_save_pos_itec'), '', () => states.exec({ value: 'saveP', ext: 1 }, onSaved));
}
