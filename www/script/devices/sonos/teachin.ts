/** Searches the LAN for speakers, and adds those that the user picks. */
import { discoverWithTimeout, type FoundPlayer } from '../../../modules/lan/sonos';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo } from '../../core/records';
import { View } from '../../core/view';
import { MAlertSoundsHandler } from '../../services/small';
import { fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { settle } from '../../ui/settle';
import { ImportList } from '../kit/import-list';
import { offerHelp } from '../kit/lan/help';
import { answerTo, handlerFor, homeGatewayOf } from '../kit/lan/home';
import { searched } from '../kit/lan/search';

const SEARCH_TIME = 1000;

/**
 * Subclasses decide by `isKnown` which stored devices count and by `add` how a picked speaker is
 * stored. Searching, filtering by `uuid` and listing are the same for both.
 */
abstract class SonosSearch extends View {
  private root!: HTMLElement;

  constructor(protected readonly room: number) {
    super();
  }
  /** Whether a search that finds nothing new shows an empty list. */
  protected readonly listsNone: boolean = false;
  /**
   * Each view counts only its own kind of record, so a speaker stored for the gateway is still
   * offered by the view for the phone, and the other way round.
   */
  protected abstract isKnown(info: DeviceInfo): boolean;
  protected abstract add(player: FoundPlayer, name: string): Promise<unknown>;

  render(root: HTMLElement): void {
    this.root = root;
    offerHelp(this.scope, 'sonos', 'entertainment');
    void this.search();
  }
  private async search(): Promise<void> {
    const found = await searched(discoverWithTimeout, SEARCH_TIME, 'searching');
    // The user may have left during the search, and then nothing may be drawn any more.
    if (this.scope.ended) return;
    // Speakers are compared by `uuid`, since an address can pass to another speaker. With A stored
    // and A and B found, only B is offered.
    const known = new Set(SystemData.getDevices(({ info }) => this.isKnown(info)).map(({ info }) => info.uuid));
    const fresh = found?.filter(({ uuid }) => !known.has(uuid));
    // The search button runs this method again on the same root, so the former message and button
    // have to go first.
    fill(this.root);
    settle(this.root);
    // An empty result is listed only where `listsNone` says so. If the search gave no result at
    // all, `fresh` is undefined and the message with the search button appears in either view.
    if (fresh?.length || (fresh && this.listsNone)) return this.offer(fresh);
    new MFormBuilder()
      .addInfo(text('devices_not_found'), undefined, true)
      .addButton('search-btn', text('search'), 'blue', () => void this.search())
      .appendTo(this.root);
  }
  private offer(players: readonly FoundPlayer[]): void {
    const entries = players.map((player) => ({ text: player.name || player.ip, device: player }));
    this.show(new ImportList(entries, (player) => this.add(player, player.name || player.ip)), this.root);
  }
}

/** Adds speakers that the home gateway drives. */
export class MAddSonosIpDeviceView extends SonosSearch {
  protected override readonly listsNone = true;
  protected isKnown({ sys, mod }: DeviceInfo): boolean {
    return sys === 'uxa' && mod === 'sonos';
  }
  /** With the first speaker the gateway gets the sounds that rules and the alarm play. */
  protected async add({ uuid, ip: address }: FoundPlayer, name: string): Promise<void> {
    // This has to be asked before the device is added, as the new record could count itself
    // afterwards.
    const isFirst = !SystemData.getDevices(({ info }) => this.isKnown(info)).length;
    const told = { mod: 'sonos', name, uuid, type: 'speaker', address };
    await answerTo((done) => handlerFor('Sonos').addDevice(name, this.room, told, done));
    const gateway = homeGatewayOf();
    // Adding neither waits for the sounds nor depends on how their transfer ends. If the gateway's
    // answer above rejects, this line isn't reached.
    if (isFirst && gateway) new MAlertSoundsHandler().init(gateway, () => {});
  }
}

/** Adds speakers that the phone drives itself. */
export class MAddSonosDeviceView extends SonosSearch {
  /**
   * These are the values that `add` writes. If one side changes without the other, speakers
   * already added are offered again.
   */
  protected isKnown({ sys, type }: DeviceInfo): boolean {
    return sys === 'sonos' && type === 'play';
  }
  /**
   * No gateway is asked: the record is stored directly. The driver later needs `ip` and `port` to
   * reach the player and `uuid` to find it again after a move.
   */
  protected async add({ uuid, ip, port }: FoundPlayer, name: string): Promise<void> {
    SystemData.addDevice({ name, room: this.room, info: { sys: 'sonos', type: 'play', ip, port, uuid } });
  }
}
