/**
 * Adds a device to a room: settles the gateway, leads through its catalog to the screen that teaches the device in, and
 * ends with the new device's settings. Browsing and search are two roads, of which one is seen.
 */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import { el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder, textField } from '../../ui/forms';
import { drawWayOut, iconButton } from '../../ui/header';
import { MHelpKeyHandler } from '../../ui/help';
import { MInfy } from '../../ui/infy';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { MTabView, type StepView } from '../../ui/widgets';
import { catalogFor } from '../catalogs';
import {
  type CatalogItem,
  CODE_DEVICES,
  categoryIcon,
  categoryKeys,
  findItems,
  type ManufacturerItem,
  manufacturerItems,
  modelItems,
  searchItems,
} from '../catalogs/items';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { chosenGateway, refusalOf } from './gateway';
import { learnView } from './learn';
import { qrCodeItems } from './qrcodes';
import { ListStep, Road } from './road';

/**
 * Route name of this page; isOnTop compares the page handler's current page with it.
 */
export const ADD_DEVICE = 'add-device';

type Tab = { value: 'devicetype' | 'qrcode' };
const TABS: Tab['value'][] = ['devicetype', 'qrcode'];
/** Manufacturers whose models are told apart in the help. */
const EXPLAINED = ['eimsig', 'winkhaus'];

const explanation = (key: string): MFormBuilder => new MFormBuilder().addInfo(text(key), undefined, true);
const textOf = (name: string): string => text(name).toString();

export class MAddDeviceView extends View {
  private gateway!: GatewayRecord;
  /**
   * Flat product list that search filters. It is rebuilt at each tab switch and stays empty if the
   * gateway has no catalog.
   */
  private products: CatalogItem[] = [];
  private tab: Tab['value'] = 'devicetype';
  /**
   * Decides which road the road getter returns, so back, push and draw act on the road that is
   * seen.
   */
  private isOnSearch = false;
  /**
   * Raised once a stored device is found and not lowered again: from then on the tabs, the search
   * bar and the back arrow stay hidden.
   */
  private isAdded = false;
  /** Ends when the other tab is opened. */
  private content!: Scope;
  /**
   * Both roads belong to the content scope and are replaced together at a tab switch, so neither
   * may be kept across one.
   */
  private browsing!: Road;
  private searching!: Road;
  /**
   * First step of the search road. A new term filters this list in place instead of pushing
   * another step.
   */
  private hits!: ListStep;

  private readonly tabs = new MTabView<Tab>();
  private readonly backArrow = iconButton('icons/arrow/left.png', MUI.text('back'), () => this.back());
  private readonly searchBar = textField({
    name: 'device-search',
    placeholder: textOf('search'),
    // Trimming makes a term of mere spaces count as empty, which leads back to browsing.
    editCallback: ({ value }) => this.search(value.trim()),
  });
  /** What the user chose last. */
  private readonly caption = el('span', { class: 'add-device-caption' });
  private readonly bar = el('div', { class: 'add-device-bar' }, this.backArrow, this.caption, this.searchBar);
  private readonly area = el('div', { class: 'tabs-content' }, this.bar);

  constructor(
    private readonly room: number,
    readonly deviceCategory?: string,
  ) {
    super();
    this.backArrow.classList.add('back-btn-main');
  }

  render(root: HTMLElement): void {
    root.classList.add('add-device');
    void this.begin(root);
  }

  /**
   * Each way out before the tabs leaves the screen without roads: no gateway at all, none chosen,
   * or one that is refused. The first and the last put an explanation in place of the tabs.
   */
  private async begin(root: HTMLElement): Promise<void> {
    if (!MGateway.getFirstGw()) return void explanation('t_no_gateway').appendTo(root);
    const gateway = await chosenGateway(this.scope, () => this.isOnTop);
    if (!gateway) return this.leave();
    const refusal = await refusalOf(gateway);
    // The page may have been left while the refusal was being looked up; nothing may be drawn or
    // subscribed after that.
    if (this.scope.ended) return;
    if (refusal) return void explanation(refusal).appendTo(root);
    // Has to be set before the tabs exist, since onTabSwitch reads it for the catalog and for the
    // list of QR codes.
    this.gateway = gateway;
    // Bound to the page's scope and not to the content scope, so that it outlives a tab switch.
    this.scope.add(MEvents.on(MEvents.DEVICE_ADDED, (_event, index, next) => void this.onAdded(index, next)));
    this.scope.onEnd(() => MInfy.hide());
    this.tabs
      .setTabs(TABS.map((value) => ({ value, text: text(value) })))
      .setCallback(({ value }) => this.onTabSwitch(value))
      .setActive(0)
      .render(root);
    root.append(this.area);
    // Opens the camera category as if the user had tapped it. It pushes onto the browsing road,
    // which onTabSwitch creates, so it must come after the tabs are set up.
    if (this.deviceCategory === 'cam') this.openCategory(this.deviceCategory);
  }

  private get road(): Road {
    return this.isOnSearch ? this.searching : this.browsing;
  }
  /**
   * A gateway of unknown type is looked up as an empty name, which gives undefined; users of the
   * catalog have to handle that.
   */
  private get catalog() {
    return catalogFor(MGateway.getGatewayType(this.gateway) ?? '');
  }

  // What is seen

  private onTabSwitch(tab: Tab['value']): void {
    // The old content ends before anything new is built, so a teach-in still waiting for its view
    // finds its scope ended and drops the view. The first call has no content yet.
    this.content?.end();
    this.content = this.scope.child();
    this.tab = tab;
    this.isOnSearch = false;
    // Cleared together with isOnSearch, so that the field and the road in view agree.
    this.searchBar.querySelector('input')!.value = '';
    const { catalog } = this;
    this.products = catalog ? searchItems(catalog, textOf) : [];
    this.browsing = new Road(this.content, () => this.draw());
    this.searching = new Road(this.content, () => this.draw());
    this.hits = new ListStep<CatalogItem>('select_device', [], (item) => this.teach(item));
    this.area.replaceChildren(this.bar);
    // Both roads are drawn into the same area; draw then shows one and hides the other.
    for (const { steps } of [this.browsing, this.searching]) steps.render(this.area);
    this.searching.steps.add(this.hits);
    this.browsing.steps.add(tab === 'qrcode' ? this.qrCodeList() : this.categoryList());
  }

  /** A new device's settings are left by their own buttons. */
  private draw(): void {
    // At the start means that the road in view has no earlier step and no device was added. After
    // a category is chosen there is an earlier step, so tabs and search bar vanish and the back
    // arrow appears.
    const isAtStart = !this.road.steps.hasPrev() && !this.isAdded;
    this.tabs.getView().hidden = !isAtStart;
    // Search covers the catalog's products and not the QR code items, so the QR tab goes without
    // the bar.
    this.searchBar.hidden = !isAtStart || this.tab === 'qrcode';
    this.backArrow.hidden = isAtStart || this.isAdded;
    fill(this.caption, this.isAdded ? '' : this.road.caption);
    this.browsing.steps[this.isOnSearch ? 'hide' : 'show']();
    this.searching.steps[this.isOnSearch ? 'show' : 'hide']();
    drawWayOut(this.area, !isAtStart);
    if (this.isAdded) MPageHandler.hideBackBtnHeader();
  }
  /**
   * The default road is read at the moment of the call. Callers that had to wait pass the road
   * they started on. The result is true because a step was opened; teach answers false when none
   * was.
   */
  private push(caption: string, step: StepView | View, road = this.road): true {
    road.push(caption, step);
    this.draw();
    return true;
  }
  private back(): void {
    MInfy.hide();
    const { steps } = this.road;
    // Only an explicit false from the current view blocks the way back; a view without canBack, or
    // one that returns nothing, lets it pass.
    if (steps.getCurrent()?.view?.canBack?.() === false) return;
    steps.prev();
    this.draw();
  }
  /** Another page may have been opened over this one, or this one left. */
  private get isOnTop(): boolean {
    return !this.scope.ended && MPageHandler.current()?.name === ADD_DEVICE;
  }
  /**
   * Does nothing when another page lies on top, since going back would then close that page
   * instead of this one.
   */
  private leave(): void {
    if (this.isOnTop) MPageHandler.back();
  }

  // The lists

  private categoryList(): StepView {
    const items = categoryKeys(this.catalog, CFG.deviceTypeOrder).map((value) => ({
      text: textOf(value),
      icon: categoryIcon(value),
      value,
    }));
    return new ListStep('select_devicetype', items, ({ value }) => this.openCategory(value));
  }
  private openCategory(category: string): Promise<boolean> | boolean {
    const { catalog } = this;
    // Code devices have no manufacturer to choose, so an item is made up on the spot. Its text is
    // empty, hence the category's name is passed as the caption.
    if (category === CODE_DEVICES) return this.teach({ text: '', value: 'ir_remote', target: null }, textOf(category));
    // Without a catalog the step still opens, with an empty list.
    const items = catalog ? manufacturerItems(catalog, category, textOf) : [];
    return this.push(
      textOf(category),
      new ListStep('select_manufacturer', items, (item) => this.openManufacturer(item)),
    );
  }
  private openManufacturer(item: ManufacturerItem): Promise<boolean> | boolean {
    // A manufacturer without models is itself the product and goes straight to its teach-in.
    if (!item.devices.length) return this.teach(item);
    const vendor = item.text.toLowerCase();
    // False for other vendors. The explain callback tests it again, so it does nothing when there
    // is no help to show.
    const help = EXPLAINED.includes(vendor) && MHelpKeyHandler.resolveDeviceKey(vendor, 'profile');
    const explain = (): void => void (help && MInfy.setKey(help).show());
    const models = modelItems(item, textOf);
    return this.push(item.text, new ListStep('select_device', models, (model) => this.teach(model), explain));
  }
  private qrCodeList(): StepView | HTMLElement {
    const items = qrCodeItems(this.gateway);
    if (!items.length) return new MFormBuilder().addInfo(text('no_options_for_gw')).build();
    return new ListStep('select_manufacturer', items, (item) => this.teach(item));
  }
  private search(term: string): void {
    this.isOnSearch = term !== '';
    // An empty term leaves the hits as they were; the search road is hidden then anyway.
    if (this.isOnSearch) this.hits.showOnly(findItems(this.products, term));
    this.draw();
  }

  // The teach-in

  private async teach(item: CatalogItem, caption = item.text): Promise<boolean> {
    // Taken before the wait, because a tab switch or a new search term may replace content and
    // road while the view loads. The finished view has to land on the road whose steps it was
    // given.
    const { room, gateway, content, backArrow, road } = this;
    const view = await learnView(item, { room, gateway, steps: road.steps, backArrow });
    if (content.ended) return false;
    if (view) {
      MInfy.hide();
      return this.push(caption, view, road);
    }
    MNoty.info('not implemented yet');
    return false;
  }

  /** Without an index several devices were stored, or there is nothing to set. */
  private async onAdded(index?: number, nextChannel?: () => void): Promise<void> {
    MInfy.hide();
    if (index === undefined) return this.leave();
    const device = SystemData.getDevice(index);
    // An index for which no device is stored is ignored, and the screen stays as it is.
    if (!device) return;
    // Raised before the wait, so that a draw in the meantime already hides the back arrow and the
    // tabs.
    this.isAdded = true;
    const settings = await MDeviceSettingsViewFactory.getView(device, true, !!nextChannel, nextChannel);
    if (this.scope.ended) return;
    this.road.finish(settings);
    this.draw();
  }
}
