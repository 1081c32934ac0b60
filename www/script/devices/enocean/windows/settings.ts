/** Settings of the window handles of Hoppe and Siegenia. */
import { isKnown } from '../../../core/records';
import { ask } from '../../../services/gateway';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { buttonRow, infoRow } from '../../kit/settings';
import { MSimpleSettingsView } from '../../settings/simple';
import { isTrue } from '../../state-control';
import { liveSwitch, radioLevel } from '../setting-rows';

/** Whether the handle and its gateway authenticate each other. */
const authentication = liveSwitch({
  name: 'authentication',
  // Shows "on" while the value is unknown. Once it is known, it has to be true for `isTrue` or be
  // the word "on".
  read: (form, show) => form.follow('auth', (value) => show(!isKnown(value) || isTrue(value) || value === 'on')),
  async write({ uxa, info }, isOn) {
    if (!uxa) return null;
    const data = { cmd: isOn ? 'authenticate' : 'deauthenticate' };
    // The error of the answer is handed back as the result, not thrown; `failure` and `success`
    // hold the texts for the two outcomes.
    const [error] = await ask(uxa, 'SendGenericCmd', { id: info.sid, data }, { method: 'POST' });
    return error;
  },
  failure: ['error', 'request_error'],
  success: () => text('t_save_setting_success', { '%setting%': text('authentication') }),
});

export class MEFenstergriffSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [radioLevel(' %'), authentication];
}

export class MSecoSignalSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [
    radioLevel(),
    infoRow({
      label: 'alarm',
      of: 'alarm',
      // Three outcomes: "alarm", any other known value as no alarm, and a question mark for an
      // unknown one, so that silence isn't mistaken for the all-clear.
      write: (value) => (isKnown(value) ? text(value === 'alarm' ? 'alarm' : 'no_alarm') : '?'),
    }),
    buttonRow({
      id: 'reset-alarm-btn',
      label: 'reset_alarm',
      // The notice waits for the gateway: success is told only after `exec` has resolved to
      // something truthy, otherwise the error text appears.
      run: async (form) => {
        if (await form.exec('resetAlarm')) MNoty.success(text('t_reset_alarm'));
        else MNoty.error(text('request_error'));
      },
    }),
  ];
}
