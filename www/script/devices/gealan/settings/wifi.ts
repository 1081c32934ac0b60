/** The fan's place in the home's Wi-Fi: what it tells of it, and how it comes into another network. */
import { Systems } from '../../../../modules/gateway';
import type { FanAnswer } from '../../../../modules/lan/gealan';
import { SystemData } from '../../../../modules/systemdata';
import { succeeds } from '../../../core/async';
import type { DeviceInfo } from '../../../core/records';
import { Scope } from '../../../core/scope';
import { View } from '../../../core/view';
import { MGateway } from '../../../services/gateway';
import type { TextKey } from '../../../texts/keys';
import { MViewDlg } from '../../../ui/dialogs';
import { MEvents } from '../../../ui/events';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { openScreen } from '../../../ui/routes';
import { settle } from '../../../ui/settle';
import { MListView } from '../../../ui/widgets';
import { confirmed } from '../../confirm';
import { answerTo, homeGatewayOf } from '../../kit/lan/home';
import { isAtGateway, reasonOf } from '../fans';
import { type Addresses, addressesAtHome, type Login, networksAround, sendTo } from '../wifi';
import { drawMenu, drawValues, FanDeviceScreen, WIFI_ICON } from './screen';

/**
 * The menu screen and the info page share one object of this type. Both fields stay unset until
 * the fan has answered, so a reader has to cope with either of them missing.
 */
interface WifiInformation {
  settings?: FanAnswer<'readWifiSettings'>;
  connection?: Addresses;
}

export class MGealanDeviceWiFiView extends FanDeviceScreen {
  /**
   * The info page gets this very object and not a copy, so load fills its fields in place and
   * never puts a new object here.
   */
  private readonly information: WifiInformation = {};

  protected draw(): void {
    const { device, fan } = this;
    drawMenu(this.root, this.scope, [
      {
        text: 'wifiInfo',
        icon: WIFI_ICON,
        page: 'devicewifiinfo',
        view: () => new MGealanDeviceWiFiInfoView(this.information),
      },
      {
        text: 'wifiConnect',
        icon: WIFI_ICON,
        page: 'devicewificonnect',
        view: () => new MGealanDeviceWiFiConnectView(device, fan),
      },
      { text: 'wifiReset', icon: 'icons/refresh.png', run: () => void this.reset() },
    ]);
    // Not awaited: the menu is there at once, and the answers come in behind it. An info page
    // opened before that has labels but no values.
    void this.load();
  }
  /**
   * The two reads run one after the other. Without settings the second request is not sent and the
   * shared object stays as it was; a missing second answer only leaves connection unset.
   */
  private async load(): Promise<void> {
    const settings = await this.read('readWifiSettings');
    if (!settings) return;
    this.information.settings = settings;
    this.information.connection = (await this.read('readIpMac')) ?? undefined;
  }
  /**
   * Nothing is sent to the fan until the user has confirmed, and the success message needs a
   * command that went through.
   */
  private async reset(): Promise<void> {
    const look = { title: text('wifiReset'), deletes: true };
    if (!(await confirmed(text('warnWifiReset'), text('fanDoReset'), text('cancel'), look))) return;
    if (await this.command('resetWlan', [], null)) MNoty.info(text('successWifiReset'));
  }
}

export class MGealanDeviceWiFiInfoView extends View {
  constructor(private readonly information: WifiInformation) {
    super();
  }
  render(root: HTMLElement): void {
    // The default stands in for settings that have not arrived, so the lookups below give
    // undefined instead of throwing.
    const { settings = {}, connection }: WifiInformation = this.information;
    // The first six rows tell of the home's network, the last four of the fan's own access point.
    // Its name may come under either of two spellings, and CONFIGAP wins if both are present.
    const rows: [TextKey, unknown][] = [
      ['connectedTo', settings.ConnectedAP?.ssid],
      ['wifi_status', settings.ConnectedAP?.rssi],
      ['mac_adr', connection?.MAC],
      ['ip_address', connection?.STAIPAddress],
      ['subnet', connection?.STASubnetmask],
      ['gateway', connection?.STAGateway],
      ['ssidSoftAP', (settings.CONFIGAP ?? settings.ConfigAP)?.ssid],
      ['ipAddressSoftAP', connection?.APIPAddress],
      ['subnetMaskSoftAP', connection?.APSubnetmask],
      ['gatewaySoftAP', connection?.APGateway],
    ];
    root.classList.add('device-settings');
    drawValues(
      root,
      rows.map(([name, value]) => [text(name), value]),
    );
  }
}

/**
 * How long move waits between sending the login and its first search for the fan, which needs time
 * to change networks.
 */
const JOINING_TIME = 2000;

/**
 * Both entries end in the same login dialog: one with an empty name to type, the other with a name
 * picked from the fan's own scan.
 */
export class MGealanDeviceWiFiConnectView extends FanDeviceScreen {
  protected draw(): void {
    const entries = [
      { text: text('connectManu'), run: () => this.askLogin() },
      { text: text('connectAuto'), run: () => void this.chooseNetwork() },
    ];
    new MListView()
      .setList(entries)
      .setCallback(({ run }) => run())
      .render(this.root);
  }

  /**
   * The two entries stay on the page until names have come, so a failed scan leaves the user where
   * he was and able to try again. An empty list is still an answer, and replaces them.
   */
  private async chooseNetwork(): Promise<void> {
    const names = await this.attempt('errorFanScanWiFi', () => networksAround(this.fan), null);
    if (!names) return;
    this.root.replaceChildren();
    settle(this.root);
    new MListView()
      .setList(names.map((ssid) => ({ text: ssid, icon: WIFI_ICON, ssid })))
      .setCallback(({ ssid }) => this.askLogin(ssid))
      .render(this.root);
    this.root.classList.add('network-list');
  }

  /**
   * A name from the list is locked in its field, while the empty default leaves the field open for
   * typing. Either way both values are read from the form.
   */
  private askLogin(ssid = ''): void {
    const form = new MFormBuilder()
      .addInputText({ name: 'ssid', label: text('ssid'), value: ssid, disabled: !!ssid })
      .addPasswordInput({ name: 'password', label: text('password') });
    // The form is read when this is called and not when the dialog is built, so the callback gets
    // what the user has typed by then.
    const login = (): Login => ({ ssid: form.getValue('ssid'), password: form.getValue('password') });
    const view = { render: (place: HTMLElement) => form.appendTo(place), getData: login, cantClose: true };
    const dialog = new MViewDlg(view)
      .setTitle(text('connectToWLAN'))
      .setOkText(text('connect'))
      .showCancel()
      .setCallback((entered: Login) => {
        // The name is checked before the password, so with both fields empty the user hears of the
        // name first. The result is false when both are filled in, and only then is the dialog
        // hidden and the login sent.
        const problem: TextKey | false = !entered.ssid ? 't_error_ssid' : !entered.password && 't_error_password';
        if (problem) return MNoty.error(text(problem));
        dialog.hide();
        void this.connect(entered);
      })
      .show();
    // The dialog is not part of this screen's root, so it has to be taken away when the screen
    // ends.
    this.scope.onEnd(() => dialog.hide());
  }

  /**
   * There are three outcomes after a login that was sent: the fan was not found, it was found and
   * the gateway knows, or it was found and the gateway does not. In the first the user stays here
   * to try again.
   */
  private async connect(login: Login): Promise<void> {
    const moved = await this.attempt('connectFanToWifiError', () => this.move(login), text('fanConnectingToWLAN'));
    if (!moved) return;
    const { isFound, isTold, error } = moved;
    if (!isFound) return MNoty.error(error ? reasonOf(error) : text('setup_fan_failed_wlan'));
    if (isTold) MNoty.success(text('successConnectFanToWiFi'));
    else MNoty.error(text('request_error'));
    // This runs even if the gateway could not be told, because by then the record already holds
    // the fan's new address.
    openScreen('dashboard');
  }
  /** Goes on when the user leaves meanwhile: the record has to follow the fan. */
  private async move(login: Login) {
    const { fan } = this;
    // The scope of this screen ends when the user leaves, and would take the pause and the search
    // with it. This one belongs to the call alone.
    const lasting = new Scope();
    await sendTo(fan, login);
    await lasting.pause(JOINING_TIME);
    const { found, error } = await addressesAtHome(fan, lasting);
    // An answer without a station address, or with an empty one, counts as not found. Fan and
    // record then both keep their old address.
    const ip = found?.STAIPAddress;
    if (!ip) return { isFound: false, error };
    fan._ip = ip;
    return { isFound: true, isTold: await this.store(ip) };
  }

  /** The gateway has to find the fan as well. Until it knows the new address, the record keeps the one that it has. */
  private async store(ip: string): Promise<boolean> {
    const { device } = this;
    const { info } = device;
    // A fan that is not at a gateway needs no telling and counts as told, without a request. If
    // the gateway fails, info.ip becomes the new address below, info.address stays the old one,
    // and the result is false.
    const isTold = !isAtGateway(info) || (await succeeds(readdressed(info, ip)));
    info.ip = ip;
    if (isAtGateway(info) && isTold) info.address = ip;
    // Saved and announced in both cases, since the phone's own address for the fan has changed
    // whatever the gateway said.
    SystemData.saveDevice(device);
    MEvents.trigger(MEvents.DEVICE_EDITED, device.index);
    return isTold;
  }
}

/**
 * Call this only for a fan at a gateway, as the gateway is taken to exist. The record still holds
 * the old address at this time, so the new one comes as an argument. Being async, the function
 * turns anything thrown on the way into a rejection for the caller.
 */
async function readdressed({ id, mac, name, gateway }: DeviceInfo, address: string): Promise<unknown> {
  const uxa = MGateway.getUXA(homeGatewayOf(gateway)!);
  const told = { id, mac, name, mod: 'gealan', type: 'fan', address };
  return answerTo((done) => Systems.Gealan!.updateDevice!(uxa!, told, done));
}
