/** Homematic IP devices that speak to each other without the gateway. The gateway knows the links; here they are ticked. */
import { SystemData } from '../../../modules/systemdata';
import { isSameIndex } from '../../../modules/systemdata/identity';
import type { Reply } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { ask, MGateway } from '../../services/gateway';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MListView } from '../../ui/widgets';
import { spread } from '../choice';
import { MSimpleSettingsView } from '../settings/simple';

const HEATERS = 'ip_heater ip_floor_heater ip_floor_pump_heater';
const OPENINGS = 'ip_contact ip_window ip_mod_window';
/** What each kind can be linked with. */
const PARTNERS = spread({
  ip_wallthermo: `${HEATERS} ${OPENINGS}`,
  ip_heater: `ip_wallthermo ${OPENINGS}`,
  [OPENINGS]: 'ip_wallthermo ip_heater',
  'ip_floor_heater ip_floor_pump_heater': 'ip_wallthermo',
  ip_hdrc: 'ip_shading',
  ip_shading: 'ip_hdrc',
});

const TIMEOUT = 30_000;

interface Partner {
  text: string;
  value: number;
  device: DeviceRecord;
}
/** As gateways name a device in their links. */
const named = ({ info: { type, address: adr } }: DeviceRecord) => ({ type, adr });

export class MDirectLinkSettingsView extends View {
  private root!: HTMLElement;

  constructor(
    private readonly device: DeviceRecord,
    private readonly hasTarget = false,
    private readonly hasType = false,
    private readonly isNewDevice = false,
  ) {
    super();
  }

  render(root: HTMLElement): void {
    this.root = root;
    void this.load();
  }

  private async request(name: string, more: object = {}): Promise<Reply | null> {
    const gateway = MGateway.getUXAByDevice(this.device);
    if (!gateway) return null;
    const values = { device: named(this.device), ...more };
    const [error, reply] = await ask(gateway, name, values, { method: 'POST', timeout: TIMEOUT });
    return error ? null : (reply ?? null);
  }

  /** The gateway alone knows which links there are, so it is asked after every change. Gives the linked addresses. */
  private async load(): Promise<unknown[] | null> {
    const reply = await busy(text('pleasewait'), () => this.request('GetLinks'));
    if (this.scope.ended) return null;
    if (reply) {
      const linked = Array.isArray(reply.link) ? reply.link.map((link) => link?.adr) : [];
      this.draw(linked);
      return linked;
    }
    MNoty.warning(text('request_error'));
    this.leave();
    return null;
  }
  private partners(): Partner[] {
    const { data = '', gateway } = this.device.info;
    const kinds = PARTNERS.get(data)?.split(' ') ?? [];
    return SystemData.getDevices(
      ({ info }) => isSameIndex(info.gateway, gateway) && kinds.includes(info.data ?? ''),
    ).map((device) => {
      const [room] = SystemData.getRooms(({ index }) => index === device.room);
      return { text: room ? `${device.name} (${room.name})` : device.name, value: device.index, device };
    });
  }

  private draw(linked: unknown[]): void {
    const partners = this.partners();
    const form = new MFormBuilder();
    if (partners.length) {
      const ticked = partners.filter(({ device }) => linked.includes(device.info.address)).map(({ value }) => value);
      form.addView(
        new MListView<Partner>()
          .setLabel(text('direct_links'))
          .setMultipleSelection(true)
          .setList(partners)
          .setCheckedItems(ticked)
          .setCallback((partner) => void this.change(partner, ticked.includes(partner.value))),
      );
    } else form.addInfo(text('no_direct_links'), undefined, true);
    form.addButton('back-btn', text('back'), '', () => this.leave());
    this.root.replaceChildren(form.build());
  }
  private async change({ device }: Partner, isLinked: boolean): Promise<void> {
    const request = isLinked ? 'DelLink' : 'AddLink';
    const reply = await busy(text('pleasewait'), () => this.request(request, { link: named(device) }));
    if (this.scope.ended) return;
    const done = text(isLinked ? 'direct_link_del' : 'direct_link_add');
    if (reply) MNoty.success(done);
    const linked = await this.load();
    if (reply || !linked) return;
    // The answer alone may have got lost.
    if (linked.includes(device.info.address) !== isLinked) MNoty.success(done);
    else MNoty.warning(text('request_error'));
  }

  private leave(): void {
    const settings = new MSimpleSettingsView(this.device, this.hasTarget, this.hasType);
    settings.isNewDevice = this.isNewDevice;
    this.root.replaceChildren();
    this.show(settings, this.root);
  }
}
