/** The phones that get the account's push messages. This one is added with a tap. */
import type { RequestFailure } from '../../core/operations';
import { View } from '../../core/view';
import { MAccountHandler } from '../../services/account';
import { MPushHandler, type PushDevice } from '../../services/account/push';
import { MEvents } from '../../ui/events';
import { join, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openOnce } from '../../ui/viewpage';
import { MButtonView, MEmptyListView, MListView } from '../../ui/widgets';
import { reasonIn } from '../account/failure';
import { drawRetry } from '../retry';
import { MPushDevicesEditView } from './edit';
import { freeName, heardInTime, listEndpoints, type PushToken, pushToken, registerPhone, titleOf } from './endpoints';

export class MPushDevicesListView extends View {
  private place!: HTMLElement;
  private endpoints: PushDevice[] = [];

  render(container: HTMLElement): void {
    this.place = container;
    container.classList.add('own-names');
    this.scope.add(MEvents.on(MEvents.PUSH_DEVICE_ADDED, MEvents.PUSH_DEVICE_DELETED, () => void this.draw()));
    void this.draw();
  }

  private async draw(): Promise<void> {
    const failed = (failure: RequestFailure): null => {
      if (!this.scope.ended) MNoty.warning(reasonIn(failure, text('t_error_getting_configs')));
      return null;
    };
    this.place.replaceChildren();
    const endpoints = await busy(text('pleasewait'), () => listEndpoints().catch(failed), this.place);
    if (this.scope.ended) return;
    this.place.replaceChildren();
    if (!endpoints) return drawRetry(this.place, () => void this.draw());
    // The one that was added last stands first.
    this.endpoints = endpoints.reverse();
    if (endpoints.length) {
      new MListView<{ text: string; value: PushDevice }>()
        .setList(this.endpoints.map((value) => ({ text: titleOf(value), value })))
        .setAutoScroll(false)
        .setCallback(({ value }) => this.open(value))
        .render(this.place);
    } else new MEmptyListView().setDescription(text('t_no_push_devices_yet')).render(this.place);
    new MButtonView()
      .setId('save')
      .setText(text('save_device'))
      .setType('wide blue')
      .setCallback(() => void this.saveDevice())
      .render(this.place);
  }

  private open(endpoint: PushDevice): void {
    const view = new MPushDevicesEditView(endpoint.name)
      .setDeviceId(endpoint.id)
      .setUUID(endpoint.uuid)
      .setDevices(this.endpoints);
    openOnce({ id: 'edit-config', icon: 'settings/pushdevices.png', title: titleOf(endpoint), view });
  }

  /** A token that comes late still registers this phone, for the account that has asked; the user has his hands free by then. */
  private async saveDevice(): Promise<void> {
    const token = pushToken();
    const { getAuth } = new MAccountHandler();
    const asked = getAuth();
    const saving = token.then((found) => (getAuth() === asked ? registerThis(found, this.endpoints) : null));
    void saving.then((saved) => saved && this.add(saved));
    const isLate = await busy(text('save'), async () => {
      if ((await heardInTime(token)) === null) return true;
      await saving;
      return false;
    });
    if (isLate) MNoty.error(join(text('t_error_saving_push_device'), ': ', text('timeout')));
  }

  private add(saved: PushDevice): void {
    MPushHandler.keepUuid(saved);
    this.endpoints = [saved, ...this.endpoints.filter(({ pushid }) => pushid !== saved.pushid)];
    if (!this.scope.ended && MPageHandler.current()?.view.contains(this.place)) this.open(saved);
    MEvents.trigger(MEvents.PUSH_DEVICE_ADDED, saved.pushid);
  }
}

/** Nothing when it failed: the user has been told. */
async function registerThis({ error, token }: PushToken, listed: PushDevice[]): Promise<PushDevice | null> {
  if (error) MNoty.warning(`error is ${error}`);
  else if (!token) MNoty.info('no token found and no error');
  else {
    const saved = await registerOnce(token, listed).catch(() => null);
    if (saved) return saved;
    MNoty.error(text('t_error_saving_push_device'), false);
  }
  return null;
}

/** The answer may get lost, to this attempt or to an earlier one: twice registered, the phone would get each message twice. */
async function registerOnce(pushid: string, listed: PushDevice[]): Promise<PushDevice | undefined> {
  const isThis = (endpoint: PushDevice): boolean => endpoint.pushid === pushid;
  const present = await listEndpoints().catch(() => listed);
  const name = freeName(present);
  const registered = async (): Promise<PushDevice> => ({ ...(await registerPhone(name, pushid)), name, pushid });
  return present.find(isThis) ?? registered().catch(async () => (await listEndpoints()).find(isThis));
}
