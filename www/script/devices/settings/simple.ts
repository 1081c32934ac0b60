/**
 * The settings of a device: its name, what it drives, its room, and its removal. Families add their own rows in
 * `createFormInputs` and what they send to the gateway in `_save`.
 */
import { SystemData } from '../../../modules/systemdata';
import type { GatewayObject } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import { type DeviceRecord, type GatewayRecord, roomIcon } from '../../core/records';
import { views } from '../../core/registry';
import { View } from '../../core/view';
import { ask, MGateway } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MEvents } from '../../ui/events';
import { type Choice, MFormBuilder } from '../../ui/forms';
import { join, type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { confirmed } from '../confirm';
import { blindTimeErrors, codedBlindTimes, storedBlindTimes } from './blindtimes';
import { addInternormTest } from './internorm';
import { DIRECT_LINKS, hasDirectLinks, hasLinks, openLinks } from './links';
import { unlearned } from './removal';
import { shadeKindsOf, targetsOf } from './targets';
import { deletionWarning, needsDeletionWarning } from './warnings';

const LONGEST_NAME = 40;
/** In seconds; the gateway keeps tenths of them in 16 bits. */
const LONGEST_ON_TIME = 6553;
const DEFAULT_BLIND_TIMES = '50,50';
const CONTACTS = ['contact', 'ip_contact'];
const CURTAINS = ['lamella', 'curtain'];
const HOMEMATIC_SHADES = ['blind', 'jalousie', 'ip_blind', 'ip_shading', 'ip_jalousie'];

export class MSimpleSettingsView extends View {
  /** Set by the factory: the device was just taught in, perhaps as one channel of several. */
  isNewDevice = false;
  isMultiChannelDevice = false;

  protected _isGroup = false;
  protected readonly _gw?: GatewayRecord;
  protected readonly _formBuilder = new MFormBuilder();
  protected root!: HTMLElement;
  /** The EnOcean screens show a button over the page, which goes with them. */
  protected _hideRadioLevelInfoButton?(): void;

  constructor(
    protected readonly _device: DeviceRecord,
    protected readonly _hasTarget = false,
    protected readonly _hasType = false,
    protected readonly _multiChannelCallback?: () => void,
  ) {
    super();
    this._gw = MGateway.getGatewayByIndex(_device.info.gateway);
  }

  protected get _uxa(): GatewayObject | null {
    return this._gw?.info.sys === 'uxa' && !MDemoHandler.isDemo() ? MGateway.getUXA(this._gw) : null;
  }

  // The form

  render(root: HTMLElement): void {
    this.root = root;
    root.classList.add('device-settings');
    this.createFormInputs();
    this.createFormButtons();
    this._formBuilder.appendTo(root);
  }

  protected createFormInputs(): void {
    const { _formBuilder: form, _device: device } = this;
    const { info } = device;
    if (this.isNewDevice) form.addInfo(this._getLearnSuccessText(), undefined, true);
    form.addInputText({ name: 'name', label: text('name'), value: device.name });
    if (this._hasTarget) this.addChoice('target', this._getTargetList(), info._target);
    else if (this._hasType) this.addChoice('type', this._getTypeList(), info.data);
    if (!this.isNewDevice && info.type === 'IN' && info.deviceType === '01') addInternormTest(form, device, this.scope);
    if (this.hasBlindTimes()) {
      const value = String(info._blindtime ?? DEFAULT_BLIND_TIMES);
      form.addInputText({ name: 'blindtime', label: text('value_blindtimes'), value });
    }
    this.addRooms();
    this.addOptions();
  }
  private addChoice(name: string, list: Choice[], value: unknown): void {
    this._formBuilder.addSelect({ name, label: text('type'), list, value: value ?? list[0]?.value });
  }
  private addRooms(): void {
    const rooms = this._getRoomList();
    const value = this._device.room;
    if (rooms.length > 1) this._formBuilder.addSelect({ name: 'move', label: text('move_device'), list: rooms, value });
  }

  /** What only some devices have, whatever their family. */
  private addOptions(): void {
    const { info } = this._device;
    if (info._target === 'contact') {
      this.addSwitch('show_device', !info._hidden, (shown) => this.store({ _hidden: !shown }));
    }
    if (info.data === 'ip_shading') this.createLamellaCheck();
    if (this._hasHomematicDirectLink()) this._createHomematicDirectLinkButton();
    const isHomematic = info.type === 'HM' || (info.sys === 'cloudservice' && info.module === 'homematic');
    const isCurtain = CURTAINS.includes(info._target ?? '');
    if (isCurtain && (isHomematic || info.type === 'ERFAL')) this._createDirectionSwitch();
    else if (isHomematic && HOMEMATIC_SHADES.includes(info.data ?? '')) this._createInvertPositionsSwitch();
    if (this._hasDirectLink() && this._gw && MGateway.isK3(this._gw)) this._createDirectLinkButton();
  }
  protected addSwitch(name: TextKey, value: boolean, callback?: (on: boolean) => void): void {
    this._formBuilder.addSwitch({ name, label: text(name), value, callback });
  }
  protected createLamellaCheck(): void {
    this.addSwitch('lamella', !!this._device.info._lamella, (on) => {
      this.store({ _lamella: on });
      this._updateLamellaButton(on);
    });
  }
  protected _createInvertPositionsSwitch(): void {
    this.addSwitch('inverse_position', !!this._device.info._positionInverted);
  }
  protected _createDirectionSwitch(): void {
    this.addSwitch('rtl_direction', this._device.info._direction === 'rtl');
  }

  protected createFormButtons(): void {
    this._formBuilder.addButton('save-btn', text('save'), 'blue', () => this._save());
    if (!this.isNewDevice) this._formBuilder.addButton('dele-btn', text('delete'), 'red', () => void this._delete());
  }

  protected _getTargetList(): Choice[] {
    return targetsOf(this._device.info);
  }
  protected _getTypeList(): Choice[] {
    return shadeKindsOf(this._device.info);
  }
  protected _getRoomList(): Choice[] {
    return SystemData.getRooms()
      .reverse()
      .map((room) => ({ text: room.name, value: room.index, icon: roomIcon(room) }));
  }
  protected _getLearnSuccessText(): Markup {
    return text('added_device_success');
  }
  protected _updateLamellaButton(_on: boolean): void {}

  /** Options that take effect as they are touched. */
  private store(change: Record<string, unknown>): void {
    Object.assign(this._device.info, change);
    SystemData.saveDevice(this._device);
  }

  // Saving

  protected _save(): void {
    if (!this._validateForm()) return;
    this._takeForm();
    SystemData.saveDevice(this._device);
    MEvents.trigger(MEvents.DEVICE_EDITED, this._device.index);
    if (this.isMultiChannelDevice && this._multiChannelCallback) this._multiChannelCallback();
    else MPageHandler.back();
    if (this._device.info.type === 'ENOCEAN') this._hideRadioLevelInfoButton?.();
  }

  protected _validateForm(): boolean {
    const errors = this._getFormErrors();
    if (errors.length) MNoty.warnings(errors);
    return !errors.length;
  }
  protected _getFormErrors(): Markup[] {
    const name = this._formBuilder.getValue('name');
    const onForTime = this.entered('onForTime');
    const isOnTime = /^\d*$/.test(onForTime) && Number(onForTime) <= LONGEST_ON_TIME;
    return [
      ...(name.trim() ? [] : [text('validation_error_name_required')]),
      ...(name.length > LONGEST_NAME ? [text('name_too_long')] : []),
      ...this.blindTimeErrors(),
      ...(isOnTime ? [] : [text('t_enter_valid_numbers', 0, LONGEST_ON_TIME)]),
    ];
  }
  private hasBlindTimes(): boolean {
    const { type, data } = this._device.info;
    return MGateway.isKxMode() && type === 'HM' && (data === 'blind' || data === 'jalousie');
  }
  private blindTimeErrors(): Markup[] {
    if (!this.hasBlindTimes()) return [];
    const typed = this.entered('blindtime');
    if (typed) return blindTimeErrors(typed);
    return !this.isNewDevice && this._device.info.data === 'blind' ? [text('t_enter_blindtime')] : [];
  }
  /** Empty for a field that this form doesn't have. */
  protected entered(name: string): string {
    return this._formBuilder.getValue(name).trim();
  }

  /** Writes what the user entered into the record. */
  protected _takeForm(): void {
    const { _device: device } = this;
    const { info } = device;
    const [target, type, room, blindTimes, onForTime, inverse, rightToLeft] = [
      'target',
      'type',
      'move',
      'blindtime',
      'onForTime',
      'inverse_position',
      'rtl_direction',
    ].map((name) => this.entered(name)) as [string, string, string, string, string, string, string];
    device.name = this.entered('name');
    if (room) device.room = Number(room);
    if (target) info._target = target;
    if (target && !CONTACTS.includes(target)) delete info._hidden;
    if (type) info.data = type;
    if (onForTime) info._onForTime = onForTime;
    if (inverse) info._positionInverted = inverse === 'true';
    if (rightToLeft) info._direction = rightToLeft === 'true' ? 'rtl' : 'ltr';
    if (blindTimes) {
      info._blindtime = storedBlindTimes(blindTimes);
      void this._setHMBlindRuntime(blindTimes);
    }
  }
  /** The record is kept in any case; the user hears when the gateway didn't take the times. */
  protected async _setHMBlindRuntime(times: string): Promise<void> {
    const { _uxa } = this;
    if (!_uxa) return;
    const [error] = await ask(_uxa, 'hmblindcal', { adr: this._device.info.address, data: codedBlindTimes(times) });
    if (error) MNoty.warning(text('request_error'));
  }

  // Removal

  protected async _delete(): Promise<void> {
    if (!(await this._confirmDeletion()) || !(await this._checkGatewayConnection())) return;
    await this._cleanUpAfterDelete();
    const isGone = this._sharesRadioDevice() || (await unlearned(this._device, this._uxa));
    if (isGone) this._forgetDevice();
    if (!this.scope.ended) MPageHandler.back();
    if (this._device.info.type === 'ENOCEAN') this._hideRadioLevelInfoButton?.();
  }

  private async _confirmDeletion(): Promise<boolean> {
    const { info } = this._device;
    if (this._isDeviceWithDelWarn()) {
      if (!(await confirmed(this._getDeleteWarningText(), text('ok'), text('cancel')))) return false;
      if (info.type === 'ENOCEAN' && info.deviceText) await this._clearEnoceanDevice();
    }
    return confirmed(text(this._isGroup ? 't_warning_delete_group' : 't_warning_delete_device'));
  }
  protected _isDeviceWithDelWarn(): boolean {
    return needsDeletionWarning(this._device.info);
  }
  protected _getDeleteWarningText(): Markup {
    return deletionWarning(this._device.info);
  }
  /** Tells an actuator to forget the gateway. Without an answer the user can still go on. */
  protected async _clearEnoceanDevice(): Promise<void> {
    const { _uxa } = this;
    if (!_uxa) return;
    const command = { sid: this._device.info.sid, data: { cmd: 'delete' } };
    const [error] = await busy(null, () => ask(_uxa, 'SendGenericCmd', command, { method: 'POST' }));
    if (error) MNoty.warning(text('request_error'));
  }
  /** A locked gateway allows no change; one that doesn't answer is reported, and holds nothing up. */
  protected async _checkGatewayConnection(): Promise<boolean> {
    const { _uxa } = this;
    if (!_uxa) return true;
    const [error, reply] = await busy(null, () => ask(_uxa, '/info'));
    const isLocked = !error && reply.locked === true;
    if (error) MNoty.warning(text('errorgettingsysteminfo'));
    else if (isLocked) MNoty.warning(text('t_info_unlock_gateway'));
    return !isLocked;
  }
  /** Runs before the device goes, such as for rules that name it. */
  protected _cleanUpAfterDelete(): void | Promise<void> {}
  /** True when another record stands for the same device, which the gateway then has to keep. */
  protected _sharesRadioDevice(): boolean {
    return false;
  }
  protected _forgetDevice(): void {
    const { index } = this._device;
    SystemData.removeDevices((device) => device.index === index, { records: true, unlearn: false });
    MEvents.trigger(MEvents.DEVICE_DELETED, index);
  }

  // Links with other devices

  protected _hasDirectLink(): boolean {
    return hasLinks(this._device.info);
  }
  protected _createDirectLinkButton(): void {
    this._formBuilder.addButton('link-btn', text('link2'), '', () => this._onDirectLink());
  }
  protected _onDirectLink(): void {
    if (this._gw) void openLinks(this._device, this._gw);
  }
  protected _hasHomematicDirectLink(): boolean {
    return !!this._gw && MGateway.isK3(this._gw) && hasDirectLinks(this._device.info);
  }
  protected _createHomematicDirectLinkButton(): void {
    const caption = join('HmIP ', text('direct_links'));
    this._formBuilder.addButton('direct-link-btn', caption, '', () => void this._onHomematicDirectLink());
  }
  /** The link screen takes the form's place, and its way back puts a new form there. */
  protected async _onHomematicDirectLink(): Promise<void> {
    const LinksView = await views.load(DIRECT_LINKS);
    if (!LinksView || this.scope.ended) return;
    this.root.replaceChildren();
    this.show(new LinksView(this._device, this._hasTarget, this._hasType, this.isNewDevice), this.root);
  }
}
