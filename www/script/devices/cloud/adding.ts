/** Adds the devices of an outside cloud: it lists them itself, and the user picks those that come into the room. */
import type { CloudDevice, ModuleInfo } from '../../../modules/cloudservice';
import { SystemData } from '../../../modules/systemdata';
import { isSame } from '../../../modules/systemdata/identity';
import { promised } from '../../core/async';
import { own } from '../../core/own';
import { type DeviceInfo, type DeviceRecord, type GatewayRecord, isBehindCloud } from '../../core/records';
import { View } from '../../core/view';
import { MCloudHandler } from '../../services/cloud';
import { MFormBuilder } from '../../ui/forms';
import { MHelpKeyHandler } from '../../ui/help';
import { MInfy } from '../../ui/infy';
import { type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busyUntilLeft, LEFT } from '../../ui/overlay';
import type { CatalogItem } from '../catalogs/items';
import { type ImportEntry, ImportList } from '../kit/import-list';

/** Help pages, by vendor and kind of device. */
const HELP: Record<string, [vendor: string, kind: string]> = {
  hue: ['philipshue', 'dimmer'],
  lightify: ['osram', 'dimmer'],
  netatmo: ['netatmo', 'weather'],
  openweathermap: ['openweathermap', 'weather'],
};

/** What the clouds list besides devices: hubs, and what is no device of its own. */
const HIDDEN: Record<string, (device: CloudDevice) => boolean> = {
  somfy: ({ type = '' }) => ['hub_tahoma_1', 'camera_protect_somfyone'].includes(type),
  homematic: ({ name }) => name === 'SIREN_SAFETY',
};

/** What the record of a device says besides what the cloud tells. */
const EXTRAS: Record<string, Partial<DeviceInfo>> = { novoferm: { data: 'garage' } };

export class MCloudserviceAddDeviceView extends View {
  /** Letters of a name that are kept. */
  protected readonly longestName: number = 40;
  protected readonly label: 'select_devices_to_add' | 'select_devices_to_add_or_overwrite' = 'select_devices_to_add';
  private readonly cloud: MCloudHandler;
  private root!: HTMLElement;
  /** The app's record of the cloud, which the devices name as their gateway. It is looked up once for all that are chosen. */
  private gateway?: GatewayRecord;

  constructor(
    protected readonly room: number,
    protected readonly module: string,
    protected readonly item?: CatalogItem,
  ) {
    super();
    this.cloud = new MCloudHandler(module);
  }

  render(root: HTMLElement): void {
    this.root = root;
    const help = MHelpKeyHandler.resolveDeviceKey(...(own(HELP, this.module) ?? []));
    if (help) MInfy.setKey(help).show();
    this.scope.onEnd(() => MInfy.hide());
    void this.search();
  }

  // What the cloud has

  private async search(): Promise<void> {
    const found = await busyUntilLeft(text('searching'), this.find());
    if (this.scope.ended) return;
    if (typeof found === 'function') found();
    else if (found !== LEFT && this.list(found)) return;
    // The user may sign in, connect the cloud or switch a device on, and look again.
    const form = new MFormBuilder().addButton('retry-btn', text('retry'), 'blue', () => {
      form.clear();
      MNoty.clear();
      void this.search();
    });
    form.appendTo(this.root);
  }
  /** Without a list, the result tells the user why: he may have stopped waiting. */
  private async find(): Promise<CloudDevice[] | (() => void)> {
    const { module, cloud } = this;
    if (!cloud.getService().getUsername()) return () => this.tell('warning', text('auth_required_login'));
    if (!(await this.updated())) return () => this.tell('warning', text('t_error_getting_cloud_connection'), false);
    const service = await new Promise<ReturnType<typeof cloud.getService>>((resolve) => cloud.setService(resolve));
    try {
      const { connections } = await promised<ModuleInfo>((done) => service.getModuleInfo(module, done));
      if (!connections?.length) return () => this.tell('info', text('cloud_conn_not_available', MUI.text(module)));
      return await promised<CloudDevice[]>((done) => service.getDeviceList(module, done));
    } catch {
      return () => this.tell('error', text('request_error'));
    }
  }
  private updated(): Promise<GatewayRecord | undefined> {
    return new Promise((resolve) => this.cloud.updateCloudGateway(resolve));
  }
  /** Most notices wait for a tap: nothing else on the screen says why it is empty. */
  private tell(kind: 'info' | 'warning' | 'error', content: Markup, stays = true): void {
    MNoty[kind](content, stays ? false : undefined);
    // The notice speaks of this screen only.
    if (stays) this.scope.onEnd(() => MNoty.clear());
  }

  // What the user may choose

  private list(found: CloudDevice[]): boolean {
    const devices = found.filter((device) => !own(HIDDEN, this.module)?.(device));
    const fresh = devices.filter((device) => this.isNew(device));
    const offered = fresh.filter(({ type }) => this.fits(type ?? ''));
    if (!offered.length) {
      if (devices.length) this.tell('info', this.whyNone(fresh.length > 0));
      else this.tell('info', text('no_devices_attached_to_gateway'), false);
      return false;
    }
    const words = { label: this.label, face: 'save', failure: 't_error_getting_cloud_connection' } as const;
    const entries = offered.map((device) => this.entryFor(device));
    this.show(new ImportList(entries, (device) => this.add(device), words), this.root);
    return true;
  }
  protected stored({ id }: CloudDevice): DeviceRecord | undefined {
    const isIt = ({ info }: DeviceRecord): boolean =>
      isBehindCloud(info) && info.module === this.module && isSame(info.id, id);
    return SystemData.getDevices(isIt)[0];
  }
  protected isNew(device: CloudDevice): boolean {
    return !this.stored(device);
  }
  /** Whether this type of device belongs to the category that the user came by. */
  protected fits(_type: string): boolean {
    return true;
  }
  protected whyNone(_hasOthers: boolean): Markup {
    return text('all_devices_from_gateway_already_attached');
  }
  protected entryFor(device: CloudDevice): ImportEntry<CloudDevice> {
    return { text: this.nameOf(device), device };
  }
  protected nameOf({ name, id }: CloudDevice): string {
    return String(name || id).slice(0, this.longestName);
  }

  // What is stored

  private async add(device: CloudDevice): Promise<void> {
    this.gateway ??= await this.updated();
    if (!this.gateway) throw new Error('no cloud');
    const name = this.module === 'openweathermap' ? `OpenWeatherMap ${device.id}` : this.nameOf(device);
    this.store(name, { ...device, gateway: this.gateway.index, ...this.extras(device) });
  }
  protected extras(_device: CloudDevice): Partial<DeviceInfo> {
    return own(EXTRAS, this.module) ?? {};
  }
  protected store(name: string, info: DeviceInfo): void {
    SystemData.addDevice({ name, room: this.room, info });
  }
}

/** An eNet installation knows other types than the app has categories. */
const ENET_TYPES: Record<string, readonly string[]> = {
  switch: ['switch'],
  light: ['dimmer', 'light'],
  shading: ['blind', 'awning'],
  motion: ['brightness', 'motion'],
  brightness: ['brightness', 'motion'],
  button: ['button'],
  sensor: ['energy', 'brightness'],
  other: ['scene'],
};

export class MCloudserviceEnetAddDeviceView extends MCloudserviceAddDeviceView {
  private readonly category = this.item?.subtype ?? this.item?.category ?? 'other';
  protected override fits(type: string): boolean {
    return (own(ENET_TYPES, this.category) ?? ['']).includes(type);
  }
  protected override whyNone(): Markup {
    return text('t_no_device_of_type_found', MUI.text(this.category));
  }
}
