/** The gateways that a primary drives with its rules: which there are, and which could join. */
import type { GatewayRecord } from '../../core/records';
import { askList, gatewayWithMac, MGateway, type Secondary, secondariesIn } from '../../services/gateway';
import { MGatewayExtenderHandler } from '../../services/primaries';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import { MButtonView, MEmptyListView, MListView } from '../../ui/widgets';
import { GatewayScreen } from './screen';

/**
 * Lists the secondaries that a primary reports and lets the user join more to it. The first screen
 * reads the list when it is drawn and again whenever it is resumed; its `add` asks the shared
 * handler for free gateways and opens the second screen with them. There the user picks one or
 * more, which are joined in turn before the screen closes. In both screens `record` is the
 * primary.
 */
const ICON = 'settings/gateway.png';
const handler = new MGatewayExtenderHandler();

export class MUxaConnectedGatewaysView extends GatewayScreen {
  private loads = 0;

  protected draw(): void {
    void this.load();
  }
  override onResume(): void {
    void this.load();
  }

  private async load(): Promise<void> {
    // Drawing and resuming can start loads that overlap. Only the latest may draw: when load 1
    // answers after load 2 has begun, 1 differs from 2 and the answer is dropped.
    const load = ++this.loads;
    const [error, connected] = await this.wait(() => askList(this.gateway, '/api/gateways'));
    if (this.scope.ended || load !== this.loads) return;
    // Clearing waits for the answer, so the old rows stay until then and a repeated load doesn't
    // add a second list below the first.
    this.content.replaceChildren();
    if (error) this.content.append(el('p', { class: 'gateway-hint' }, text('errorgateway')));
    // Hubs of other vendors are in the same list.
    else this.drawList(secondariesIn(connected).filter(({ type = 'uxa' }) => type === 'uxa'));
  }

  private drawList(secondaries: Secondary[]): void {
    if (!secondaries.length) {
      return new MEmptyListView()
        .setDescription(text('t_no_extender_connected'))
        .setCallback(() => void this.add())
        .render(this.content);
    }
    const rows = secondaries.map((entry) => {
      // A secondary that the app has no record of still gets a row, told apart from others by its
      // MAC address where the entry has one.
      const name = gatewayWithMac(entry.mac)?.name ?? MUI.text('unknown_device');
      return { text: entry.mac ? `${name} (${entry.mac})` : name, icon: ICON, entry };
    });
    new MListView()
      .setList(rows)
      .setAutoScroll(false)
      .setCallback((row) => openScreen('connneted-gateway', row.entry, this.record, row.text))
      .render(this.content);
  }

  /** Also what the header's button does. */
  async add(): Promise<void> {
    const { record, gateway } = this;
    // Null stands for a failed request and an empty list for no gateway left to join; the two get
    // different notices. The promise wraps the handler's callback so that `wait` covers the screen
    // until it is called.
    const free = await this.wait(
      () =>
        new Promise<GatewayRecord[] | null>((resolve) => {
          void handler.getFreeGatewayExtender(gateway, record, (failed, found) => resolve(failed ? null : found));
        }),
    );
    // When the user has moved on, the answer neither shows a notice nor opens a screen over the
    // current one.
    if (!this.isInUse) return;
    if (!free) MNoty.warning(text('errorgateway'));
    else if (!free.length) MNoty.warning(text('t_info_all_gws_connected'));
    else openScreen('add-extender', record, free);
  }
}

export class MAddGatewayExtenderView extends GatewayScreen {
  constructor(
    record: GatewayRecord,
    private readonly free: GatewayRecord[],
  ) {
    super(record);
  }

  protected draw(): void {
    const button = new MButtonView().setText(text('add')).setType('blue').enable(false);
    const list = new MListView<{ text: string; icon: string; free: GatewayRecord }>()
      .setLabel(text('select_devices_to_add'))
      .setList(this.free.map((free) => ({ text: free.name, icon: ICON, free })))
      .setMultipleSelection(true)
      .setAutoScroll(false);
    const chosen = (): GatewayRecord[] => list.getValues().map(({ free }) => free);
    // Runs on changes of the selection, so the button is also disabled again when the last choice
    // is taken back.
    list.setCallback(() => button.enable(chosen().length > 0)).render(this.content);
    const place = el('div', { class: 'centered' });
    // The choice is read at the tap, not when the screen is drawn, when nothing is selected yet.
    button.setCallback(() => void this.add(chosen())).render(place);
    this.content.append(place);
  }

  /** Each gets its role in its own file, and the primary is told of it. One that fails doesn't stop the others. */
  private async add(chosen: GatewayRecord[]): Promise<void> {
    const failed: string[] = [];
    await this.wait(async () => {
      // One after the other: the next gateway starts only when the one before has its result.
      // `join` turns an error from the handler into false, which is why the loop goes on and just
      // notes the name.
      for (const record of chosen) if (!(await this.join(record))) failed.push(record.name);
    });
    // Leaving depends on the screen still being in use, the warnings don't: failures are told even
    // if the user has left meanwhile.
    this.leave();
    if (failed.length) MNoty.warnings(failed.map((name) => text('t_err_connecting_gw', name)));
  }
  private join(record: GatewayRecord): Promise<boolean> {
    // Another phone may have made this gateway the primary.
    if (MGateway.getLocalPrimary()?.index !== this.record.index) handler.saveLocalGw(this.record, true);
    return new Promise((resolve) =>
      handler.setGateway(MGateway.getUXA(record)!, record, false, (error) => resolve(!error)),
    );
  }
}
