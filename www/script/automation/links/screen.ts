/** Which devices a device drives directly: one screen for all kinds of links. */
import { Rules } from '../../../modules/gateway';
import { promised } from '../../core/async';
import type { GatewayObject } from '../../core/gateway';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { MGateway } from '../../services/gateway';
import { type GatewayIds, readGatewayIds } from '../../services/gateway-ids';
import { mergedSet } from '../../services/keeping';
import { saveRule } from '../../services/save-rule';
import { lacks } from '../../services/single-record';
import { el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { MEmptyListView } from '../../ui/widgets';
import { carryOut } from '../editor/carry-out';
import { MDevicePickerView } from '../editor/devices';
import { targetOf } from '../model/references';
import type { LinkKind } from './kinds';
import { isTarget, type LinkRule, linkFor, linksOf, type StoredLink, storedOf } from './records';

const NOTICE = 9000;

/**
 * Reads the links on opening and shows either a hint or the list of devices. Saving reads them
 * again, merges both states with the user's ticks and writes one rule for each part of the kind.
 */
export class MBaseLinkView extends View {
  private readonly gateway: GatewayObject;
  private readonly place = el('div', { class: 'links' });
  /**
   * Set by `read()`; whatever needs it has to run after that.
   */
  private ids!: GatewayIds;
  /** As they were when the screen opened. */
  private links: StoredLink[] = [];
  private offered: DeviceRecord[] = [];

  /** `keeper` is the gateway that keeps the links. */
  constructor(
    private readonly source: DeviceRecord,
    private readonly keeper: GatewayRecord,
    private readonly kind: LinkKind,
  ) {
    super();
    this.gateway = MGateway.getUXA(keeper)!;
  }

  render(container: HTMLElement): void {
    container.append(this.place);
    // Not awaited: the empty place stands at once and is filled when the gateway has answered.
    void this.load();
  }

  private async load(): Promise<void> {
    // An error that was reported and one that was thrown both end as false.
    const isRead = await busy(null, () => this.read()).catch(() => false);
    // Whoever closed the screen meanwhile must get neither a notice nor a step back from the page
    // they are on now.
    if (this.scope.ended) return;
    if (!isRead) {
      MNoty.warning(text('t_error_getting_gw_info'), NOTICE);
      return MPageHandler.back();
    }
    const { source, kind, ids } = this;
    // Leaves out devices that can't be referred to; `linkFor` relies on having a reference for
    // each chosen one.
    this.offered = kind.targets(source, ids).filter((device) => targetOf(device, ids));
    this.begin(this.links.length > 0);
  }
  private async read(): Promise<boolean> {
    const [error, ids] = await readGatewayIds(this.gateway);
    if (error) return false;
    // Must come before `storedLinks()`, which compares references by these ids.
    this.ids = ids;
    this.links = await this.storedLinks();
    return true;
  }

  protected begin(hasLinks: boolean): void {
    // Links without any device to offer show the empty page and the notice; without links the
    // notice waits for a tap on "Add".
    if (hasLinks && this.offered.length) this.drawTargets();
    else {
      this.drawEmpty();
      if (hasLinks) this.tellNone();
    }
  }

  private drawEmpty(): void {
    const add = (): void => {
      if (this.offered.length) this.drawTargets();
      else this.tellNone();
    };
    fill(this.place);
    new MEmptyListView()
      .setTitle(text('link2'))
      .setDescription(text('no_linked_devices'))
      .setCallback(add)
      .render(this.place);
  }
  protected tellNone(): void {
    MNoty.warning(text('t_err_no_supported_link_device'), NOTICE);
  }

  protected drawTargets(): MDevicePickerView<DeviceRecord> {
    const { offered, links, ids, place } = this;
    // Ticks show the links as they were on opening; `store()` takes the same state as its base.
    const linked = offered.filter((device) => isTarget(device, links, ids)).map(({ index }) => index);
    fill(place);
    const picker = this.show(new MDevicePickerView(offered, linked, text('select_devices_to_add')), place);
    new MFormBuilder().addButton('save', text('save'), 'blue', () => void this.save(picker.getData())).appendTo(place);
    return picker;
  }
  protected get hasTargets(): boolean {
    return this.offered.length > 0;
  }

  /** Whatever comes of it, the page goes: when it opens again it shows what is stored. */
  protected async save(chosen: DeviceRecord[]): Promise<void> {
    await carryOut({ gateway: this.keeper, request: () => this.store(chosen), done: 'success_general' });
    if (!this.scope.ended) MPageHandler.back();
  }

  /**
   * Throws before the first write if the list can't be relied on, so no rule is touched then.
   */
  private async store(chosen: DeviceRecord[]): Promise<void> {
    const { source, offered, links: before, ids, kind } = this;
    const now = await this.storedLinks();
    for (const [id] of before) {
      const isListed = now.some(([one]) => one === id);
      // A gateway that is restarting may list too few rules. A rule that was there on opening
      // counts as deleted only when asking for it by id confirms that.
      if (!isListed && !(await lacks(this.gateway, 'rle', id))) throw new Error('the list is not whole');
    }
    const linkedBy = (links: StoredLink[]): number[] =>
      offered.filter((device) => isTarget(device, links, ids)).map(({ index }) => index);
    // Another phone may have changed the links meanwhile: here counts what was ticked or unticked here.
    const mine = chosen.map(({ index }) => index);
    // If nothing was linked on opening, Lamp is ticked here and Lamp 2 was linked elsewhere
    // meanwhile, both end up linked.
    const linked = mergedSet({ base: linkedBy(before), mine, theirs: linkedBy(now) });
    // Filtering what was offered gives the order of the list, not that of the taps.
    const wanted = offered.filter(({ index }) => linked.includes(index));
    for (const part of kind.parts) {
      const stored = storedOf(part, now);
      const [first, ...further] = stored;
      const rule = linkFor(part, stored, { source, offered, chosen: wanted }, ids);
      // Without a stored rule and without a wanted one there is nothing to write. No id means a
      // new rule, null instead of a rule removes the stored one.
      if (rule || first) await this.write(first?.[0], rule);
      // The targets of duplicates are already in the rule written above, so they go after it: a
      // failure in between leaves a rule too many, but loses no target.
      for (const [id] of further) await this.write(id, null);
    }
  }
  private write(id: string | undefined, rule: LinkRule | null): Promise<unknown> {
    return saveRule(this.gateway, id, rule);
  }

  private async storedLinks(): Promise<StoredLink[]> {
    const { source, gateway, kind, ids } = this;
    const rules = await promised((done) => new Rules().getRulesbyGw(gateway, 'link', done));
    const links = linksOf(source, (rules ?? {}) as Record<string, LinkRule>, ids);
    // Rules of this source that fit no part of the kind are left out here, and so are never
    // rewritten.
    const own = kind.parts.flatMap((part) => storedOf(part, links));
    // A heater's link without a list of targets drives nothing.
    const bare = kind.dropsBare ? own.filter(([, { devices }]) => !devices) : [];
    // Not awaited, and failures are ignored: a rule that stays is found again at the next reading.
    // An empty list of targets doesn't count as bare.
    for (const [id] of bare) void this.write(id, null).catch(() => undefined);
    return own.filter((link) => !bare.includes(link));
  }
}

/** The devices of one pair of buttons. They come from a list of pairs, and lead back to it. */
export class MSelectButtoDevicesLinkView extends MBaseLinkView {
  private picker?: MDevicePickerView<DeviceRecord>;
  /**
   * Compares by index; there is nothing to compare until the picker is drawn.
   */
  private readonly guard = new Guard(() => this.picker?.getData().map(({ index }) => index));

  override canDestroy = (): boolean => this.guard.mayLeave();

  /**
   * Goes straight to the devices, linked or not: the empty page is skipped, as the user has just
   * chosen a pair.
   */
  protected override begin(): void {
    if (!this.hasTargets) {
      this.tellNone();
      return MPageHandler.back();
    }
    this.picker = this.drawTargets();
    // After the picker is drawn, because the guard reads its ticks.
    this.guard.begin();
  }
  protected override save(chosen: DeviceRecord[]): Promise<void> {
    // Before saving, which ends with a step back that the guard could otherwise hold up.
    this.guard.release();
    return super.save(chosen);
  }
}
