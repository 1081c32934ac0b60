/** The older alarm's settings: its delay and PIN at each gateway, and the way to the alarm of the rules. */
import { UXAGatewayAdmin } from '../../../../modules/gateway';
import { CFG } from '../../../core/config';
import type { GatewayRecord } from '../../../core/records';
import { MGateway, uxaGateways } from '../../../services/gateway';
import { FramedScreen } from '../../../settings/gateways/screen';
import { el } from '../../../ui/dom';
import { MFormBuilder } from '../../../ui/forms';
import { text } from '../../../ui/markup';
import { MUI } from '../../../ui/mui';
import { MNoty } from '../../../ui/noty';
import { openOnce } from '../../../ui/viewpage';
import { secondsList } from '../lists';
import { MAlarmConvertView } from './convert';
import { choiceOf } from './gateways';
import { askToDisarm } from './pin';
import { alarmNotice, askHandler, isAlarmPin, sendSetting } from './requests';
import { MAlarmTasksView } from './tasks';

/** The alarm of the rules came with this version. */
const MINIMUM = '1.11.0';
const delays = () => [{ value: 0, text: MUI.text('no_delay') }, ...secondsList(30, 120, 30)];

export class MAlarmSettingsView extends FramedScreen {
  /** The gateway that the form shows. */
  private chosen: GatewayRecord;
  private form = new MFormBuilder();
  /** Apart from the other form, since its button saves the PIN alone. */
  private pinForm = new MFormBuilder();
  private readonly place = el('div');

  constructor(private readonly record: GatewayRecord) {
    super();
    this.chosen = record;
  }

  protected draw(): void {
    if (CFG.defaults.hasAlarm2 && MGateway.hasPrimaryCandidates()) this.addConversion();
    this.content.append(this.place);
    void this.load();
  }
  private async load(): Promise<void> {
    const { chosen } = this;
    const [error, state] = await this.wait(() => askHandler(chosen, 'getState'));
    if (this.scope.ended || chosen !== this.chosen) return;
    // Of the first gateway there is nothing to show then; another one was chosen among those that are shown.
    if (error && !this.place.hasChildNodes()) return;
    if (error) MNoty.error(text('erroralarmstate'));
    this.drawForm(Number(state?.delay) || 0, !!state?.active);
  }

  private drawForm(delay: number, isArmed: boolean): void {
    const { record, chosen } = this;
    const form = new MFormBuilder();
    const pinForm = new MFormBuilder();
    this.form = form;
    this.pinForm = pinForm;
    // Gateways of both generations have the same alarm only where the newer one still runs the older alarm.
    const gateways = uxaGateways().filter((one) => MGateway.hasAlarm2(record) || !MGateway.hasAlarm2(one));
    form.addSelect({
      name: 'gateway-select',
      label: text('gateway'),
      list: gateways.map((one) => choiceOf(one, one.index)),
      value: chosen.index,
      callback: (index: number) => {
        this.chosen = gateways.find((one) => one.index === index) ?? chosen;
        void this.load();
      },
    });
    // The pad may arm and disarm another alarm by now.
    if (isArmed)
      form.addButton('disarm-btn', text('disable_alarm'), 'blue', () => askToDisarm(chosen, () => void this.load()));
    form.addSelect({ name: 'delay-select', label: text('activation_delay'), list: delays(), value: delay });
    // Only this model keeps the delay itself, behind the PIN.
    if (MGateway.isK2Plus(chosen)) form.addPasswordInput({ name: 'pin', label: text('pin'), type: 'number' });
    form.addButton('save_delay-btn', text('save'), 'blue', () => void this.saveDelay());
    form.addDivider().addCustom(pinForm.build());
    for (const [name, label] of [
      ['pin_curr', 'pin_current'],
      ['pin_new', 'pin_new'],
      ['pin_confirm', 'pin_confirm'],
    ] as const) {
      pinForm.addPasswordInput({ name, label: text(label), type: 'number' });
    }
    pinForm.addButton('save-pin-btn', text('save_pin'), 'blue', () => void this.savePin());
    if (MGateway.isK2Plus(chosen)) pinForm.addButton('tasks-btn', text('alarm_tasks'), null, () => this.openTasks());
    this.place.replaceChildren(form.build());
  }

  private addConversion(): void {
    const { record, content } = this;
    const form = new MFormBuilder();
    const [firmware = ''] = String(record.info.firmware ?? '').split('beta');
    if (MGateway.isK3(record) && UXAGatewayAdmin.K2.compareFwVersions(firmware, MINIMUM)) {
      return void form.addInfo(text('t_info_new_alarm_feature_update')).appendTo(content);
    }
    const convert = (): void => {
      const view = new MAlarmConvertView(record);
      openOnce({ id: 'alarm-tasks-convert', icon: 'settings/alarm.png', title: text('alarm_settings'), view });
    };
    form.addInfo(text('t_info_new_alarm_feature'));
    form.addButton('activate-new-alarm-btn', text('activate'), 'blue', convert).appendTo(content);
  }

  private async saveDelay(): Promise<void> {
    const { chosen, form } = this;
    const seconds = Number(form.getValue('delay-select'));
    const pin = form.getValue('pin');
    const isK2Plus = MGateway.isK2Plus(chosen);
    if (isK2Plus && !isAlarmPin(pin, this)) return;
    // Each generation has its own form of the number.
    const delay = isK2Plus ? seconds : seconds.toString(16).toUpperCase();
    const [error] = await this.wait(() => sendSetting(chosen, 'setDelay', { pin, delay }));
    if (error) MNoty.error(text(alarmNotice(error)));
    else MNoty.success(text('delay_change_success'));
  }

  private async savePin(): Promise<void> {
    const { chosen, pinForm: form } = this;
    const [pin, newPin, repeated] = ['pin_curr', 'pin_new', 'pin_confirm'].map((name) => form.getValue(name)) as [
      string,
      string,
      string,
    ];
    if (!isAlarmPin(pin, this) || !isAlarmPin(newPin, this, false) || !isAlarmPin(repeated, this, false)) return;
    if (newPin !== repeated) return MNoty.within(this).warning(text('pin_confirm_error'));
    const change = (from: string) => askHandler(chosen, 'setPin', { pin: from, newPin });
    const [error] = await this.wait(async () => {
      const answer = await change(pin);
      // Where an answer got lost, now or at an earlier try, the gateway takes the new PIN as the current one.
      return answer[0] && !(await change(newPin))[0] ? [null] : answer;
    });
    if (error) return MNoty.error(text(alarmNotice(error)));
    for (const name of ['pin_curr', 'pin_new', 'pin_confirm']) form.setValue(name, '');
    MNoty.success(text('pin_change_success'));
  }

  private openTasks(): void {
    const view = new MAlarmTasksView(this.chosen);
    openOnce({ id: 'alarm-tasks', icon: 'menu/tasks.png', title: text('tasks'), view });
  }
}
