/** One phone that gets push messages: its name, its token, and the end of its messages. */
import { XC } from '../../core/host';
import { View } from '../../core/view';
import { deletionConfirmed } from '../../devices/confirm';
import { MPushHandler, type PushDevice } from '../../services/account/push';
import type { Child } from '../../ui/dom';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import {
  heardInTime,
  isNameTaken,
  pushRefusalIn,
  pushToken,
  removeEndpoint,
  renameEndpoint,
  updateToken,
} from './endpoints';

/** Elsewhere the platform's push service keeps the token as it is. */
const renewsToken = (): boolean => !XC.type || XC.type === 'Android';

export class MPushDevicesEditView extends View {
  _deviceId?: string | number;
  _uuid: string | null = null;
  _deviceList: PushDevice[] = [];
  private readonly form = new MFormBuilder();

  constructor(private _deviceName = '') {
    super();
  }
  setDeviceId(id?: string | number): this {
    this._deviceId = id;
    return this;
  }
  setName(name: string): this {
    this._deviceName = name;
    return this;
  }
  setUUID(uuid?: string | null): this {
    this._uuid = uuid ?? null;
    return this;
  }
  setDevices(list: PushDevice[]): this {
    this._deviceList = list;
    return this;
  }

  private get endpoint(): PushDevice {
    return { id: this._deviceId, name: this._deviceName, ...(this._uuid && { uuid: this._uuid }) };
  }
  private get typedName(): string {
    return this.form.getValue('deviceName').trim();
  }

  render(container: HTMLElement): void {
    this.form
      .addInputText({
        name: 'deviceName',
        label: text('name'),
        placeholder: text('name').toString(),
        value: this._deviceName,
        enterCb: () => void this.rename(),
      })
      .beginInline()
      .addButton('delete', text('delete_push_device'), 'red', () => void this.delete());
    if (renewsToken()) this.form.addButton('update', text('update_push_device'), '', () => void this.update());
    this.form.addButton('rename', text('save_push_device'), 'blue', () => void this.rename()).appendTo(container);
  }

  private async rename(): Promise<void> {
    const name = this.typedName;
    if (!name) return MNoty.within(this).warning(text('validation_error_name_required'));
    if (isNameTaken(name, this._deviceList))
      return MNoty.within(this).warning(text('t_error_saving_push_device_same_name'));
    const isDone = await this.carryOut(text('rename'), () => renameEndpoint(this.endpoint, name), {
      failed: text('t_error_saving_push_device_same_name'),
      refused: text('t_error_saving_push_device'),
    });
    if (isDone) this.leave(MEvents.PUSH_DEVICE_ADDED, name);
  }

  private async delete(): Promise<void> {
    if (!(await deletionConfirmed(text('del_push_device_confirm'), this._deviceName))) return;
    const failed = text('t_error_delete_push_device');
    const isDone = await this.carryOut(text('delete'), () => removeEndpoint(this.endpoint), {
      failed,
      refused: failed,
    });
    if (isDone) this.leave(MEvents.PUSH_DEVICE_DELETED, this._deviceId);
  }

  private async carryOut(
    waiting: Child,
    request: () => Promise<unknown>,
    { failed, refused }: { failed: Child; refused: Child },
  ): Promise<boolean> {
    const problem = await busy(waiting, async () => {
      try {
        const refusal = pushRefusalIn(await request());
        return refusal && (refusal.message || refused);
      } catch {
        return failed;
      }
    });
    if (problem) MNoty.warning(problem);
    return !problem;
  }

  private leave(event: string, told?: string | number): void {
    if (!this.scope.ended) MPageHandler.back();
    MEvents.trigger(event, told);
  }

  /** The page stays, and says nothing when all went well. */
  private async update(): Promise<void> {
    const name = this.typedName || this._deviceName;
    const isDone = await busy(text('update_push_device'), async () => {
      const { error, token } = (await heardInTime(pushToken())) ?? {};
      if (error || !token) return false;
      const updated = await updateToken({ ...this.endpoint, name }, token).catch(() => null);
      if (updated === null) return false;
      MPushHandler.keepUuid(updated);
      return true;
    });
    if (!isDone) MNoty.warning(text('t_error_update_push_device'));
  }
}
