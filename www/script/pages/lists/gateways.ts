/** The home gateways and the LAN hubs behind them, each with its own screen. */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { MGatewayDetailViewFactory } from '../../devices/gateways/detail';
import { hubPicture, isHubType } from '../../devices/gateways/hub-types';
import { Columns } from '../../ui/columns';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openOnce } from '../../ui/viewpage';
import { MEmptyListView, MMenuListView } from '../../ui/widgets';
import { drawTiles } from '../tiles';

const HOME = 'settings/gateway.png';

/**
 * A 'uxa' record with a hardware version is a home gateway. Without one its type names the hub,
 * and 'alpha2' counts as the hub 'alpha'. So { sys: 'uxa', type: 'alpha' } gets the picture of
 * that hub, while { sys: 'hm', type: 'fritz' } gets none, as its type is not looked at.
 */
function picturePath({ sys, hwv, type }: GatewayRecord['info']): string | undefined {
  if (sys === 'uxa' && hwv) return HOME;
  const hub = sys === 'alpha2' ? 'alpha' : sys === 'uxa' ? type : undefined;
  return isHubType(hub) ? hubPicture(hub) : undefined;
}

export const MGatewayIconFactory = {
  get(record: GatewayRecord): string | undefined {
    // Gives the finished icon address, whereas entries() hands on the bare path. Without a path
    // the result is undefined and MUI.icon() is not called.
    const path = picturePath(record.info);
    return path && MUI.icon(path);
  },
};

interface GatewayEntry {
  text: string;
  icon?: string;
  value: number;
}
/**
 * Read anew for every drawing, so that added, renamed and deleted gateways show.
 */
const entries = (): GatewayEntry[] =>
  SystemData.getGateways(({ info }) => info.sys !== 'cloudservice', true).map((record) => ({
    text: record.name,
    icon: picturePath(record.info),
    value: record.index,
  }));

const noGateway = (add: () => void): MEmptyListView =>
  new MEmptyListView().setDescription(text('no_gateway')).setCallback(add);

export class MGatewayListView extends View {
  /** `add` is what the empty list offers. */
  constructor(private readonly add: () => void = () => {}) {
    super();
  }

  render(container: HTMLElement): void {
    const draw = (): void => drawTiles(container, entries(), ({ value }) => this.open(value), noGateway(this.add));
    draw();
    const { GATEWAY_ADDED, GATEWAY_EDITED, GATEWAY_DELETED } = MEvents;
    // Handing the subscription to the scope ends it with the view; otherwise draw would go on
    // writing into a container that is gone.
    this.scope.add(MEvents.on(GATEWAY_ADDED, GATEWAY_EDITED, GATEWAY_DELETED, draw));
  }

  private open(index: number): void {
    // The view comes by callback, perhaps late. The guard ties the callback to the scope of this
    // list, and a null view opens no page.
    const found = this.scope.guard((view: View | null) => {
      if (view) openOnce({ id: 'gateway-detail', icon: HOME, title: text('gateways'), view });
    });
    void MGatewayDetailViewFactory.getView(index, found);
  }
}

export class MTabletGatewayListView extends View {
  private readonly columns = new Columns(this.scope);
  private menu = new MMenuListView<GatewayEntry>();
  /**
   * The position in the menu, not the index of the gateway record.
   */
  private chosen = 0;

  constructor(private readonly add: () => void = () => {}) {
    super();
  }

  render(container: HTMLElement): void {
    this.columns.render(container);
    this.drawFirst();
    this.scope.add(MEvents.on(MEvents.GATEWAY_ADDED, MEvents.GATEWAY_DELETED, () => this.drawFirst()));
  }
  override onResume(): void {
    this.columns.onResume();
  }
  /**
   * Leaves the decision to the screen that is shown. With none shown, or one that has no objection
   * to make, the answer is true.
   */
  override canDestroy(): boolean {
    return this.columns.current?.canDestroy?.() ?? true;
  }

  private drawFirst(): void {
    // Set back before drawMenu(), which puts the focus on this position. After a deletion the old
    // position might lie beyond the end of the menu.
    this.chosen = 0;
    this.columns.show(null);
    // With no gateway left there is nothing to open, and the columns have been offered the empty
    // view instead.
    const [first] = this.drawMenu();
    if (first) this.open(first.value);
  }

  /** Drawn again with every choice, so that changed names show. */
  private drawMenu(): GatewayEntry[] {
    const gateways = entries();
    this.menu = new MMenuListView<GatewayEntry>();
    this.columns.offer(gateways, this.menu, noGateway(this.add));
    this.menu.setActiveFocus(this.chosen).setCallback(({ value }, index) => this.choose(value, index));
    return gateways;
  }

  private choose(gateway: number, index: number): void {
    // The screen that is open is asked before anything changes. `chosen` is set before open(),
    // because open() remembers it to recognise a late answer.
    if (this.canDestroy()) {
      this.chosen = index;
      this.open(gateway);
    }
    // The screen stays while something in it is wrong.
    this.menu.setActiveFocus(this.chosen);
  }

  private open(gateway: number): void {
    // Remembers the position for which the view is asked. If 1 is chosen and then 2 before the
    // first answer, that answer finds 2 instead of 1 and is dropped, so it can't cover the later
    // choice.
    const { chosen } = this;
    const found = this.scope.guard((view: View | null) => {
      // A hub's home gateway is asked first: meanwhile the user may have chosen another.
      if (this.chosen !== chosen) return;
      // Puts the focus on the new choice, since `chosen` has changed by now, and comes before the
      // detail is shown.
      this.drawMenu();
      this.columns.show(view);
      if (!view) MNoty.info(text('to implement'));
    });
    void MGatewayDetailViewFactory.getView(gateway, found);
  }
}
