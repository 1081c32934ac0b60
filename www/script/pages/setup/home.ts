/** The last steps for Wi-Fi gateways: the gateway comes into the home's network, is found there and stored. */
import type { FoundGateway } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import {
  findByMac,
  HomeNetworkView,
  illustration,
  isOwnRouter,
  JoiningView,
  networkName,
  searching,
  sheet,
  sheetButtons,
  storeGateway,
} from '../../services/joining';
import { el, fill } from '../../ui/dom';
import { text } from '../../ui/markup';
import { picture } from '../../ui/widgets';
import type { MSetupPage } from './page';
import { pictureFor, SetupStep } from './step';

/**
 * Brings a Wi-Fi gateway into the home's network and ends its setup. The first two steps leave the
 * work to JoiningView and HomeNetworkView and only tie their outcomes to the page, going on or
 * starting over. The last one looks for the gateway by its MAC, unless it was created with one
 * that is already found, and then stores it. All three hide the back arrow, so the way out is a
 * restart or the end.
 */
export class KxStepView4 extends SetupStep {
  render(container: HTMLElement): void {
    const { page } = this;
    page.showPrevBtn(false);
    const failed = (): void => page.restart();
    const joined = (): void => void page.nextStep();
    this.show(new JoiningView({ failure: 'setup_k3_step_4_failed', failed, joined }), container);
  }
}

export class KxStepView5 extends SetupStep {
  render(container: HTMLElement): void {
    const { page } = this;
    page.showPrevBtn(false);
    this.show(
      new HomeNetworkView(page.ssid, { next: () => page.nextStep(), restart: () => page.restart() }),
      container,
    );
  }
}

export class KxStepView6 extends SetupStep {
  constructor(
    page: MSetupPage,
    private readonly found?: FoundGateway,
  ) {
    // `found` is given when the page takes over a gateway that is in the home's network already;
    // in the normal order of steps it is missing and the search runs.
    super(page);
  }

  render(container: HTMLElement): void {
    this.page.showPrevBtn(false);
    if (this.found) this.succeed(container, this.found);
    else void this.search(container);
  }

  private async search(container: HTMLElement): Promise<void> {
    const { page, scope } = this;
    const restart = sheetButtons({ text: 'restartSetup', id: 'restart-setup-btn', run: () => page.restart() });
    // The search may last a minute and a half: nothing covers the way out.
    container.append(
      sheet(
        illustration('gateway_im_wlan'),
        networkName(page.ssid),
        el('p', { class: 'setup-searching', role: 'status' }, picture('icons/refresh.png', 'spin'), searching()),
        restart,
      ),
    );
    // An entry that is its own router isn't accepted as having arrived in the home's network.
    const isAtHome = (entry: FoundGateway): boolean => !isOwnRouter(entry);
    const found = await findByMac(scope, page.gateway?.MAC ?? '', isAtHome);
    // The setup may have been left during the long search; nothing may be drawn or stored then.
    if (scope.ended) return;
    if (found) return this.succeed(container, found);
    // The sheet with the failure takes the place of the searching one and gets the same restart
    // button, which moves over.
    fill(
      container,
      sheet(illustration(pictureFor(page, 'gateway_licht')), el('p', null, text('setup_k3_step_4_failed')), restart),
    );
  }

  private succeed(container: HTMLElement, found: FoundGateway): void {
    const { page } = this;
    fill(
      container,
      sheet(
        illustration(pictureFor(page, 'gateway_gefunden')),
        el('p', null, text('setup_k3_step_6_header')),
        el('strong', null, found.IP),
        sheetButtons({ text: 'next', id: 'vantrelId-setup-kx-step6-nextBtn', run: () => page.finish() }),
      ),
    );
    // The screen that opened the setup goes on with the gateway itself, so nothing is stored here.
    if (page._setupBackup) return;
    // `SERVER` stands behind the spread, so the app's server replaces one that the gateway may
    // have named.
    const info = SystemData.getK3Info({ ...found, SERVER: CFG.links.cloudAccessServer });
    storeGateway(found.NAME, { ...info, ...(page.gwPwd && { password: page.gwPwd }) });
  }
}
