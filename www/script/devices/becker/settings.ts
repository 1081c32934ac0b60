/** The master remote of a Becker actuator makes it forget the gateway: the user has to press its key first. */
import { text } from '../../ui/markup';
import { addSettings } from '../kit/settings';

addSettings({
  when: ({ type }) => type === 'BK',
  hint: ({ data = '' }) => text('t_delete_bk_device_hint', text(data)),
});
