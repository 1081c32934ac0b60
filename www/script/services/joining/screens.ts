/** The screens that lead a gateway into a Wi-Fi network, for the first setup and for a later change. */
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { MConfirmDlg } from '../../ui/dialogs';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy, MOverlay } from '../../ui/overlay';
import { MListView } from '../../ui/widgets';
import { areaOf, illustration, networkName, type SheetButton, searching, sheet, sheetButtons, showFor } from './sheet';
import { type Credentials, problemsOf, scanNetworks } from './wifi';

/** Seconds that a gateway gets to join a network, and how often. */
const WAIT = 15;
const MOST_WAITS = 3;
const SECOND = 1_000;
/** The tap that has led here would take the focus away again. */
const FOCUS_AFTER_TAP = 100;

interface NetworkListOptions {
  /** Of the gateway, whose view counts: the phone may see other networks. */
  address: string;
  /** A network of several routers is listed once. */
  isUnique?: boolean;
  /** Without a name the user types it. */
  chosen: (ssid: string) => void;
}

export class NetworkListView extends View {
  constructor(private readonly options: NetworkListOptions) {
    super();
  }

  render(container: HTMLElement): void {
    void this.load(container);
  }

  private async load(container: HTMLElement): Promise<void> {
    const { address, isUnique, chosen } = this.options;
    const place = el('div', { class: 'network-list' });
    const manually = sheetButtons({
      text: 'wifi_not_in_list',
      id: 'manual-wifi-btn',
      isQuiet: true,
      run: () => chosen(''),
    });
    container.append(sheet(el('h2', null, text('choose_wifi_network_to_connect')), place, manually));
    const scanned = await busy(searching('serching_networks'), () => scanNetworks(address), areaOf(container));
    if (this.scope.ended) return;
    const names = isUnique ? [...new Set(scanned)] : scanned;
    new MListView()
      .setList(names.map((ssid) => ({ text: ssid, icon: 'gateway_einrichten/wifi.png', value: ssid })))
      .setAutoScroll(false)
      .setCallback(({ value }) => chosen(String(value)))
      .render(place);
  }
}

export class CredentialsView extends View {
  private readonly form = new MFormBuilder();

  constructor(
    private readonly ssid: string,
    private readonly entered: (credentials: Credentials) => void,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const { form, ssid } = this;
    form.addInputText({ name: 'ssid', label: 'SSID', value: ssid });
    form.addPasswordInput({ name: 'pswd', label: text('password'), enterCb: () => this.connect() });
    const connect: SheetButton = {
      text: 'wifi_connect',
      id: 'vantrelId-setup-kx-step3-wifi-connect',
      run: () => this.connect(),
    };
    container.append(sheet(el('h2', null, text('t_enter_wifi_cred')), form.build(), sheetButtons(connect)));
    const first = container.querySelector<HTMLElement>(`input[name=${ssid ? 'pswd' : 'ssid'}]`);
    this.scope.after(FOCUS_AFTER_TAP, () => first?.focus({ preventScroll: true }));
  }

  private connect(): void {
    const credentials = { ssid: this.form.getValue('ssid').trim(), password: this.form.getValue('pswd').trim() };
    const problems = problemsOf(credentials);
    if (problems.length) MNoty.within(this).warnings(problems);
    else this.entered(credentials);
  }
}

interface JoiningOptions {
  /** The text that says what to do when the gateway doesn't come into the network. */
  failure: TextKey;
  failed: () => void;
  joined: () => void;
}

/** Only the user sees the gateway's light: the app waits, and asks. */
export class JoiningView extends View {
  private waits = 0;
  private area?: HTMLElement;

  constructor(private readonly options: JoiningOptions) {
    super();
  }

  render(container: HTMLElement): void {
    this.area = areaOf(container);
    const id = (answer: string): string => `vantrelId-setup-kx-step4-${answer}Btn`;
    container.append(
      sheet(
        illustration('gateway_licht_wlan'),
        el('h2', null, text('setup_k3_step_4_footer')),
        sheetButtons(
          { text: 'no', id: id('no'), run: this.options.joined },
          { text: 'yes', id: id('yes'), run: () => this.onFlashing() },
        ),
      ),
    );
    void this.wait();
  }

  private onFlashing(): void {
    if (this.waits < MOST_WAITS) return void this.wait();
    const { failure, failed: callback } = this.options;
    showFor(this.scope, new MConfirmDlg({ body: text(failure), noCancel: true, callback }));
  }

  private async wait(): Promise<void> {
    this.waits++;
    const left = (seconds: number) => text('setup_k3_step_4_dialog', seconds);
    const countDown = async (): Promise<void> => {
      for (let seconds = WAIT; seconds > 0 && !this.scope.ended; seconds--) {
        MOverlay.updateText(left(seconds), this.area);
        await this.scope.pause(SECOND);
      }
    };
    await busy(left(WAIT), countDown, this.area);
  }
}

interface HomeNetworkOptions {
  next: () => void;
  /** For those who have no other way back. */
  restart?: () => void;
}

/** The phone was in the gateway's own network, which is gone now. */
export class HomeNetworkView extends View {
  constructor(
    private readonly ssid: string,
    private readonly options: HomeNetworkOptions,
  ) {
    super();
  }

  render(container: HTMLElement): void {
    const { next, restart } = this.options;
    container.append(
      sheet(
        illustration('gateway_im_wlan'),
        el('h2', null, text('t_connectToNetwork')),
        networkName(this.ssid),
        el('p', null, text('t_next_aftwards')),
        sheetButtons(
          { text: 'next', id: 'vantrelId-setup-kx-step5-nextBtn', run: next },
          restart && { text: 'restart_setup', run: restart },
        ),
      ),
    );
  }
}
