/** Tries an Internorm blind out, and stores its favourite position. */
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { addSettings } from '../kit/settings';

addSettings({
  place: 'above room',
  // The type is compared as the word `01`, so a number 1 would not match. A device that is still
  // being added does not get these buttons.
  when: ({ type, deviceType }, { isNew }) => !isNew && type === 'IN' && deviceType === '01',
  fields(form) {
    const button = (id: string, caption: Parameters<typeof text>[0], run: () => void): void =>
      void form.builder.addButton(id, text(caption), '', run);
    form.builder.addText({ text: text('test_device') });
    button('move-up', 'action_moveup', () => void form.move('moveUp'));
    button('move-down', 'action_movedown', () => void form.move('moveDown'));
    button('stop', 'action_stop', () => void form.move('stop'));
    button('i-position', 'blind_save_pos_itec', async () => {
      // Success is told only when `send` yields a truthy result. The detail screen's `gotoP` uses
      // the same number 1.
      if (await form.send('saveP', 1)) MNoty.success(text('blind_save_pos_itec_success'));
    });
  },
});
