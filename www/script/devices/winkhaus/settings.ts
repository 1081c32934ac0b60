/** The settings of a door lock: its address and login, which the home gateway has to take first. */
import type { DeviceInfo } from '../../core/records';
import { Gone, Keeper, type Shelf, singleShelf } from '../../services/keeping';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { answerTo, handlerFor } from '../kit/lan/home';
import type { SettingsForm, SettingsRow } from '../kit/settings';
import { MSimpleSettingsView } from '../settings/simple';
import { handOverPassword } from './password';

/** As the home gateway keeps it. */
type Lock = Partial<Pick<DeviceInfo, 'mod' | 'type' | 'subtype' | 'uuid' | 'address' | 'user'>> & { name?: string };

const lockOf = ({ subtype, uuid }: DeviceInfo, access: Pick<Lock, 'address' | 'user' | 'name'>): Lock => ({
  mod: 'winkhaus',
  type: 'doorlock',
  subtype,
  uuid,
  ...access,
});

function keeperOf({ device, info }: SettingsForm): Keeper<Lock, Lock> {
  const { _sys, _uxa } = handlerFor('Winkhaus', info.gateway);
  const { id, address, user } = info;
  const shelf: Shelf<Lock> = {
    ...singleShelf<Lock>(_uxa, 'dev', String(id)),
    async write(_id, lock) {
      // Some gateways don't tell the user, and still want to know him.
      await answerTo((done) => _sys.updateDevice?.(_uxa, { user, ...lock, id }, done));
      return String(id);
    },
  };
  const lock = lockOf(info, { address, user, name: device.name });
  const marksOf = ({ uuid, address }: Lock) => [uuid, address];
  return new Keeper<Lock, Lock>(shelf, String(id), lock, { partsOf: (parts) => parts, marksOf, names: {} });
}

/** Other phones change the lock's record too: only what was changed here is written. */
function access(): SettingsRow {
  let keeper: Keeper<Lock, Lock> | undefined;
  return {
    fields: ({ builder, info }) =>
      void builder
        .addInputText({ name: 'ip', label: text('ip_address'), value: info.address })
        .addInputText({ name: 'user', label: text('user'), value: info.user as string })
        .addPasswordInput({ name: 'password', label: text('password'), placeholder: '******' }),
    async send(form) {
      const [address, user, name] = ['ip', 'user', 'name'].map((field) => form.entered(field));
      const failure = await busy(null, async () => {
        keeper ??= keeperOf(form);
        await keeper.save(lockOf(form.info, { address, user, name }));
      }).then(
        () => null,
        (error) => (error instanceof Gone ? 't_gone' : 'request_error'),
      );
      if (failure && !form.scope.ended) MNoty.error(text(failure));
      return !failure;
    },
    take(info, form) {
      info.address = form.entered('ip');
      info.user = form.entered('user');
    },
    stored(form) {
      const password = form.builder.getValue('password');
      if (password) void handOverPassword(form.info, password);
    },
  };
}

export class MWinkhausSettingsView extends MSimpleSettingsView {
  protected override readonly rows = [access()];
}
