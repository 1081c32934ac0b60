/** The JUNG HOME hub: finding it, getting its token, setting it up, and importing its devices. */
import { discoverWithTimeout, type JungDevice, resolveGateway } from '../../../modules/lan/junghome';
import { PeerRefusal } from '../../../modules/lan/peer';
import { inTime } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { MSelectDlg } from '../../ui/dialogs';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy, busyUntilLeft, LEFT } from '../../ui/overlay';
import { categoryIcon } from '../catalogs/items';
import { AddHubScreen } from '../gateways/add-hub';
import { type HubKind, hubAddress, hubsOf } from '../gateways/hub';
import { type HubDevice, HubImportScreen } from '../gateways/hub-import';
import { HubScreen } from '../gateways/hub-screen';
import { addressErrors } from '../kit/lan/address';
import { answerTo, noticeOf } from '../kit/lan/home';
import { searched } from '../kit/lan/search';
import { addressOf, ofCategory } from './devices';

/**
 * The type is the key by which isStored finds the hubs already set up.
 */
const JUNG: HubKind = { type: 'junghome', vendor: 'JUNGHOME', addressHint: 't_enter_jung_ip' };
const NAME = 'JUNG HOME Gateway';
/** Under this name the hub lists who may drive it. */
const USER = 'Vantrel_TQ_Control';
const SEARCH_TIME = 20_000;
/**
 * Used when a search brings no new hub, when the host at an address says it is no such hub, and as
 * the fallback that noticeOf gets for a failed check.
 */
const NOBODY = 'setup_no_gateway_detected';
/** The user has to find the hub and press its button. */
const BUTTON_TIME = 120_000;

interface Candidate {
  ip: string;
  name?: string;
}

/**
 * Compares addresses as plain strings, so the same hub under another spelling or a new address
 * counts as new.
 */
const isStored = (address: string): boolean => hubsOf(JUNG.type).some(({ info }) => hubAddress(info) === address);

export class MJungHomeAddGatewayView extends AddHubScreen {
  protected readonly hub = JUNG;
  private found: readonly Candidate[] = [];
  /**
   * Stays true once the field is there, so that a second fruitless search doesn't add it again.
   */
  private hasAddressField = false;

  constructor() {
    super(NAME);
  }

  /** The address is asked for only when the search finds nothing. */
  protected override renderForm(form: MFormBuilder): void {
    form
      .addText({ text: text('t_search_jung'), cssClasses: 'hub-hint' })
      .addButton('search-btn', text('search'), 'blue', () => void this.search());
  }
  private askAddress(): void {
    // The base class draws the address form into the same form, below the hint and the search
    // button.
    if (!this.hasAddressField) super.renderForm(this.form);
    this.hasAddressField = true;
  }

  private async search(): Promise<void> {
    const found = await searched(discoverWithTimeout, SEARCH_TIME);
    // Undefined ends the search without a word. Any other result without a list counts as a
    // failure further down.
    if (this.scope.ended || found === undefined) return;
    // Hubs that are already stored are dropped. If the search finds one hub and it is stored, this
    // list is empty while the local one is not, so the user reads NOBODY and not "request_error".
    this.found = found?.filter(({ ip }) => !isStored(ip)) ?? [];
    if (this.found.length) {
      MNoty.succeeded(this);
      return this.choose();
    }
    MNoty.about(this).warning(text(found ? NOBODY : 'request_error'));
    this.askAddress();
  }
  private choose(): void {
    const dialog = new MSelectDlg(this.found.map((hub) => ({ text: hub.name || hub.ip, value: hub })))
      .setTitle(text('select_gateway'))
      .setCallback((hub) => void this.join(hub))
      .show();
    // The dialog must not outlive the screen, or a choice in it would join a hub for a screen that
    // has ended.
    this.scope.onEnd(() => dialog.hide());
  }

  protected override async add(): Promise<void> {
    const ip = this.form.getValue('ip').trim();
    const errors = [...addressErrors(ip), ...(isStored(ip) ? [text('add_device_duplicate')] : [])];
    if (errors.length) return MNoty.within(this).warnings(errors);
    // A typed address that the search had found too takes that candidate along with its name.
    // Otherwise the address alone has to do.
    const known = this.found.find((hub) => hub.ip === ip);
    await this.join(known ?? { ip });
  }

  /**
   * Both ways in, the dialog and the typed address, end here. First the host is checked, then the
   * token is awaited, and then the hub is registered with that token as its password.
   */
  private async join(hub: Candidate): Promise<void> {
    const gateway = resolveGateway(hub);
    // False means that the hub was recognised: isJungGateway gives true, and "!true && NOBODY" is
    // false. With an answer of false the result is the key NOBODY, and a rejection becomes what
    // noticeOf makes of it.
    const problem = await busy(text('searching_may_take_some_time'), () =>
      inTime(gateway.isJungGateway()).then(
        (isOne) => !isOne && NOBODY,
        (error: unknown) => noticeOf(error, NOBODY),
      ),
    );
    if (this.scope.ended) return;
    if (problem) return MNoty.about(this).warning(text(problem));
    // The token comes once the button is pressed. After that the user may have left.
    const asked = inTime(gateway.getToken(USER), BUTTON_TIME).catch(() => null);
    const token = await busyUntilLeft(text('jung_auth'), asked);
    // LEFT means that the user closed the wait. A token that comes after that is dropped, so no
    // hub is stored behind the user's back.
    if (this.scope.ended || token === LEFT) return;
    // A refusal and the end of BUTTON_TIME both arrive as null and get the same notice.
    if (token) await this.register(hub.ip, { pwd: token });
    else MNoty.about(this).info(text('request_error'));
  }
}

export class MJungHomeGatewayDetailView extends HubScreen {
  protected readonly hub = JUNG;
}

export class MJungHomeAddDeviceView extends HubImportScreen {
  protected readonly hub = JUNG;
  protected readonly missing = 'no_jung_gw_added';
  protected override readonly empty = null;
  protected override readonly searchText = 'next';
  protected override readonly face = 'save';
  protected override readonly waiting = 'searching_may_take_some_time';

  /** With a single hub there is nothing to choose. */
  override render(root: HTMLElement): void {
    super.render(root);
    // This holds for no hub as well as for one. With two or more, the search waits for the user.
    if (this.hubs.length < 2) void this.search();
  }

  protected async read({ info }: GatewayRecord): Promise<HubDevice[]> {
    // A record without a password gives an empty token and not the text "undefined".
    const hub = resolveGateway({ ip: hubAddress(info), token: String(info.pwd ?? '') });
    const devices = await answerTo<JungDevice[]>((done) => hub.getDevices(done));
    // The subtype wins over the category. One that ofCategory doesn't know, such as "door", gives
    // an empty list and no error.
    const category = this.item.subtype ?? this.item.category ?? '';
    // A "socket" in the category "switch" is stored as type "switch", and its address is the
    // device's own, a semicolon and the id of its switch datapoint.
    return ofCategory(category, devices).map((device) => ({
      name: device.name,
      icon: categoryIcon(category),
      // The gateway wants the hub here; the record then gets the gateway's own number.
      info: { type: device.type, address: addressOf(device), gateway: info.id },
    }));
  }
  protected override tellFailure(error: unknown): void {
    // A refusal carries its own message, which is shown as it is. Other failures go to the base
    // class.
    if (error instanceof PeerRefusal) MNoty.about(this).error(error.message);
    else super.tellFailure(error);
  }
}
