/** Imports the devices of a hub: it tells what it has, the user picks, and the home gateway takes one after another. */
import { SystemData } from '../../../modules/systemdata';
import { isSame } from '../../../modules/systemdata/identity';
import { inTime } from '../../core/async';
import type { DeviceInfo, GatewayRecord, ToldDevice } from '../../core/records';
import { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busyUntilLeft, LEFT } from '../../ui/overlay';
import type { CatalogItem } from '../catalogs/items';
import { type ImportEntry, ImportList } from '../kit/import-list';
import { answerTo, handlerFor, noticeOf } from '../kit/lan/home';
import { type HubKind, hubsOf } from './hub';

/** A device as its hub tells of it. */
export interface HubDevice {
  name: string;
  icon?: string;
  /** What the gateway is told, besides the hub and the name. */
  info: ToldDevice & { address: string | number };
  /** What only the app's record holds. */
  extra?: Partial<DeviceInfo>;
}

export abstract class HubImportScreen extends View {
  protected abstract readonly hub: HubKind;
  /** Told when no such hub is stored. */
  protected abstract readonly missing: TextKey;
  /** Told above the search. */
  protected readonly instruction?: TextKey;
  protected readonly searchText: TextKey = 'search';
  /** Told when the hub doesn't answer. */
  protected readonly unreachable: TextKey = 'gateway_not_found';
  /** Told when it has no devices of the wanted kind. Without it the list shows whatever the hub has, stored or not. */
  protected readonly empty: TextKey | null = 'all_devices_from_gateway_already_attached';
  protected readonly waiting?: TextKey;
  /** On the button under the found devices. */
  protected readonly face: TextKey = 'add';
  /** The found devices stand below the search, which can be repeated. */
  protected readonly keepsForm: boolean = false;
  protected readonly form = new MFormBuilder();
  protected readonly hubs: GatewayRecord[] = [];
  private root!: HTMLElement;
  private readonly results = document.createElement('div');
  private shown?: ImportList<HubDevice>;

  constructor(
    protected readonly room: number,
    protected readonly item: CatalogItem,
  ) {
    super();
  }

  /** What the hub has of the wanted kind. It fails when the hub doesn't answer. */
  protected abstract read(hub: GatewayRecord): Promise<HubDevice[]>;
  /** What stands between the choice of the hub and the search. */
  protected extendForm(_form: MFormBuilder): void {}
  /** False keeps a search from starting; the user has been told why. */
  protected isReady(): boolean {
    return true;
  }

  render(root: HTMLElement): void {
    this.root = root;
    this.hubs.push(...hubsOf(this.hub.type));
    this.renderForm();
    root.append(this.results);
  }
  protected renderForm(): void {
    const { form, hubs, instruction } = this;
    if (instruction) form.addInfo(text(instruction), undefined, true);
    if (hubs.length > 1) {
      form
        .addInfo(text('t_select_teachin_gw_ip'), undefined, true)
        .addSelect({ name: 'gateways', label: text('gateway'), list: MGateway.getGatewayList(hubs), value: '' });
    }
    this.extendForm(form);
    form.addButton('search-btn', text(this.searchText), 'blue', () => void this.search()).appendTo(this.root);
  }

  protected async search(): Promise<void> {
    const { hubs } = this;
    if (!this.isReady()) return;
    if (!hubs.length) return MNoty.warning(text(this.missing));
    const hub = hubs.length > 1 ? hubs.find(({ index }) => String(index) === this.form.getValue('gateways')) : hubs[0];
    if (!hub) return MNoty.within(this).info(text('t_select_gw'));
    const read = inTime(this.read(hub)).then(
      (found) => ({ found, error: null }),
      (error: unknown) => ({ found: [], error }),
    );
    const outcome = await busyUntilLeft(this.waiting ? text(this.waiting) : null, read);
    if (this.scope.ended || outcome === LEFT) return;
    const { found, error } = outcome;
    this.shown?.scope.end();
    fill(this.results);
    if (error) return this.tellFailure(error);
    MNoty.succeeded(this);
    const { empty } = this;
    const fresh = empty ? found.filter((device) => !isStored(hub, device)) : found;
    if (fresh.length || !empty) return this.offer(hub, fresh);
    MNoty.warning(text(found.length ? 'all_devices_from_gateway_already_attached' : empty));
    this.tellNone();
  }
  protected tellNone(): void {
    new MFormBuilder().addInfo(text('devices_not_found'), undefined, true).appendTo(this.results);
  }
  protected tellFailure(error: unknown): void {
    MNoty.about(this).warning(text(noticeOf(error, this.unreachable)));
  }

  private offer(hub: GatewayRecord, found: readonly HubDevice[]): void {
    const entries: ImportEntry<HubDevice>[] = found.map((device) => ({
      text: device.name,
      icon: device.icon,
      device,
    }));
    if (!this.keepsForm) this.form.clear();
    // The hub is the one whose devices are shown, whatever is chosen above by now.
    this.shown = this.show(
      new ImportList(entries, (device) => this.add(hub, device), { face: this.face }),
      this.results,
    );
  }
  /** What has no address can't be asked for anything. */
  private async add({ info: hub }: GatewayRecord, { name, info, extra }: HubDevice): Promise<unknown> {
    if (info.address === '') {
      MNoty.error(text('cannot_save', name));
      return false;
    }
    const handler = handlerFor(this.hub.vendor, hub.gateway);
    const told = { mod: this.hub.type, gid: hub.id, restricted: false, name, ...info };
    return answerTo((done) => handler.addDevice(name, this.room, told, done, extra));
  }
}

/** Another hub may have devices with the same addresses. */
function isStored({ info: hub }: GatewayRecord, { info }: HubDevice): boolean {
  const isIt = ({ mod, gid, address }: DeviceInfo): boolean =>
    mod === hub.type && isSame(gid, hub.id) && isSame(address, info.address);
  return SystemData.getDevices((device) => isIt(device.info)).length > 0;
}
