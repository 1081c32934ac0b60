/** The Alpha 2 hub: adding it, setting it up, and importing its zones. */
import { type AlphaItem, getDevices } from '../../../modules/lan/alpha';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import type { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { AddHubScreen } from '../gateways/add-hub';
import { type HubKind, hubAddress } from '../gateways/hub';
import { type HubDevice, HubImportScreen } from '../gateways/hub-import';
import { HubScreen } from '../gateways/hub-screen';
import { answerTo } from '../kit/lan/home';
import { PAGE } from './page';

/**
 * The hub lists other items too; entries with this dpt are taken as zones.
 */
const ZONE = 'HEATAREA';

/**
 * Used twice: as the connection test in ALPHA and as the source of the import. A hub that doesn't
 * answer therefore fails in the same way in both.
 */
const itemsOf = (info: GatewayInfo) =>
  answerTo<{ toJSON(): AlphaItem }[]>((done) => getDevices({ sys: 'alpha2', ip: hubAddress(info) }, done));

const ALPHA: HubKind = {
  type: 'alpha',
  vendor: 'Alpha',
  addressHint: 't_enter_alpha_ip',
  page: PAGE,
  test: itemsOf,
};

export class MAlphaAddGatewayView extends AddHubScreen {
  protected readonly hub = ALPHA;
}

export class MAlphaGatewayDetailView extends HubScreen {
  protected readonly hub = ALPHA;
}

export class MAlphaKxAddDeviceView extends HubImportScreen {
  protected readonly hub = ALPHA;
  protected readonly missing = 'no_alpha_added';

  protected override extendForm(form: MFormBuilder): void {
    form.addInfo(text('connect_devices_to_alpha'), undefined, true);
  }
  protected override tellFailure(error: unknown): void {
    super.tellFailure(error);
    this.tellNone();
  }
  /**
   * Turns the hub's items into devices to import. Address and number are joined into one, so the
   * item with address A1 and number 2 is stored as A1:2; zones that share an address remain
   * distinct through their number. A failure of itemsOf is passed on to the caller.
   */
  protected async read({ info }: GatewayRecord): Promise<HubDevice[]> {
    const items = await itemsOf(info);
    return items
      .map((item) => item.toJSON())
      .filter(({ dpt }) => dpt === ZONE)
      .map(({ name, address, number }) => ({ name, info: { type: 'heater', address: `${address}:${number}` } }));
  }
}
