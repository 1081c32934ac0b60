/** Leads a gateway from one Wi-Fi network into another, and finds it there. */
import type { FoundGateway } from '../../../modules/gateway/wire';
import type { GatewayRecord } from '../../core/records';
import { destroy, View } from '../../core/view';
import { ask } from '../../services/gateway';
import {
  areaOf,
  type Credentials,
  CredentialsView,
  findByMac,
  HomeNetworkView,
  illustration,
  isOwnRouter,
  JoiningView,
  NetworkListView,
  networkName,
  searching,
  sendCredentials,
  sheet,
  sheetButtons,
} from '../../services/joining';
import { followMove } from '../../services/moved-gateways';
import { presentHashOf } from '../../services/proof';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { settle } from '../../ui/settle';
import { gatewayOf, isInUse } from './screen';

export class MChangeWifiView extends View {
  private root!: HTMLElement;
  private step: View | null = null;
  private ssid = '';

  constructor(private readonly record: GatewayRecord) {
    super();
  }

  render(root: HTMLElement): void {
    this.root = root;
    this.scope.onEnd(() => destroy(this.step));
    this.chooseNetwork(this.record.info.ip ?? '');
  }

  private go(step: View): void {
    destroy(this.step);
    this.step = step;
    this.root.replaceChildren();
    settle(this.root);
    step.render(this.root);
  }
  private say(...content: Parameters<typeof sheet>): void {
    destroy(this.step);
    this.step = null;
    this.root.replaceChildren(sheet(...content));
    settle(this.root);
  }

  private chooseNetwork(address: string): void {
    const connect = (credentials: Credentials): void => this.connect(address, credentials);
    const chosen = (ssid: string): void => this.go(new CredentialsView(ssid, connect));
    this.go(new NetworkListView({ address, isUnique: true, chosen }));
  }

  /** From here on the gateway is under way, and only it decides where the user goes on. */
  private connect(address: string, credentials: Credentials): void {
    this.ssid = credentials.ssid;
    MPageHandler.hideBackBtnHeader();
    void presentHashOf(this.record.info, address).then((at) =>
      sendCredentials(this.scope, { address, at }, credentials),
    );
    const joined = (): void => this.go(new HomeNetworkView(this.ssid, { next: () => void this.find() }));
    const failed = (): void => this.askForAccessPoint();
    this.go(new JoiningView({ failure: 'gw_wifi_connect_failed_reset_network_settings', failed, joined }));
  }

  private async find(): Promise<void> {
    const found = await this.search(async (entry) => !isOwnRouter(entry) && this.isThere(entry));
    if (!isInUse(this.root)) return;
    if (found) return this.succeed(found);
    MPageHandler.back();
    MNoty.info(text('unreachable_gateways'));
  }
  /**
   * A gateway that has just joined may be heard before it takes requests. One that never got the credentials, or has refused
   * them, is heard as well: it tells the name of its old network.
   */
  private async isThere(entry: FoundGateway): Promise<boolean> {
    const place = await followMove(this.record, [entry]);
    if (place && place.answer !== 'itself') return false;
    const gateway = gatewayOf(this.record);
    const told = await Promise.all([ask(gateway, 'GetSI'), ask(gateway, '/info')]);
    return told.every(([, { wifi }]) => !wifi || wifi === this.ssid);
  }
  private search(accepts?: Parameters<typeof findByMac>[2]): Promise<FoundGateway | null> {
    const { scope, record, root } = this;
    return busy(searching(), () => findByMac(scope, record.info.mac ?? '', accepts), areaOf(root));
  }
  private succeed({ IP }: FoundGateway): void {
    this.say(
      illustration('gateway_gefunden'),
      el('p', null, text('change_wifi_success')),
      el('strong', null, IP),
      sheetButtons({ text: 'next', run: () => openScreen('dashboard') }),
    );
  }

  /**
   * After a reset the gateway has a network of its own, in which it can be told of another. Nothing is under way any
   * more: who can't get at the gateway now may leave.
   */
  private askForAccessPoint(): void {
    MPageHandler.showBackBtnHeader();
    this.say(
      illustration('gateway_licht'),
      el('p', null, text('setup_k3_step_2_header')),
      networkName(accessPointOf(this.record)),
      el('p', null, text('setup_k3_step_2_footer')),
      sheetButtons({ text: 'search_gateway', run: () => void this.searchAccessPoint() }),
    );
  }
  private async searchAccessPoint(): Promise<void> {
    const found = await this.search();
    if (this.scope.ended) return;
    if (found) this.chooseNetwork(found.IP);
    else MNoty.warning(text('setup_no_gateway_detected'));
  }
}

/** "UXAGATEWAY-210002" is the gateway whose MAC address ends in 21-00-02. */
const accessPointOf = ({ info }: GatewayRecord): string =>
  `UXAGATEWAY-${String(info.mac ?? '')
    .slice(9)
    .replaceAll('-', '')}`;
