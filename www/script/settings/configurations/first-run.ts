/** Loads a configuration in place of setting a gateway up: out of the account, or from a gateway in the network. */
import type { FoundGateway } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { confirmed } from '../../devices/confirm';
import { drawTiles } from '../../pages/tiles';
import { MAccountHandler } from '../../services/account';
import { MGatewayConfigHandler } from '../../services/backup/gateway-config';
import { MGateway } from '../../services/gateway';
import { readGateway, unlocked } from '../../services/joining';
import { searchAnew } from '../../services/search';
import { MStartUpHandler } from '../../services/startup';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MListView, MStepsView, type StepView } from '../../ui/widgets';
import { MConfigurationsListView } from './list';

/**
 * Shows two tiles and, after a tap, puts one further step over them: the account's configurations,
 * or the gateways that a fresh search finds in the network. The account way goes through the login
 * screen first when there is no login yet. The gateway way runs from the search to a list, and
 * from the tapped entry through reading, unlocking and confirming to the load itself. Once the
 * view's scope has ended, no further step is added, and a gateway just unlocked is not loaded.
 */
const SEARCH_TIME = 5_000;
const icon = 'settings/config_download.png';

/**
 * Compares without regard to case, so a reported HWV of "Ab1" matches a configured version "aB1".
 * A gateway that matches no entry of CFG.gateways is left out of the list.
 */
const isKnownModel = ({ HWV }: FoundGateway): boolean =>
  Object.values(CFG.gateways).some(({ version }) => version.toLowerCase() === HWV.toLowerCase());

export class MLoadConfigsMenuView extends View {
  private readonly steps = new MStepsView(this.scope);

  render(root: HTMLElement): void {
    const tiles = [
      { text: text('from_cloud'), icon, run: () => this.fromCloud() },
      { text: text('from_gateway'), icon, run: () => void this.fromGateway() },
    ];
    this.steps.render(root).add({ render: (step) => drawTiles(step, tiles, ({ run }) => run()) });
  }
  /**
   * Going back is used up by the steps first: while prev() finds an earlier step the page stays,
   * and it may only go from the start tiles.
   */
  override canDestroy(): boolean {
    return !this.steps.prev();
  }

  private goTo(step: StepView): void {
    // A second tap while the step slides in opens no second one.
    if (!this.scope.ended && !this.steps.hasPrev()) this.steps.add(step).next();
  }

  private fromCloud(): void {
    const list = (): void => this.goTo(new MConfigurationsListView());
    if (new MAccountHandler().getAuth()) return list();
    openScreen('login', {
      isSetup: true,
      // Runs after the login. The login screen has to be left first, because the list is a step of
      // this view, which lies beneath it.
      success: () => {
        MPageHandler.back();
        list();
      },
    });
    MNoty.info(text('auth_required_login'));
  }

  private async fromGateway(): Promise<void> {
    const found = await busy(text('searching_may_take_some_time'), () => searchAnew(SEARCH_TIME, this.scope));
    const gateways = found.filter(isKnownModel);
    // The search takes seconds, and the user may have left meanwhile. Then neither the message nor
    // the list should appear on another screen.
    if (this.scope.ended) return;
    if (!gateways.length) return MNoty.info(text('setup_no_gateway_detected'));
    const list = new MListView<{ text: string; subtext: string; entry: FoundGateway }>()
      .setLabel(text('select_gateway'))
      .setList(gateways.map((entry) => ({ text: `${entry.IP} (${entry.MAC})`, subtext: entry.NAME, entry })))
      .setAutoScroll(false)
      .setCallback(({ entry }) => void this.loadFrom(entry));
    this.goTo({ render: (step) => list.render(step) });
  }

  private async loadFrom(entry: FoundGateway): Promise<void> {
    const { scope } = this;
    const first = await busy(null, () => readGateway(entry.IP));
    const opened = await unlocked(first, { scope, address: entry.IP, hint: entry.NAME });
    if (!opened || scope.ended) return;
    if (!(await confirmed(text('load_config_from_gateway_confirm'), text('yes'), text('no'), { title: entry.NAME })))
      return;
    // The password is added only when unlocking yielded one. Otherwise the spread adds nothing,
    // and info has no password key at all.
    const info = { ...SystemData.getK3Info({ ...entry }), ...(opened.password && { password: opened.password }) };
    // This gateway comes from the search and not from the stored ones, so a record is made up for
    // the handler, with just an index, a name and the info. The cast passes it off as a full one.
    const gateway = MGateway.getUXA({ index: 0, name: entry.NAME, info } as GatewayRecord)!;
    const { success } = await busy(text('loading_config'), () => new MGatewayConfigHandler().load(gateway));
    if (!success) return MNoty.error(text('request_error'));
    openScreen('dashboard');
    MNoty.success(text('request_success'));
    MStartUpHandler.checkLoaded();
  }
}
