/** The steps for gateways that are in the home's network by their cable. */

import type { FoundGateway } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import type { Reply } from '../../core/gateway';
import type { GatewayInfo } from '../../core/records';
import { MValidator } from '../../core/validator';
import {
  illustration,
  isStored,
  readGateway,
  searching,
  sheet,
  sheetButtons,
  storeGateway,
  unlocked,
} from '../../services/joining';
import { typedAt } from '../../services/proof';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MEmptyListView, MListView } from '../../ui/widgets';
import { SetupStep } from './step';

/**
 * Leads through the setup of a cabled gateway: instructions, the search, and a last sheet with the
 * address. The middle step does the work. An address from the list or from the form goes to
 * `connect`, and `take` then reads the gateway, has it unlocked, compares its hardware code with
 * the chosen model and leaves the result in `page.newGateway`. The last step shows the address
 * from there and ends the setup.
 */
const SEARCH_TIME = 2_000;
/** How the user knows the models, by hardware code. */
const K2_PLUS = 'EA';
/**
 * Used for the message about a wrong model: "EA" becomes "K2+", and a code that isn't listed
 * becomes an empty text.
 */
const NAMES: Record<string, string> = { [K2_PLUS]: 'K2+', CA: 'K3+' };

export class ProStepView1 extends SetupStep {
  render(container: HTMLElement): void {
    const { page } = this;
    // Opened for a given model, the setup can begin with this very step. There is nothing to
    // restart then, and the second button is left out.
    container.append(
      sheet(
        illustration('gateway_licht'),
        el('p', null, text('setup_k3pro_step_1_row_1')),
        el('p', null, text('setup_k3pro_step_1_row_2')),
        sheetButtons(
          { text: 'next', id: 'vantrelId-setup-pro-step1-nextBtn', run: () => page.nextStep() },
          !page.isAtFirstStep && { text: 'restart_setup', run: () => page.restart() },
        ),
      ),
    );
  }
}

export class ProStepView2 extends SetupStep {
  private readonly found = el('div', { class: 'setup-models' });
  /**
   * Built once and kept while the form is shown, so that the way back brings the same list with
   * what was found.
   */
  private readonly list = sheet(
    el('h2', null, text('select_gateway')),
    this.found,
    sheetButtons(
      { text: 'error_gw_not_in_list', id: 'manual-ip-btn', isQuiet: true, run: () => this.openForm() },
      { text: 'restart_setup', run: () => this.page.restart() },
    ),
  );
  /**
   * Null as long as the list is shown; canBack tells by it which of the two is on the screen.
   */
  private form: HTMLElement | null = null;
  private isTrying = false;

  render(container: HTMLElement): void {
    container.append(this.list);
    void this.search();
  }

  /** From the form the arrow leads back to the list. */
  canBack(): boolean {
    if (!this.form) return true;
    // The page stays on this step when it gets exactly false, so the arrow only swaps the form for
    // the list.
    this.form.replaceWith(this.list);
    this.form = null;
    return false;
  }

  private async search(): Promise<void> {
    const { page, scope } = this;
    const found = await page.discoverGateways(SEARCH_TIME);
    // The setup may have been closed during the search, and its step must not be drawn any more.
    if (scope.ended) return;
    // When another screen has opened the setup, the gateway may be stored already.
    this.drawFound(found.filter(({ MAC }) => !!page._setupBackup || !isStored(MAC)));
  }

  private drawFound(entries: FoundGateway[]): void {
    const icon = 'gateway_einrichten/gateway_lan.png';
    if (!entries.length) new MEmptyListView().setDescription(text('setup_no_gateway_detected')).render(this.found);
    else
      new MListView()
        .setList(entries.map(({ IP, MAC }) => ({ text: `${IP} (${MAC})`, icon, value: IP })))
        .setAutoScroll(false)
        .setCallback(({ value }) => void this.connect(String(value)))
        .render(this.found);
  }

  private openForm(): void {
    const form = new MFormBuilder();
    const save = (): void => {
      const address = form.getValue('ip').trim();
      // An address that fails the check never reaches `connect`; the form stays open with its
      // input, and the warning names what was typed, without outer spaces.
      if (MValidator.validateIP(address)) void this.connect(address);
      else MNoty.within(this).warning(text('t_validate_ip', { '%s': address }));
    };
    form.addInputText({ name: 'ip', label: text('ip_address'), enterCb: save });
    this.form = sheet(
      el('h2', null, text('enter_gateway_ip')),
      form.build(),
      sheetButtons(
        { text: 'save', id: 'save-ip-btn', run: save },
        { text: 'restart_setup', run: () => this.page.restart() },
      ),
    );
    this.list.replaceWith(this.form);
  }

  /** One attempt at a time: a second one would store the gateway again. */
  private async connect(address: string): Promise<void> {
    if (this.isTrying) return;
    this.isTrying = true;
    try {
      await this.take(address);
    } finally {
      // Also after an error. Otherwise the flag would stay set and later taps would do nothing.
      this.isTrying = false;
    }
  }

  private async take(address: string): Promise<void> {
    const { page, scope } = this;
    const first = await busy(searching(), () => readGateway(address), page.area);
    // The first reply may not be enough: `unlocked` gives the data together with the password, or
    // nothing, and then the step stays as it is.
    const opened = await unlocked(first, { scope, address });
    if (!opened || scope.ended) return;
    const { data, password } = opened;
    if (!data) return MNoty.warning(text('setup_no_gateway_detected'));
    const wanted = page.model?.version ?? '';
    // A reply without a code in either spelling counts as the chosen model. If "EA" is wanted and
    // the reply says "CA", the next line stops with a message that names the K2+, and nothing is
    // stored.
    const HWV = data.HWV ?? data.hwv ?? wanted;
    if (HWV !== wanted) return MNoty.info(text('t_error_wrong_gw_type', NAMES[wanted] ?? ''));
    // `HWV` is written back because infoOf looks only at that spelling. What typedAt returns comes
    // last and wins over fields of the same name.
    page.newGateway = { ...infoOf({ ...data, HWV }, password), ...typedAt(address) };
    // Must follow the line above, which makes the record. With `_setupBackup` set, the record is
    // only left on the page.
    if (!page._setupBackup) storeGateway(data.name ?? page.model?.name, page.newGateway);
    page.nextStep();
  }
}

/** The K2+ keeps the server that it names; the K3+ is reached by the app's. */
function infoOf(data: Reply, password?: string): GatewayInfo {
  const server = data.HWV === K2_PLUS ? data.server : CFG.links.cloudAccessServer;
  const { sid } = data;
  // The session id and the password are added only if they have a value, so no empty fields get
  // into the record.
  return { ...SystemData.getK2PlusInfo({ ...data, server }), ...(sid && { sid }), ...(password && { password }) };
}

export class ProStepView3 extends SetupStep {
  render(container: HTMLElement): void {
    const { page } = this;
    // The page shows the arrow again whenever the step changes, so this step has to hide it
    // itself. The gateway may be stored by now.
    page.showPrevBtn(false);
    container.append(
      sheet(
        illustration('gateway_gefunden'),
        el('h2', null, text('setup_k3pro_step_3_header')),
        el('strong', null, page.newGateway?.ip),
        sheetButtons({ text: 'next', id: 'vantrelId-setup-pro-step3-nextBtn', run: () => page.finish() }),
      ),
    );
  }
}
