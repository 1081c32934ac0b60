/** A gateway that was not found: the user says where it is, finds it again, or lets it go. */
import type { GatewayInfo } from '../../core/records';
import { deletionConfirmed } from '../../devices/confirm';
import { addressErrors } from '../../devices/kit/lan/address';
import { registerAgain } from '../../services/primaries';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { openScreen } from '../../ui/routes';
import { type Access, tryAccess, withPassword } from './access';
import { plainAddress } from './names';
import { GatewayScreen } from './screen';
import { forgetGateway, storeInfo } from './stored';

const SHORTEST = 6;
const LONGEST = 30;
const PROBLEMS: Record<Exclude<Access, 'open'>, 'gatewayPwProtected2' | 't_error_Gateway'> = {
  refused: 'gatewayPwProtected2',
  silent: 't_error_Gateway',
};

export class MUxaGatewayConnectionErrorView extends GatewayScreen {
  private readonly form = new MFormBuilder();

  protected draw(): void {
    const { record } = this;
    this.form
      .addInfo(text('t_error_Gateway'), undefined, true)
      .addInputText({ name: 'ip', label: text('ip'), value: record.info.ip })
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
    const access = await this.wait(() => tryAccess(record, change), text('search'));
    if (access !== 'open') return this.isInUse ? MNoty.warning(text(PROBLEMS[access])) : undefined;
    storeInfo(record, change);
    void registerAgain(record);
    this.leave();
  }

  /** Without a password the stored one is tried. */
  private entered(): Partial<GatewayInfo> | null {
    const ip = this.form.getValue('ip').trim();
    const password = this.form.getValue('pswd').trim();
    const isWrong = !!password && (password.length < SHORTEST || password.length > LONGEST);
    const problems = [...addressErrors(ip), ...(isWrong ? [text('t_error_password_length')] : [])];
    if (problems.length) MNoty.warnings(problems);
    if (problems.length) return null;
    return { ip: plainAddress(ip), ...(password && withPassword(this.record.info, password)) };
  }

  /** On phones the gateway's own page goes as well; on tablets it is beside the list. */
  private async delete(): Promise<void> {
    const { record } = this;
    if (!(await deletionConfirmed(text('gateway_delete_confirmation'), record.name))) return;
    if (!forgetGateway(record)) openScreen('setup');
    else this.leave(MUI.device === 'phone' ? 1 : 0);
  }
}
