/** Adds a Siegenia device by its address. The home gateway gets its login, which the app doesn't keep. */
import { succeeds } from '../../core/async';
import type { ToldDevice } from '../../core/records';
import { View } from '../../core/view';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import type { CatalogItem } from '../catalogs/items';
import { addressErrors } from '../kit/lan/address';
import { answerTo, handlerFor } from '../kit/lan/home';

export class MSiegeniaAddDeviceView extends View {
  private readonly form = new MFormBuilder();
  private readonly defaultName: string;

  constructor(
    private readonly room: number,
    private readonly item: CatalogItem,
  ) {
    super();
    // Used twice: as the field's first value, and again in add when the user has emptied the
    // field.
    this.defaultName = `${item.value} ${item.text}`;
  }

  render(root: HTMLElement): void {
    this.form
      .addText({ text: text('t_enter_siegenia_ip'), cssClasses: 'hub-hint' })
      .addInputText({ name: 'name', label: text('name'), value: this.defaultName })
      .addInputText({ name: 'ip', label: text('ip') })
      .addInputText({ name: 'user', label: text('user'), value: 'admin' })
      .addPasswordInput({ name: 'password', label: text('password') })
      .addButton('add-btn', text('add'), 'blue', () => void this.add())
      .appendTo(root);
  }

  private async add(): Promise<void> {
    // These fields are trimmed, so a name of spaces counts as empty. The password is read
    // separately further down and stays as typed, since spaces may belong to it.
    const [name = '', address = '', user] = ['name', 'ip', 'user'].map((field) => this.form.getValue(field).trim());
    const errors = addressErrors(address);
    // A wrong address ends here, before anything is sent, and the form keeps what was entered.
    if (errors.length) return MNoty.within(this).warnings(errors);
    const { category: type, subtype = null } = this.item;
    const login = { user, pwd: this.form.getValue('password') };
    const told = { mod: 'siegenia', name: name || this.defaultName, type, subtype, address, ...login };
    // succeeds turns the outcome of the registration into a yes or no, so a failure goes on to the
    // message below.
    const isAdded = await busy(null, () => succeeds(this.register(told, told.name)));
    // The user may have left the screen during the wait. Then neither a message nor the event may
    // follow, even if the device was added.
    if (this.scope.ended) return;
    if (!isAdded) return MNoty.about(this).error(text('request_error'));
    MNoty.succeeded(this);
    MEvents.trigger(MEvents.DEVICE_ADDED);
  }
  private register(told: ToldDevice, name: string): Promise<unknown> {
    // Has the same keys as the login in add, with undefined as their values. A further secret
    // field there needs its counterpart here, or it isn't among the things to forget.
    const forgotten = { user: undefined, pwd: undefined };
    return answerTo((done) => handlerFor('Siegenia').addDevice(name, this.room, told, done, forgotten));
  }
}
