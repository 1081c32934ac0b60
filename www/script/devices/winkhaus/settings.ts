/** The settings of a door lock: its address and login, which the home gateway has to take first. */
import type { DeviceInfo } from '../../core/records';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { addressErrors } from '../kit/lan/address';
import { answerTo, handlerFor, succeeds } from '../kit/lan/home';
import type { SettingsForm, SettingsRow } from '../kit/settings';
import { MSimpleSettingsView } from '../settings/simple';
import { handOver } from './password';

const access: SettingsRow = {
  fields: ({ builder, info }) =>
    void builder
      .addInputText({ name: 'ip', label: text('ip_address'), value: info.address })
      .addInputText({ name: 'user', label: text('user'), value: info.user as string })
      .addPasswordInput({ name: 'password', label: text('password'), placeholder: '******' }),
  check: (form) => addressErrors(form.entered('ip')),
  async send(form) {
    const isTaken = await busy(null, () => succeeds(updated(form)));
    if (!isTaken && !form.scope.ended) MNoty.error(text('request_error'));
    return isTaken;
  },
  take(info, form) {
    info.address = form.entered('ip');
    info.user = form.entered('user');
  },
  stored(form) {
    const password = form.builder.getValue('password');
    if (password) void handOver(form.info, password);
  },
};

function updated(form: SettingsForm): Promise<unknown> {
  const { id, subtype, uuid, gateway } = form.info;
  const [address, user, name] = ['ip', 'user', 'name'].map((field) => form.entered(field));
  const told = { id, mod: 'winkhaus', address, type: 'doorlock', subtype, uuid, user, name } as unknown as DeviceInfo;
  return answerTo((done) => {
    const { _sys, _uxa } = handlerFor('Winkhaus', gateway);
    _sys.updateDevice?.(_uxa, told, done);
  });
}

export class MWinkhausSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [access];
}
