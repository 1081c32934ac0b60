/**
 * The settings of a device: its name, what it drives, its room, and its removal. What only some devices have are rows,
 * which families add by `addSettings`, or by the `rows` of a screen of their own.
 */
import { SystemData } from '../../../modules/systemdata';
import { devicesOn, isSameDevice } from '../../../modules/systemdata/identity';
import type { GatewayObject } from '../../core/gateway';
import { XC } from '../../core/host';
import { type DeviceRecord, type GatewayRecord, roomIcon } from '../../core/records';
import { View } from '../../core/view';
import { ask } from '../../services/gateway';
import type { TextKey } from '../../texts/keys';
import { MEvents } from '../../ui/events';
import type { Choice, MFormBuilder } from '../../ui/forms';
import { type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { settle } from '../../ui/settle';
import { confirmed, deletionConfirmed } from '../confirm';
import { common } from './common';
import { SettingsForm } from './form';
import { type Removal, unlearned } from './removal';
import { rowsFor, type SettingsRow } from './rows';
import { shadeKindsOf, targetsOf } from './targets';

const LONGEST_NAME = 40;
const CONTACTS = ['contact', 'ip_contact'];

export class MSimpleSettingsView extends View {
  /** Set by the factory: the device was just taught in, perhaps as one channel of several. */
  isNewDevice = false;
  isMultiChannelDevice = false;

  protected readonly _isGroup: boolean = false;
  protected root!: HTMLElement;
  protected readonly form: SettingsForm;
  /** What this screen has besides. */
  protected readonly rows: readonly SettingsRow[] = [];
  /** What becomes of a device that its gateway doesn't forget. */
  protected readonly removal: Removal = {};

  constructor(
    protected readonly _device: DeviceRecord,
    protected readonly _hasTarget = false,
    protected readonly _hasType = false,
    protected readonly _multiChannelCallback?: () => void,
  ) {
    super();
    this.form = new SettingsForm(_device, this.scope, (view) => this.replaceBy(view));
  }

  protected get _formBuilder(): MFormBuilder {
    return this.form.builder;
  }
  protected get _gw(): GatewayRecord | undefined {
    return this.form.gateway;
  }
  protected get _uxa(): GatewayObject | null {
    return this.form.uxa;
  }
  /** The rows that the form has. */
  private shown: SettingsRow[] = [];

  // The form

  render(root: HTMLElement): void {
    this.root = root;
    root.classList.add('device-settings');
    this.createFormInputs();
    this.createFormButtons();
    this._formBuilder.appendTo(root);
  }
  /** Another view takes the form's place; its way back puts a new form there. */
  protected replaceBy(view: View): void {
    this.root.replaceChildren();
    settle(this.root);
    this.show(view, this.root);
  }

  protected createFormInputs(): void {
    const { _formBuilder: builder, _device: device, form } = this;
    form.isNew = this.isNewDevice;
    this.shown = rowsFor(form, ...common, ...this.rows);
    this.drawRows('top');
    if (this.isNewDevice) builder.addInfo(this._getLearnSuccessText(), undefined, true);
    builder.addInputText({ name: 'name', label: text('name'), value: device.name });
    if (this._hasTarget) this.addChoice('target', this._getTargetList(), device.info._target);
    else if (this._hasType) this.addChoice('type', this._getTypeList(), device.info.data);
    this.drawRows('above room');
    this.addRooms();
    this.drawRows('below room');
    this.drawRows();
  }
  private drawRows(place?: SettingsRow['place']): void {
    for (const row of this.shown) if (row.place === place) row.fields?.(this.form);
  }
  private addChoice(name: string, list: Choice[], value: unknown): void {
    this._formBuilder.addSelect({ name, label: text('type'), list, value: value ?? list[0]?.value });
  }
  /** The device moves as soon as the room is chosen. */
  protected addRooms(label: TextKey = 'move_device'): void {
    const { _device: device, _formBuilder: builder } = this;
    const list = this._getRoomList();
    const callback = (room: string): void => {
      device.room = Number(room);
    };
    if (list.length > 1) builder.addSelect({ name: 'move', label: text(label), list, value: device.room, callback });
  }

  protected createFormButtons(): void {
    this._formBuilder.addButton('save-btn', text('save'), 'blue', () => void this._save());
    if (!this.isNewDevice) this._formBuilder.addButton('dele-btn', text('delete'), 'red', () => void this._delete());
    this.drawRows('end');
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

  // Saving

  /** What the device or its gateway has to accept comes first; the record follows. */
  protected async _save(): Promise<void> {
    const { shown, form } = this;
    if (!this._validateForm()) return;
    for (const { send } of shown) if (send && !(await send(form))) return;
    if (this.scope.ended) return;
    this._takeForm();
    for (const { take } of shown) take?.(this._device.info, form);
    if (!SystemData.saveDevice(this._device)) {
      MNoty.warning(text('t_gone'));
      return MPageHandler.back();
    }
    for (const { stored } of shown) void stored?.(form);
    MEvents.trigger(MEvents.DEVICE_EDITED, this._device.index);
    if (this.isMultiChannelDevice && this._multiChannelCallback) this._multiChannelCallback();
    else MPageHandler.back();
  }

  protected _validateForm(): boolean {
    const errors = this._getFormErrors();
    if (errors.length) MNoty.within(this).warnings(errors);
    else MNoty.succeeded(this);
    return !errors.length;
  }
  protected _getFormErrors(): Markup[] {
    const name = this._formBuilder.getValue('name');
    return [
      ...(name.trim() ? [] : [text('validation_error_name_required')]),
      ...(name.length > LONGEST_NAME ? [text('name_too_long')] : []),
      ...this.shown.flatMap(({ check }) => check?.(this.form) ?? []),
    ];
  }

  /** Writes what every device has into the record. */
  protected _takeForm(): void {
    const { _device: device, form } = this;
    const { info } = device;
    const [target, type] = ['target', 'type'].map((name) => form.entered(name));
    device.name = form.entered('name');
    if (target) info._target = target;
    if (target && !CONTACTS.includes(target)) delete info._hidden;
    if (type) info.data = type;
  }

  // Removal

  private isSilent = false;

  /** Hint, question, a look whether the gateway is locked, clearing command, removal, and then the rules. */
  protected async _delete(): Promise<void> {
    if (!(await this.mayDelete())) return;
    await this.remove();
    if (!this.scope.ended) MPageHandler.back();
  }

  /** Nothing has been changed yet when this resolves. */
  protected async mayDelete(): Promise<boolean> {
    for (const { hint } of rowsFor(this.form, ...common, ...this.rows)) {
      if (hint && !(await confirmed(hint(this._device.info), text('ok'), text('cancel')))) return false;
    }
    const question = text(this._isGroup ? 't_warning_delete_group' : 't_warning_delete_device');
    return (await deletionConfirmed(question, this._device.name)) && (await this._checkGatewayConnection());
  }

  /** False when the device stays. */
  protected async remove(): Promise<boolean> {
    const { _device: device } = this;
    const rows = rowsFor(this.form, ...common, ...this.rows);
    const isShared = this._sharesRadioDevice();
    if (!isShared) for (const { clear } of rows) if (clear && !(await clear(this.form))) return false;
    const forget = async (): Promise<void> => {
      this._forgetDevice();
      for (const { cleanUp } of rows) await unhindered(() => cleanUp?.(device));
      await unhindered(() => this._cleanUpAfterDelete());
    };
    const removal = { ...this.removal, isSilent: this.isSilent };
    if (!isShared && !(await unlearned(device, this._uxa, removal, () => void forget()))) return false;
    await busy(null, forget);
    return true;
  }

  /** A locked gateway allows no change; one that doesn't answer is reported, and holds nothing up. */
  protected async _checkGatewayConnection(): Promise<boolean> {
    const { _uxa } = this;
    if (!_uxa) return true;
    const [error, reply] = await busy(null, () => ask(_uxa, '/info'));
    const isLocked = !error && reply.locked === true;
    this.isSilent = !!error;
    if (error) MNoty.warning(text('errorgettingsysteminfo'));
    else if (isLocked) MNoty.warning(text('t_info_unlock_gateway'));
    return !isLocked;
  }
  /** For rules, links and alarms that name the device. */
  protected _cleanUpAfterDelete(): void | Promise<void> {}
  /**
   * True when another record stands for the same device, as in a second room: the gateway then has to keep it. Homematic
   * devices are forgotten with all their channels.
   */
  protected _sharesRadioDevice(): boolean {
    const { index, info } = this._device;
    const alike = info.type === 'HM' ? devicesOn(info) : SystemData.getDevices((it) => isSameDevice(it.info, info));
    return alike.some((other) => other.index !== index);
  }
  protected _forgetDevice(): void {
    const { index } = this._device;
    SystemData.removeDevices((device) => device.index === index, { records: true, unlearn: false });
    MEvents.trigger(MEvents.DEVICE_DELETED, index);
  }
}

/** The device is gone already: what fails now keeps neither the rest nor the user. */
async function unhindered(run: () => void | Promise<void>): Promise<void> {
  try {
    await run();
  } catch (error) {
    XC.debugf(`Cleaning up after a device failed: ${error}`, 'warn');
  }
}
