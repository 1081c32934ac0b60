/** The settings of a device group, which also make new ones. The gateway keeps the members, the app name and room. */
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { type GatewayError, type GatewayObject, unlessDone } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import type { Removal } from '../../devices/settings/removal';
import { MSimpleSettingsView } from '../../devices/settings/simple';
import { ask, askList } from '../../services/gateway';
import { Gone, Keeper, listShelf, type Side } from '../../services/keeping';
import { lacks } from '../../services/single-record';
import { forgetGroup, type GatewayGroup, getGroup, rememberMembers } from '../../services/small';
import { MStartUpHandler } from '../../services/startup';
import type { TextKey } from '../../texts/keys';
import { el, fill } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { Guard } from '../../ui/guard';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { MSortableListView } from '../../ui/sortable';
import { openOnce } from '../../ui/viewpage';
import { carryOut, tellGone } from '../editor/carry-out';
import { type Connected, groupHandler, MGroupSelectDevicesView, membersOf } from './members';
import { MGroupReducer, MGroupStore } from './store';

/**
 * The record has no `info.id` until `store` writes the gateway's answer into it. The test against
 * null keeps a room with the number 0, and without a room the field is left out altogether.
 */
const newGroup = (room: number | null, { index: gateway }: GatewayRecord): DeviceRecord => ({
  index: 0,
  name: MUI.text('group'),
  ...(room !== null && { room }),
  info: { sys: 'uxa', gateway, common_type: 'grp', type: CFG.deviceGroups[0] },
});

type Members = Pick<GatewayGroup, 'type' | 'devices'>;

/**
 * An `id` of null stands for a group that the gateway doesn't have yet. The edited members are
 * laid over the record found there, or over the edited one if there is none. Going through the
 * reducer gives both the same shape: an empty list means no `devices` field.
 */
const keepGroup = (gateway: GatewayObject, id: string | null, opened: GatewayGroup): Keeper<GatewayGroup, Members> =>
  new Keeper<GatewayGroup, Members>(listShelf(gateway, 'grp'), id, opened, {
    // The store drops the field when the last member goes, so a missing list has to count as an
    // empty one here.
    partsOf: ({ type, devices = [] }) => ({ type, devices }),
    recordOf: ({ devices }, there, edited) =>
      MGroupReducer({ type: 'DEVICES.SET', devicesJSON: devices }, there ?? edited)!,
    names: {},
    sets: ['devices'],
  });

/**
 * Dimmers share the picture of lights; other types have one under their own name.
 */
const typeIcon = (type: string): string => `icons/devicetypes/${type === 'dimmer' ? 'light' : type}.png`;

/**
 * Three things are kept apart: `_device` is the app's record, `edited` the group as it is being
 * changed, and `keeper` writes the members to the gateway. An existing group is read first, which
 * fills the store and the keeper. The member page changes the same store, and `onResume` shows the
 * result. Saving goes to the gateway first and to the app after that.
 */
export class MGroupSettingsView extends MSimpleSettingsView {
  protected override readonly _isGroup = true;
  /** The group leaves the app, whatever the gateway answers. */
  protected override readonly removal: Removal = { failed: (error) => void this.tellUnlessGone(error) };
  private readonly isNew: boolean;
  private readonly edited: MGroupStore;
  /**
   * A function, because `edited` is set only later, in the constructor, and because its state
   * changes with each dispatch.
   */
  private readonly guard = new Guard(() => this.edited.getState());
  /** What the gateway told. Without it the members are unknown, and nobody may write them. */
  private keeper: Keeper<GatewayGroup, Members> | null = null;
  /** Another phone has deleted it, or its number is another's. */
  private hasGone = false;
  /**
   * Stays empty until the gateway has listed the others. The preview and the member page both
   * build their rows from it.
   */
  private connected: Connected = {};
  private readonly members = el('div', { class: 'group-preview' });

  constructor(
    group: DeviceRecord | null,
    room: number | null,
    private readonly primary: GatewayRecord,
  ) {
    super(group ?? newGroup(room, primary));
    this.isNew = !group;
    // For an existing group this is only the app's copy. `load` puts the gateway's record in its
    // place.
    this.edited = new MGroupStore(this._device.info);
  }
  private get gateway(): GatewayRecord {
    return this._gw ?? this.primary;
  }

  // The form

  override render(root: HTMLElement): void {
    super.render(root);
    // An existing group waits for `load`, which begins the guard once the gateway's record is in
    // the store.
    if (this.isNew) this.guard.begin();
    void this.begin();
  }
  /**
   * On the way back from the member page the store may hold another list, so the preview is drawn
   * anew.
   */
  override onResume(): void {
    this.drawMembers();
  }
  override canDestroy = (): boolean => this.guard.mayLeave();

  protected override createFormInputs(): void {
    const { _formBuilder: form, _device: device, isNew } = this;
    const { type, _supportPosition } = device.info;
    if (isNew) form.addInfo(text('create_group'));
    form.addInputText({ name: 'name', label: text('group_name'), value: device.name });
    form.addSelect({
      name: 'grouptype',
      label: text('grouptype'),
      list: CFG.deviceGroups.map((value) => ({ value, text: MUI.text(value), icon: typeIcon(value) })),
      value: type,
      disabled: !isNew,
      // The type is kept twice, and both have to change: the member list is made with the device
      // record, while the store holds what is saved at the gateway.
      callback: (groupType: string) => {
        device.info.type = groupType;
        this.edited.dispatch({ type: 'TYPE.SET', groupType });
      },
    });
    if (!isNew) this.addRooms('move_group');
    if (type === 'shutter')
      form.addSwitch({ name: 'position', label: text('supports_shutter_pos'), value: !!_supportPosition });
    form.addCustom(this.members);
  }
  protected override createFormButtons(): void {
    const { _formBuilder: form, isNew } = this;
    form.addButton('edit-devices-btn', text('add_devices'), null, () => void this.chooseMembers());
    form.addButton('save-btn', text(isNew ? 'add_group' : 'save'), 'blue', () => void this._save());
    if (!isNew) form.addButton('dele-btn', text('delete'), 'red', () => void this._delete());
  }

  /**
   * Also sets the label of the button to match. The button may be absent, as when the notice about
   * a locked gateway has replaced the whole form, hence the test before filling it.
   */
  private drawMembers(): void {
    const rows = membersOf(groupHandler(this.edited, this._device, this.gateway), this.connected).filter(
      ({ groupDev }) => groupDev,
    );
    fill(this.members);
    if (rows.length)
      new MSortableListView().hideSortBtns().setLabel(text('devices')).setList(rows).render(this.members);
    const button = this.root.querySelector('#edit-devices-btn .btn-text');
    if (button instanceof HTMLElement) fill(button, text(rows.length ? 'edit_devices' : 'add_devices'));
  }
  private explain(reason: TextKey): void {
    fill(this.members, el('div', { class: 'info-wrapper' }, text(reason)));
  }

  // What the gateway knows

  private async begin(): Promise<void> {
    const { _uxa } = this;
    if (!_uxa) return;
    // From here on the group is new, and there is nothing to read. Its keeper is made at once,
    // without an id, so that it can be saved. A locked gateway replaces the form, unless the page
    // has been left meanwhile.
    if (!this.isNew) return void (await this.load(_uxa));
    this.keeper = keepGroup(_uxa, null, this.edited.getState()!);
    const isLocked = await busy(null, () => lockedIn(_uxa));
    if (isLocked && !this.scope.ended)
      fill(this.root, el('div', { class: 'info-wrapper' }, text('t_info_gateway_locked')));
  }

  /** False, and the user knows why, when the members can't be told. */
  private async load(gateway: GatewayObject): Promise<boolean> {
    // Taken away before asking, so that after a failed reading no older keeper is left with which
    // `store` could write members.
    this.keeper = null;
    const found = await busy(null, () => read(gateway, this._device));
    if (this.scope.ended) return false;
    // `read` has three kinds of answers: null when the group has gone, a text key when something
    // failed, and otherwise the group with the gateways. Null is sorted out first, as the page
    // then closes.
    if (!found) {
      tellGone(() => forgetGroup(this._device));
      MPageHandler.back();
      return false;
    }
    if (typeof found === 'string') {
      const isLocked = found === 't_info_gateway_locked';
      MNoty.warning(text(isLocked ? 't_info_unlock_gateway' : 'errorgettingsysteminfo'), 9000);
      this.explain(found);
      return false;
    }
    this.keeper = keepGroup(gateway, String(this._device.info.id), found.group);
    this.connected = found.connected;
    // The store gets the gateway's record before the guard begins and the preview is drawn,
    // because both read from the store.
    this.edited.dispatch({ type: 'GROUP.SET', groupJSON: found.group });
    this.guard.begin();
    this.drawMembers();
    return true;
  }

  private async chooseMembers(): Promise<void> {
    const { _uxa, isNew } = this;
    if (!_uxa) return MNoty.info(text(MDemoHandler.isDemo() ? 't_not_in_demo' : 't_error_getting_gw_info'));
    // Once there is a keeper the store may hold unsaved changes, and `load` would overwrite them,
    // so only the list of gateways is asked again. An existing group without a keeper failed to
    // load before; this is its second chance.
    const isReady = isNew || this.keeper ? await this.findConnected(_uxa) : await this.load(_uxa);
    if (!isReady || this.scope.ended) return;
    const view = new MGroupSelectDevicesView(this.edited, this._device, isNew, this.gateway, this.connected);
    openOnce({ id: 'device-selection', icon: 'menu/groups.png', title: text('select_devices'), view });
  }
  /**
   * After an error the list from the last successful request stays, but false keeps the member
   * page closed.
   */
  private async findConnected(gateway: GatewayObject): Promise<boolean> {
    if (!(await this._checkGatewayConnection())) return false;
    const [error, connected] = await busy(null, () => askList(gateway, '/api/gateways'));
    if (error) MNoty.warning(text('errorgettingsysteminfo'), 9000);
    else this.connected = connected;
    return !error;
  }

  // Saving

  protected override async _save(): Promise<void> {
    const { _device: device, isNew } = this;
    // The gateway comes first. If it doesn't take the group, the method ends here: the app's
    // record keeps its name and room, and the guard stays on.
    if (!this._validateForm() || !(await this.store())) return;
    this.guard.release();
    // The answer is text, so a switch that is off gives 'false', which still passes the test and
    // is stored as false. Without the switch in the form the old setting stays.
    const position = this.form.entered('position');
    if (position) device.info._supportPosition = position === 'true';
    const members = this.edited.getState()?.devices ?? [];
    if (members.some((member) => member.device?.mod === 'cloud')) MStartUpHandler.registerSids();
    // The form is taken over before the record is added, so that it enters the app with its name.
    // The index is read only after `addDevice`, as a new record starts with 0.
    if (isNew) {
      this._takeForm();
      SystemData.addDevice(device, true);
      MEvents.trigger(MEvents.DEVICE_ADDED, device.index);
    }
    await super._save();
  }

  /** Of a group that could not be read, only the name and the room are saved. */
  private async store(): Promise<boolean> {
    const { isNew, keeper, _device } = this;
    // No keeper means true for an existing group, so that `_save` goes on with the app's part, and
    // false for a new one, which would otherwise get into the app without an id.
    if (!keeper) return !isNew;
    if (!(await this._checkGatewayConnection())) return false;
    // Read once, so every call of `request` sends the same state, however often `carryOut` makes
    // it.
    const edited = this.edited.getState() as GatewayGroup;
    const request = (side?: Side): Promise<string> => keeper.save(edited, side);
    const saved = await carryOut({ request, canBeNew: true, failed: 't_error_save_group' });
    // A new group gets its id here. The members are copied to the app's record as well, with an
    // empty list for none, and `remove` falls back on them when there is no keeper.
    if (saved) Object.assign(_device.info, { id: saved.result, _members: edited.devices ?? [] });
    return !!saved;
  }

  /**
   * Looks at the gateway before anything is deleted, because `_sharesRadioDevice` reads `hasGone`.
   * Only a `Gone` error sets it; other failures, or having no gateway object, leave it false and
   * the removal goes on.
   */
  protected override async remove(): Promise<boolean> {
    const { _uxa, _device } = this;
    const { type, id, _members } = _device.info;
    const known = { type, devices: _members as GatewayGroup['devices'] };
    const look = _uxa && (this.keeper ?? keepGroup(_uxa, String(id), known)).current(true);
    this.hasGone = !!look && (await busy(null, () => look.then(() => false).catch((error) => error instanceof Gone)));
    const isRemoved = await super.remove();
    if (isRemoved) this.guard.release();
    return isRemoved;
  }
  /**
   * The warning appears only if `unlessDone` still yields something after it was given the check
   * for the group. Without a gateway object the check says that the group is not gone.
   */
  private async tellUnlessGone(refusal: GatewayError): Promise<void> {
    const { _uxa, _device } = this;
    const isGone = async (): Promise<boolean> => !!_uxa && lacks(_uxa, 'grp', _device.info.id!);
    if (await unlessDone(refusal, isGone)) MNoty.warning(text('request_error'));
  }
  protected override _sharesRadioDevice(): boolean {
    return this.hasGone || super._sharesRadioDevice();
  }
}

/**
 * An error counts as not locked. In `read` the next request then decides, and a new group keeps
 * its form.
 */
async function lockedIn(gateway: GatewayObject): Promise<boolean> {
  const [error, { locked }] = await ask(gateway, '/info');
  return !error && locked === true;
}

/** The group with the gateways on which its members may be, or else what to tell; null when it has gone. */
async function read(
  gateway: GatewayObject,
  device: DeviceRecord,
): Promise<{ group: GatewayGroup; connected: Connected } | TextKey | null> {
  // The lock is asked first because it has a message of its own. The members are remembered before
  // the gateways are listed, so the app's record has them even if that last request fails.
  if (await lockedIn(gateway)) return 't_info_gateway_locked';
  const [unread, group] = await getGroup(gateway, device.info);
  if (unread) return 't_error_getting_group_config';
  if (!group) return null;
  rememberMembers(device, group);
  const [error, connected] = await askList(gateway, '/api/gateways');
  return error ? 't_error_getting_group_config' : { group, connected };
}

/**
 * With null for the device the view makes a fresh record and treats the group as new. The room is
 * the one from which it was opened.
 */
export function openNewGroup(room: number, primary: GatewayRecord): void {
  const view = new MGroupSettingsView(null, room, primary);
  openOnce({ id: 'add-group', icon: 'menu/groups.png', title: text('add_group'), view });
}
