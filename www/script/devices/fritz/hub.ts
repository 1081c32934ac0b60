/** The FRITZ!Box as a hub: adding it, setting it up, and importing its devices. */
import { Box, type FritzDevice, resolveGateway } from '../../../modules/lan/fritz';
import { own } from '../../core/own';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { AddHubScreen } from '../gateways/add-hub';
import { type HubKind, hubAddress } from '../gateways/hub';
import { type HubDevice, HubImportScreen } from '../gateways/hub-import';
import { HubScreen } from '../gateways/hub-screen';
import { answerTo } from '../kit/lan/home';

/**
 * Turns a stored or just entered record into what the box's client takes. Missing user or password
 * become empty strings, and other values are made text.
 */
const loginOf = (info: GatewayInfo) => ({
  ip: hubAddress(info),
  user: String(info.user ?? ''),
  password: String(info.pwd ?? ''),
});

/**
 * Shared by the three screens below, so adding, setting up and importing agree on type and login.
 */
const FRITZ: HubKind = {
  type: 'fritz',
  vendor: 'Fritz',
  addressHint: 't_enter_fritz_ip',
  loginHint: 't_fritz_gw_hint',
  // `AddHubScreen` waits for this before it creates the gateway, so a box that fails the check is
  // not stored.
  test(info) {
    const { ip, password, user } = loginOf(info);
    return answerTo((done) => new Box(ip, password, user).getState2(done));
  },
};

export class MFritzAddGatewayView extends AddHubScreen {
  protected readonly hub = FRITZ;
  constructor() {
    super('FRITZ!Box');
  }
}

export class MFritzGatewayDetailView extends HubScreen {
  protected readonly hub = FRITZ;
}

/** The word by which the box names the devices of a category, possibly as a part of another. */
const WORDS: Record<string, string> = { heater: 'thermo', shading: 'shutter' };

export class MFritzAddDeviceView extends HubImportScreen {
  protected readonly hub = FRITZ;
  protected readonly missing = 'no_fritzbox_added';
  protected override readonly instruction = 'connect_devices_to_fritzbox';
  protected override readonly searchText = 'start';
  protected override readonly keepsForm = true;

  protected async read({ info }: GatewayRecord): Promise<HubDevice[]> {
    const box = resolveGateway(loginOf(info));
    // The box calls back with the list first, `answerTo` expects the error first. A missing list
    // counts as a failure even without a reason, whereas an empty list is a valid answer.
    const devices = await answerTo<FritzDevice[]>((done) =>
      box.getDevices2((list, error) => done(list ? null : (error ?? 'no list'), list)),
    );
    const category = this.item.subtype ?? '';
    const word = own(WORDS, category) ?? category;
    // Matches by part of the word, so 'heater' looks for 'thermo' in each device's data. A device
    // whose data is exactly 'thermo' is stored as type 'heater'; all others keep the box's word.
    return devices
      .filter(({ data }) => data.includes(word))
      .map(({ name, address, data }) => ({ name, info: { type: data === 'thermo' ? 'heater' : data, address } }));
  }
}
