/** Adds a door lock: found on the LAN, asked whether it takes the password, and handed to the home gateway. */
import { isUnproven } from '../../../modules/lan/peer';
import { askLock, discoverWithTimeout, type FoundLock, LockRefusal } from '../../../modules/lan/winkhaus';
import { SystemData } from '../../../modules/systemdata';
import { inTime } from '../../core/async';
import { asAnything, asName, optional, type Reader, recordOf } from '../../core/readers';
import { View } from '../../core/view';
import { fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { settle } from '../../ui/settle';
import { MListView } from '../../ui/widgets';
import { offerHelp } from '../kit/lan/help';
import { answerTo, handlerFor, noticeOf } from '../kit/lan/home';
import { searched } from '../kit/lan/search';
import { handOverPassword } from './password';

const SEARCH_TIME = 5000;
/** What a lock says whose owner has not opened it for other apps. */
const CLOSED = 'api unavailable';
/** The lock's own name, which its owner may never have given. */
const configuration = recordOf({ system: recordOf({ name: asName }) });
const nameIn = optional((told) => configuration(told).system.name);

const locks = () => SystemData.getDevices(({ info }) => info.sys === 'uxa' && info.mod === 'winkhaus');

export class MAddWinkhausIpDeviceView extends View {
  private root!: HTMLElement;
  /** The search's result, while the password of one of them is asked for. */
  private found: readonly FoundLock[] | null = null;

  constructor(private readonly room: number) {
    super();
  }

  render(root: HTMLElement): void {
    this.root = root;
    offerHelp(this.scope, 'winkhaus', 'doorcontrol');
    void this.search();
  }

  private async search(): Promise<void> {
    const found = (await searched(discoverWithTimeout, SEARCH_TIME, 'searching')) ?? [];
    if (this.scope.ended) return;
    const known = new Set(locks().map(({ info }) => info.uuid));
    this.offer(found.filter(({ id }) => id && !known.has(id)));
  }
  private offer(fresh: readonly FoundLock[]): void {
    this.found = null;
    const form = new MFormBuilder();
    if (fresh.length) form.addView(this.listOf(fresh));
    else form.addInfo(text('devices_not_found'), undefined, true);
    form.addButton('search-btn', text('search'), fresh.length ? '' : 'blue', () => void this.search());
    fill(this.root, form.build());
    settle(this.root);
  }
  private listOf(found: readonly FoundLock[]): MListView<{ text: string; lock: FoundLock }> {
    return new MListView<{ text: string; lock: FoundLock }>()
      .setLabel(text('select_device'))
      .setList(found.map((lock) => ({ text: lock.id, lock })))
      .setCallback(({ lock }) => {
        this.askPassword(lock);
        this.found = found;
      });
  }
  /** From the password the arrow leads back to the found locks. */
  canBack(): boolean {
    if (!this.found) return true;
    this.offer(this.found);
    return false;
  }

  private askPassword(lock: FoundLock): void {
    const form = new MFormBuilder()
      .addText({ text: text('t_enter_winkhaus_ip'), cssClasses: 'hub-hint' })
      .addInputText({ name: 'user', label: text('user'), value: 'admin' })
      .addPasswordInput({ name: 'password', label: text('password') });
    const add = (): Promise<void> => this.add(lock, form.getValue('user'), form.getValue('password'));
    fill(this.root, form.addButton('add-btn', text('add'), 'blue', () => void add()).build());
    settle(this.root);
  }

  private async add(lock: FoundLock, user: string, password: string): Promise<void> {
    const failure = await busy(null, () =>
      this.register(lock, user, password).then(
        () => null,
        (error: unknown) => ({ error }),
      ),
    );
    if (failure) return this.scope.ended ? undefined : this.tell(failure.error);
    MNoty.succeeded(this);
    if (!this.scope.ended) MEvents.trigger(MEvents.DEVICE_ADDED);
    const added = locks().findLast(({ info }) => info.uuid === lock.id);
    if (added) void handOverPassword(added.info, password);
  }

  private tell(error: unknown): void {
    if (!(error instanceof LoginFailure)) MNoty.about(this).error(text(noticeOf(error)));
    else MNoty.about(this).info(text(error.isClosed ? 'winkhaus_external_api' : 'login_fail'));
  }

  private async register({ ip, id }: FoundLock, user: string, password: string): Promise<void> {
    const ask = <T>(path: string, read: Reader<T>): Promise<T> => inTime(askLock(ip, path, read, user, password));
    await ask('/api/v1/getUserInfo', asAnything).catch((error: unknown) => {
      if (isUnproven(error)) throw error;
      throw new LoginFailure(error instanceof LockRefusal && error.reason === CLOSED);
    });
    const name = (await ask('/api/v1/getConfiguration', nameIn)) ?? id;
    const subtype = id.includes('WH_02') ? 'bm' : 'eav';
    const told = { mod: 'winkhaus', address: ip, type: 'doorlock', subtype, uuid: id, user, name };
    const handler = handlerFor('Winkhaus');
    await answerTo((done) => handler.addDevice(name, this.room, told, done));
  }
}

class LoginFailure extends Error {
  constructor(readonly isClosed: boolean) {
    super('login');
  }
}
