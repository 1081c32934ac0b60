/** How long a switch stays on by itself. */
import { join, text } from '../../../ui/markup';
import type { SettingsRow } from '../../kit/settings';

/** In seconds; the gateway keeps tenths of them in 16 bits. */
const LONGEST = 6553;

export const onForTime: SettingsRow = {
  when: ({ data = '', br }) =>
    ['eltako_fsr14', 'eltako_fsr71'].includes(data) || (data === 'eltako_tf_switch' && br === '62'),
  fields({ builder, info }) {
    const label = join(text('onFor'), ' (', text('seconds'), ')');
    builder.addInputText({ name: 'onForTime', label, value: String(info._onForTime ?? '0') });
  },
  check(form) {
    const typed = form.entered('onForTime');
    const isRight = /^\d*$/.test(typed) && Number(typed) <= LONGEST;
    return isRight ? [] : [text('t_enter_valid_numbers', 0, LONGEST)];
  },
  take(info, form) {
    const typed = form.entered('onForTime');
    if (typed) info._onForTime = typed;
  },
};
