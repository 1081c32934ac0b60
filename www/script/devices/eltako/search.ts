/** Searches the Wi-Fi for switches of series 64, and adds those that the user picks. */
import { Systems } from '../../../modules/gateway';
import type { Eltako } from '../../../modules/gateway/systems/eltako';
import type { FoundBy } from '../../../modules/lan/discovery';
import { SystemData } from '../../../modules/systemdata';
import { inTime } from '../../core/async';
import type { GatewayObject } from '../../core/gateway';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MListView } from '../../ui/widgets';
import { homeGatewayOf } from '../kit/lan/home';
import { searched } from '../kit/lan/search';

/**
 * In milliseconds.
 */
const SEARCH_TIME = 5000;

/**
 * Follows the search's own type, so a change there shows up here when compiling.
 */
type FoundSwitch = FoundBy<typeof Eltako.search>;
/**
 * Makes MACs comparable whatever their case: 'AB12' and 'ab12' are one device. A missing one
 * becomes an empty string.
 */
const macOf = (mac: unknown): string => String(mac ?? '').toLowerCase();

/**
 * Searches as soon as it is rendered, leaves out what is already stored and lists the rest. The
 * picked switches are first made known to the gateway and stored only with the id that it gives
 * them.
 */
export class MAddBR64DeviceView extends View {
  private root!: HTMLElement;
  /**
   * May be missing. The search runs all the same, but then each chosen switch ends in an error
   * notice.
   */
  private readonly gateway: GatewayRecord | undefined = homeGatewayOf();
  private readonly list = new MListView<{ text: string; value: string; found: FoundSwitch }>();

  constructor(private readonly room: number) {
    super();
  }

  render(root: HTMLElement): void {
    this.root = root;
    void this.searchDevices();
  }
  private async searchDevices(): Promise<void> {
    const found = await searched<FoundSwitch>(
      (milliseconds, done) => Systems.Eltako?.search(milliseconds, done),
      SEARCH_TIME,
      'search_br64',
    );
    if (this.scope.ended) return;
    // No result at all means that the search failed; an empty list means that it ran and found
    // nothing. The two get different texts.
    if (!found) return this._renderInfo('t_err_search_br64');
    if (!found.length) return this._renderInfo('t_err_search_no_device');
    // Only devices of this module count, so an equal MAC elsewhere doesn't hide a switch.
    const known = new Set(
      SystemData.getDevices(({ info }) => info.mod === 'eltako').map(({ info }) => macOf(info.mac)),
    );
    const added = found.filter(({ mac }) => !known.has(macOf(mac)));
    if (!added.length) return this._renderInfo('t_err_search_no_new_device');
    // `value` is the same for each item and can't tell them apart, so the item carries the found
    // device along. A switch without a name is listed by its MAC.
    const items = added.map((device) => ({ text: device.name ?? device.mac, value: 'switch', found: device }));
    this.list.setList(items).setMultipleSelection(true);
    new MFormBuilder()
      .addView(this.list)
      .addButton('next-btn', text('next'), 'blue', () => void this._onNext())
      .appendTo(this.root);
  }
  private _renderInfo(key: TextKey): void {
    new MFormBuilder().addInfo(text(key), undefined, true).appendTo(this.root);
  }

  /** One after another. What fails is told, and keeps no other from being added. */
  private async _onNext(): Promise<void> {
    const chosen = this.list.getValues();
    if (!chosen.length) return MNoty.within(this).warning(text('select_device'));
    // Undefined without a home gateway, and possibly null when there is no object for it. The loop
    // treats both as a failure.
    const gateway = this.gateway && MGateway.getUXA(this.gateway);
    await busy(text('pleasewait'), async () => {
      for (const { found } of chosen) {
        const id = gateway && (await addedTo(gateway, found));
        if (id) this.store(found, id);
        else MNoty.error(text('request_error'));
      }
    });
    // Once, after the whole loop: triggered inside it, the event could take the screen away while
    // others are still to be added.
    if (!this.scope.ended) MEvents.trigger(MEvents.DEVICE_ADDED);
  }
  private store({ name, mac, type, address }: FoundSwitch, id: string): void {
    const target = type === 'switch' ? { _target: 'switch' } : {};
    const gateway = this.gateway?.index;
    // `id` comes from the gateway's answer, the other details from the search. The name falls back
    // to the MAC here too.
    const info = { id, sys: 'uxa', mod: 'eltako', mac, type, gateway, address, common_type: 'dev', ...target };
    SystemData.addDevice({ name: name ?? mac, room: this.room, info });
  }
}

/**
 * Never rejects: an error, a missing system and an answer that is too late all become undefined.
 * The caller's loop relies on that to go on with the next switch. The IP is taken out and isn't
 * sent.
 */
const addedTo = (gateway: GatewayObject, { ip: _ip, ...device }: FoundSwitch): Promise<string | undefined> =>
  inTime(
    new Promise<string | undefined>((resolve) => {
      const { addDevice } = Systems.Eltako ?? {};
      if (!addDevice) return resolve(undefined);
      // An error wins over an id that may come with it.
      addDevice(gateway, { sys: 'uxa', ...device }, (error, _reply, id) => resolve(error ? undefined : id));
    }),
  ).catch(() => undefined);
