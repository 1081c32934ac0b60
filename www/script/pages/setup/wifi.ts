/** The first steps for Wi-Fi gateways: the gateway opens a network of its own and is told the home's. */
import { ACCESS_POINT, type FoundGateway } from '../../../modules/gateway/wire';
import { CFG } from '../../core/config';
import type { Reply } from '../../core/gateway';
import { XC } from '../../core/host';
import { destroy, type View } from '../../core/view';
import {
  askPassword,
  type Credentials,
  CredentialsView,
  illustration,
  isOwnRouter,
  isStored,
  NetworkListView,
  networkName,
  readGateway,
  type SheetButton,
  searching,
  sendCredentials,
  sheet,
  sheetButtons,
  showFor,
  unlocked,
} from '../../services/joining';
import { MConfirmDlg, MSelectDlg } from '../../ui/dialogs';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { settle } from '../../ui/settle';
import { tap } from '../../ui/touch';
import { picture } from '../../ui/widgets';
import { pictureFor, SetupStep } from './step';

/**
 * How long, in milliseconds, the home's network is searched for gateways that have joined it
 * already.
 */
const SEARCH_TIME = 5_000;
/** A search that is over at once looks as if there had been none. */
const SHORTEST_SEARCH = 2_000;

/**
 * Offers two ways on: "next" towards the gateway's own network, or a search in the home's network
 * that ends in page.takeOver and skips the steps between.
 */
export class KxStepView1 extends SetupStep {
  render(container: HTMLElement): void {
    const { page } = this;
    const help = el('div', { class: 'setup-help' }, picture('gateway_einrichten/meldung.png'));
    help.append(el('span', null, text('setup_k3_step_1_footer')));
    tap(help, () => showFor(this.scope, new MConfirmDlg({ body: text('lednoton'), noCancel: true })));
    container.append(
      sheet(
        illustration(pictureFor(page, 'gateway_licht')),
        el('p', null, text('setup_k3_step_1_header')),
        help,
        sheetButtons({ text: 'next', id: 'vantrelId-setup-kx-step1-nextBtn', run: () => page.nextStep() }),
        !page._setupBackup && this.otherWay(),
      ),
    );
  }

  /**
   * Left out while the page has _setupBackup; the sheet then gets false in its place.
   */
  private otherWay(): HTMLElement {
    const search: SheetButton = {
      text: 'setup_preconfigured_gateway',
      id: 'vantrelId-setup-step1-preconfigured',
      isQuiet: true,
      run: () => void this.search(),
    };
    return el('div', { class: 'setup-other-way' }, el('p', null, text('info_already_wifi')), sheetButtons(search));
  }

  /**
   * Drops gateways that still run their own network and those already stored. Of three found, one
   * stored and one with its own network, a single one remains and is taken without a question; a
   * dialog asks only from two on.
   */
  private async search(): Promise<void> {
    const { page, scope } = this;
    const found = await page.discoverGateways(SEARCH_TIME);
    // The user may have left during the search, and then neither a notice nor a dialog may appear.
    if (scope.ended) return;
    const entries = found.filter((entry) => !isOwnRouter(entry) && !isStored(entry.MAC));
    if (!entries.length) return MNoty.info(text('setup_no_gateway_detected'));
    if (entries.length === 1) return this.takeOver(entries[0]!);
    const choices = entries.map((entry) => ({ text: `${entry.IP} (${entry.MAC})`, value: entry }));
    const dialog = new MSelectDlg(choices).setTitle(text('select_gateway'));
    showFor(
      scope,
      dialog.setCallback((entry) => void this.takeOver(entry)),
    );
  }

  /** Without an answer the search has still found the gateway: only a refusal asks for its password. */
  private async takeOver(entry: FoundGateway): Promise<void> {
    const { page, scope } = this;
    const address = entry.IP;
    const first = await busy(searching(), () => readGateway(address), page.area);
    const opened = await unlocked(first, { scope, address, hint: `MAC: ${entry.MAC}` });
    // Nothing is written to the page unless the gateway was opened and the step still lives.
    if (!opened || scope.ended) return;
    // Set before the takeover, and to an empty string when there is no password, so that one kept
    // from a gateway chosen earlier is not stored with this one.
    page.gwPwd = opened.password ?? '';
    page.takeOver(entry);
  }
}

/**
 * Shows either the search or the gateway that it found, both in the same container. The result
 * passes to the page in two parts: the gateway after the search, its password only after goOn.
 */
export class KxStepView2 extends SetupStep {
  private container!: HTMLElement;

  render(container: HTMLElement): void {
    this.container = container;
    this.drawSearch();
  }
  /**
   * Coming back drops the gateway that was shown, so it has to be read anew before the user can go
   * on.
   */
  override onResume(): void {
    this.drawSearch();
  }

  private drawSearch(): void {
    fill(
      this.container,
      sheet(
        illustration(pictureFor(this.page, 'gateway_licht')),
        el('p', null, text('setup_k3_step_2_header')),
        networkName(accessPointName(this.page._gatewayType)),
        el('p', null, text('setup_k3_step_2_footer')),
        sheetButtons({ text: 'search_gateway', id: 'search-gw-btn', run: () => void this.search() }),
      ),
    );
  }

  /**
   * Reads the gateway at its access point address, unlocks it if need be, then checks model,
   * network and vendor. The page is changed only after all of these have passed.
   */
  private async search(): Promise<void> {
    const { page, scope } = this;
    const first = await busy(text('searching_may_take_some_time'), () => this.read(), page.area);
    const opened = await unlocked(first, { scope, address: ACCESS_POINT });
    if (!opened || scope.ended) return;
    const entry = opened.data && entryOf(opened.data);
    // An answer without data, another hardware version than the chosen model's, or a gateway that
    // does not run its own network all count as nothing found. The first step wants the opposite
    // of the last condition.
    if (!entry || entry.HWV !== page.model?.version || !isOwnRouter(entry)) return this.tellNothingFound();
    // The notice has been shown by the check itself, so there is nothing more to tell.
    if (isOfOtherVendor(entry)) return;
    page.gateway = entry;
    // Empties what an earlier gateway left. The accepted password travels with the button of the
    // drawn sheet until the user confirms it.
    page.gwPwd = '';
    this.drawFound(entry, opened.password);
  }

  /**
   * The pause begins after the answer and adds to it: an answer after 300 ms ends the search at
   * 2300 ms.
   */
  private async read(): ReturnType<typeof readGateway> {
    const answer = await readGateway(ACCESS_POINT);
    await this.scope.pause(SHORTEST_SEARCH);
    return answer;
  }

  /** A phone that misses the internet in the gateway's network looks for the gateway in the mobile one. */
  private tellNothingFound(): void {
    MNoty.warning(text('setup_no_gateway_detected'));
    // The advice on mobile data is shown on Android only; elsewhere the notice is all.
    if (XC.type !== 'Android') return;
    const body = text('setup_k3_step_2_mobiledata_dlg');
    showFor(this.scope, new MConfirmDlg({ body, noCancel: true, okText: text('back') }));
  }

  private drawFound(entry: FoundGateway, password?: string): void {
    const rows = Object.entries({ 'NAME:': entry.NAME, 'MAC:': entry.MAC, 'VERSION:': entry.VER });
    fill(
      this.container,
      sheet(
        illustration(pictureFor(this.page, 'gateway_gefunden')),
        el('h2', null, text('found_gateway')),
        el('table', null, ...rows.map(([name, value]) => el('tr', null, el('th', null, name), el('td', null, value)))),
        sheetButtons({
          text: 'next',
          id: 'vantrelId-setup-kx-step2-nextBtn',
          run: () => void this.goOn(entry, password),
        }),
      ),
    );
    settle(this.container);
  }

  /** The user confirms the password with which the gateway is to be stored. */
  private async goOn({ IP }: FoundGateway, password?: string): Promise<void> {
    const { page, scope } = this;
    // Undefined means that the gateway asked for no password, and the step is passed without a
    // dialog. Otherwise the password must be on the page before nextStep, as the next step sends
    // it along with the credentials.
    if (password !== undefined) {
      const opened = await askPassword({ scope, address: IP, password });
      if (!opened || scope.ended) return;
      page.gwPwd = opened.password ?? '';
    }
    page.nextStep();
  }
}

/**
 * A brix has a fixed name. For other models, or none, the configured name wins, and the fallback
 * applies only when that is null or undefined.
 */
function accessPointName(model?: string): string {
  return model === 'brix' ? 'BrixGateway1-XXXXXX' : (CFG.defaults.gwApSsid ?? 'UXAGATEWAY-XXXXXX');
}

/** What a gateway tells about itself, in the form in which a search finds it. */
const entryOf = ({ dns, gw, hwv, ip, mac, name, sn, msv, vid }: Reply): FoundGateway => ({
  DNS: dns,
  GW: gw,
  HWV: hwv,
  IP: ip,
  MAC: mac,
  NAME: name,
  SN: sn,
  VER: msv,
  VID: vid,
});

/**
 * Returns true when the gateway must not be used, and has then shown why. A missing VID gives a
 * warning, a different one an error. Case does not matter, so "ab" equals "AB", and without a
 * configured VID any that is present passes.
 */
function isOfOtherVendor({ VID }: FoundGateway): boolean {
  const own = CFG.defaults.VID;
  if (!VID) MNoty.warning(text('t_err_wrong_vid'));
  else if (own && own.toLowerCase() !== VID.toLowerCase()) MNoty.error(text('t_err_wrong_vid'));
  else return false;
  return true;
}

/**
 * Holds one child view at a time, the list of networks or the form for the credentials; isTyping
 * tells which, and the arrow depends on it.
 */
export class KxStepView3 extends SetupStep {
  private container!: HTMLElement;
  private shown: View | null = null;
  private isTyping = false;

  render(container: HTMLElement): void {
    this.container = container;
    // Registered once, but it reads shown only when the scope ends, so it destroys whichever child
    // is there by then.
    this.scope.onEnd(() => destroy(this.shown));
    this.chooseNetwork();
  }

  /** From the form the arrow leads back to the networks. */
  canBack(): boolean {
    // True lets the page go back. False means that the arrow was used up here by the change from
    // the form to the list.
    if (!this.isTyping) return true;
    this.chooseNetwork();
    return false;
  }

  private chooseNetwork(): void {
    const chosen = (ssid: string): void =>
      this.swap(new CredentialsView(ssid, (credentials) => this.connect(credentials)), true);
    // Without a gateway on the page the fixed access point address is asked for the networks.
    this.swap(new NetworkListView({ address: this.page.gateway?.IP ?? ACCESS_POINT, chosen }), false);
  }

  /**
   * The old child is destroyed before its elements are removed, and the new one renders into an
   * empty container.
   */
  private swap(view: View, isTyping: boolean): void {
    destroy(this.shown);
    this.shown = view;
    this.isTyping = isTyping;
    this.container.replaceChildren();
    settle(this.container);
    view.render(this.container);
  }

  private connect(credentials: Credentials): void {
    const { page } = this;
    page.ssid = credentials.ssid;
    // A step that did not change must not send anything. The credentials go out only after the
    // page has moved on, with the password that the second step left there.
    if (!page.nextStep()) return;
    sendCredentials(this.scope, { address: page.gateway?.IP ?? ACCESS_POINT, password: page.gwPwd }, credentials);
  }
}
