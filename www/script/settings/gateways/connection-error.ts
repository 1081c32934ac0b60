/** A gateway that was not found: the user says where it is, finds it again, or lets it go. */
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { confirmed, deletionConfirmed } from '../../devices/confirm';
import { addressErrors } from '../../devices/kit/lan/address';
import { MGateway } from '../../services/gateway';
import { placeTakenBy } from '../../services/gateway-ids';
import { isStored, readGateway } from '../../services/joining';
import { typedAt, withPassword } from '../../services/proof';
import { takeOver } from '../../services/refresh';
import { adopt } from '../../services/registration';
import { storeInfo } from '../../services/stored-gateways';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import { succeeded } from '../backups/successor';
import { plainAddress } from './names';
import { GatewayScreen } from './screen';
import { deletionQuestion, forgetGateway } from './stored';

const SHORTEST = 6;
const LONGEST = 30;

export class MUxaGatewayConnectionErrorView extends GatewayScreen {
  private readonly form = new MFormBuilder();

  /** At `found` a search has found the gateway, which wants another password there. */
  constructor(
    record: GatewayRecord,
    private readonly found?: string,
  ) {
    super(record);
  }

  protected draw(): void {
    const { record, found } = this;
    this.form
      .addInfo(text(found ? 'gatewayPwProtected2' : 't_error_Gateway'), undefined, true)
      .addInputText({ name: 'ip', label: text('ip'), value: found ?? record.info.ip })
      .addPasswordInput({ name: 'pswd', label: text('password') })
      .addButton('connect-btn', text('connect'), 'blue', () => void this.connect())
      .addButton('re-connect-btn', text('re-connect'), '', () => openScreen('forgot-gw-pw-page', record, 'reconnect'))
      .addButton('delete-btn', text('delete'), 'red', () => void this.delete())
      .appendTo(this.content);
  }

  private async connect(): Promise<void> {
    const { record } = this;
    const change = this.entered();
    if (!change) return;
    const answer = await this.wait(() => adopt(record, change), text('search'));
    if (!this.isInUse) return;
    if (answer === 'itself' || (answer === 'other' && (await this.isReplaced(change)))) this.leave();
    else MNoty.warning(text(answer === 'refused' ? 'gatewayPwProtected2' : 't_error_Gateway'));
  }

  /** A new gateway may have got the address of a broken one, whose devices and rules then go on with it. */
  private async isReplaced(change: Partial<GatewayInfo>): Promise<boolean> {
    const { record } = this;
    const { data } = await this.wait(() => readGateway(change.ip!, change.password ?? record.info.password));
    if (!data?.mac || isStored(data.mac) || !this.isInUse) return false;
    const question = text('gateway_replaced', `${data.name} (${data.mac})`, record.name);
    if (!(await confirmed(question, text('yes'), text('no'), { title: record.name }))) return false;
    const { mac, hwv } = data;
    const wasK2Plus = MGateway.isK2Plus(record);
    // The cloud would lead to the former one by its token and its id.
    const cloud = { sid: undefined, _token: undefined };
    storeInfo(record, { ...change, ...placeTakenBy(record.info, mac), ...cloud, mac, hwv, version: hwv });
    void takeOver(record, data);
    succeeded(record, wasK2Plus);
    return true;
  }

  /** Without a password the stored one is tried. */
  private entered(): Partial<GatewayInfo> | null {
    const { info } = this.record;
    const ip = this.form.getValue('ip').trim();
    const password = this.form.getValue('pswd').trim();
    const isWrong = !!password && (password.length < SHORTEST || password.length > LONGEST);
    const problems = [...addressErrors(ip), ...(isWrong ? [text('t_error_password_length')] : [])];
    if (problems.length) MNoty.within(this).warnings(problems);
    if (problems.length) return null;
    const isNew = ip !== (this.found ?? info.ip);
    const place = isNew ? typedAt(plainAddress(ip)) : { ip, _typedIp: this.found ? undefined : info._typedIp };
    return { ...place, ...(password && withPassword(info, password)) };
  }

  /** On phones the gateway's own page goes as well; on tablets it is beside the list. */
  private async delete(): Promise<void> {
    const { record } = this;
    if (!(await deletionConfirmed(deletionQuestion(record), record.name))) return;
    if (!forgetGateway(record)) openScreen('setup');
    else this.leave(MUI.device === 'phone' ? 1 : 0);
  }
}
