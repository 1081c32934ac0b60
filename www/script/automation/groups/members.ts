/** The page on which the members of a device group are ticked. */
import { codesOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import type { Reply } from '../../core/gateway';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { secondariesIn } from '../../services/gateway';
import { GatewayIds } from '../../services/gateway-ids';
import { type GroupMember, MCodeUxaDevHandler, MDeviceGroupHandler, type MemberRow } from '../../services/small';
import { el, fill } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { MListView } from '../../ui/widgets';
import { SEARCHED_FROM } from '../editor/ask';
import { kindOf, memberOf, sameDevice } from '../model/references';
import type { MGroupStore } from './store';

/** Another gateway by the number that the primary gave it. */
export type Connected = Record<string, Reply>;

/**
 * The settings page and the member page both make their handler here, so both lists of members
 * come from the same store, group and gateway. The factory method is handed over uncalled.
 */
export const groupHandler = (edited: MGroupStore, group: DeviceRecord, gateway: GatewayRecord): MDeviceGroupHandler =>
  new MDeviceGroupHandler(edited, group, gateway, MDeviceGroupFactory.get);

/** All devices that can be members, with the members that the group has now. */
export function membersOf(handler: MDeviceGroupHandler, connected: Connected): MemberRow[] {
  // The rows come through a callback, yet they are returned directly. This holds only as long as
  // `getDeviceList` calls back before it returns; a later call would find the empty list already
  // given away.
  let found: MemberRow[] = [];
  handler.getDeviceList(connected, (rows) => {
    found = rows;
  });
  return found;
}

/**
 * Works on the store of the settings page that opened it. The rows are gathered once, `draw` shows
 * all or some of them, and `apply` turns the ticks into a new member list. Nothing is sent to the
 * gateway for the group itself until the settings page saves.
 */
export class MGroupSelectDevicesView extends View {
  private readonly handler: MDeviceGroupHandler;
  private readonly ids: GatewayIds;
  private readonly rows: MemberRow[];
  private readonly list = new MListView<MemberRow>().setMultipleSelection(true);
  private readonly place = el('div', { class: 'group-members' });
  private readonly info = el('p', { class: 'info' });
  private readonly button: HTMLElement;
  private readonly typeName: string;
  /**
   * What the list shows at the moment. `apply` needs it to tell a row that was unticked from one
   * that was filtered away.
   */
  private shown: MemberRow[] = [];

  constructor(
    private readonly edited: MGroupStore,
    group: DeviceRecord,
    isNew: boolean,
    gateway: GatewayRecord,
    connected: Connected,
  ) {
    super();
    this.ids = new GatewayIds(gateway, secondariesIn(connected));
    this.handler = groupHandler(edited, group, gateway);
    // The filter runs at once, and `canBeMember` reads `ids`, so `ids` must be set before this
    // line.
    this.rows = membersOf(this.handler, connected).filter(this.canBeMember);
    this.typeName = MUI.text(group.info.type ?? '');
    const label = text(isNew ? 'add' : 'apply');
    this.button = new MFormBuilder().addButton('apply', label, 'blue', () => void this.apply()).build();
  }

  /**
   * Present members pass without a test, or they could not be unticked. A row whose value names no
   * known device passes too; `newMember` gives null for it later.
   */
  private canBeMember = ({ value, groupDev }: MemberRow): boolean => {
    const device = SystemData.getDevice(value);
    if (groupDev || !device) return true;
    const { info } = device;
    // The gateway can't reach what only the phone speaks to.
    const isReached = !info.ip || !info.id;
    // A code device needs no reference yet, since its commands are checked when it is applied. For
    // other kinds a trial reference with an empty type shows whether they can be referred to at
    // all.
    return isReached && (kindOf(info) === 'code' || !!memberOf(device, '', this.ids));
  };

  render(container: HTMLElement): void {
    // A member of another type would be out of sight.
    const isFiltered = !this.rows.some(({ groupDev, otherType }) => groupDev && otherType);
    const filter = new MFormBuilder().addSwitch({
      name: 'filter',
      label: text('filter_by_type', this.typeName),
      value: isFiltered,
      callback: (isOn) => this.draw(isOn),
    });
    container.append(el('div', { class: 'group-selection' }, filter.build(), this.info, this.place, this.button));
    this.list.render(this.place);
    this.draw(isFiltered);
  }

  private draw(isFiltered: boolean): void {
    this.shown = this.rows.filter(({ otherType }) => !isFiltered || !otherType);
    const { list, shown, info } = this;
    list
      .setList(shown)
      .setSearch(shown.length >= SEARCHED_FROM)
      .setCheckedItems(shown.filter(({ groupDev }) => groupDev).map(({ value }) => value))
      .rerender();
    fill(info, isFiltered ? text('t_no_device_found_to_add_type', this.typeName) : text('t_no_device_found_to_add'));
    info.hidden = shown.length > 0;
    this.place.hidden = this.button.hidden = !shown.length;
  }

  /** Members out of sight stay: nobody has taken them out. */
  private async apply(): Promise<void> {
    // A `Set` finds objects by identity, so the list has to hand back the very row objects that it
    // was given.
    const ticked = new Set(this.list.getValues());
    // Say A and C are members, B is not, and the filter hides C. If A is unticked and B ticked,
    // the result is B and C: A and B go by their ticks, C by its present membership.
    const chosen = this.rows.filter((row) => (this.shown.includes(row) ? ticked.has(row) : row.groupDev));
    const devicesJSON = await busy(null, async () => {
      const members: GroupMember[] = [];
      // Present members keep their entry as it is, and only new ones are built, one after the
      // other. Of two entries for the same device the first stays.
      for (const row of chosen) {
        const member = row.groupDev ?? (await this.newMember(row));
        // A device that stands in two rooms is one member.
        if (member && !members.some((known) => sameDevice(known, member, this.ids))) members.push(member);
      }
      return members;
    });
    // If the page was left during the wait, the store stays as it was, and `back` doesn't close
    // whatever page is open by then.
    if (this.scope.ended) return;
    this.edited.dispatch({ type: 'DEVICES.SET', devicesJSON });
    MPageHandler.back();
  }

  /** Nothing for a code device that lacks a command, or that the primary doesn't take. */
  private async newMember({ value }: MemberRow): Promise<GroupMember | null> {
    const device = SystemData.getDevice(value);
    if (!device) return null;
    const { info } = device;
    if (kindOf(info) === 'code') {
      // This check needs no waiting, so a device without the commands is turned down before
      // `refer` is started for it.
      if (!this.hasCommands(device)) return null;
      // Groups refer to the copy of its codes on the primary.
      if (!(await new MCodeUxaDevHandler().refer(device))) return null;
    }
    return memberOf(device, this.handler.getDeviceType(device), this.ids) as GroupMember | null;
  }

  /**
   * If the group type asks for `on` and `off` and the device has a code only for `on`, `off` is
   * missing: the user is told its name and the device is left out, while the other ticked ones
   * still go in. A type that asks for no commands takes every code device.
   */
  private hasCommands({ info }: DeviceRecord): boolean {
    const keys = codesOf(info).map(({ key }) => key);
    const missing = this.handler.getGroupTypeCommands().filter((command) => !keys.includes(command));
    if (!missing.length) return true;
    const names = missing.map((command) => MUI.text(command)).join(', ');
    MNoty.info(text('rf_dev_not_supporting_grouptype_cmds', names));
    return false;
  }
}
