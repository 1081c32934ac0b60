/** One secondary as its primary knows it: its address and password there, and its way out. */
import { accessHashOf } from '../../../modules/gateway';
import { recordPath } from '../../../modules/gateway/wire';
import { SystemData } from '../../../modules/systemdata';
import { isBehind } from '../../../modules/systemdata/identity';
import { type GatewayError, unlessDone } from '../../core/gateway';
import type { GatewayInfo, GatewayRecord } from '../../core/records';
import { confirmed } from '../../devices/confirm';
import { ask, askList, gatewayWithMac, MGateway, type Secondary, secondariesIn } from '../../services/gateway';
import { loadGatewayConfig, saveGatewayConfig } from '../../services/gateway-files';
import { newPlaceOf, probe } from '../../services/proof';
import { searchAnew } from '../../services/search';
import { lacks } from '../../services/single-record';
import type { TextKey } from '../../texts/keys';
import { MFormBuilder } from '../../ui/forms';
import { join, Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { GatewayScreen, noticeFor } from './screen';
import { forgetGateway } from './stored';

const SEARCH_TIME = 10_000;

export class MUxaConnectedGatewayView extends GatewayScreen {
  private readonly form = new MFormBuilder();

  /** `record` is the primary. */
  constructor(
    private entry: Secondary,
    record: GatewayRecord,
  ) {
    super(record);
  }

  protected draw(): void {
    const { entry } = this;
    this.form
      .addInputText({ name: 'ip', label: text('ip'), value: entry.address, disabled: true })
      .addInputText({ name: 'mac', label: text('mac'), value: entry.mac, disabled: true })
      .addButton('update-ip', text('update_ip'), '', () => void this.updateAddress())
      .addButton('set-pw', text('set_pw'), '', () => void this.setPassword())
      .addButton('delete', text('delete'), 'red', () => void this.remove())
      .appendTo(this.content);
  }

  /** The gateway as the primary reaches it, with the password that this app has where it has one. */
  private get known(): GatewayInfo {
    const { address: ip, mac, at } = this.entry;
    const stored = gatewayWithMac(this.entry.mac);
    return { sys: 'uxa', ip, mac, at: (stored && accessHashOf(stored.info)) ?? at };
  }
  private async updateAddress(): Promise<void> {
    const place = await this.wait(async () => newPlaceOf(this.known, await searchAnew(SEARCH_TIME, this.scope)));
    if (place?.answer === 'itself') await this.change({ address: place.ip }, 'ip');
    else if (place?.answer === 'refused') MNoty.warning(text('gatewayPwProtected2'));
  }
  private async setPassword(): Promise<void> {
    const stored = gatewayWithMac(this.entry.mac);
    const at = stored && accessHashOf(stored.info);
    if (!at) return;
    const answer = await this.wait(() => probe(stored.info));
    if (answer === 'itself') await this.change({ at }, 'password');
    else MNoty.warning(text(answer === 'refused' ? 'gatewayPwProtected2' : 't_error_Gateway'));
  }

  /** The screen shows the change once the primary has it. */
  private async change(change: Partial<Secondary>, what: TextKey): Promise<void> {
    const problem = await this.wait(() => this.post(change));
    if (!this.isInUse) return;
    if (problem) return MNoty.warning(text(problem));
    this.form.setValue('ip', this.entry.address);
    MNoty.info(text('t_general_success', text(what)));
  }
  /** Another phone may have changed the rest meanwhile, or have taken the gateway out. */
  private async post(change: Partial<Secondary>): Promise<TextKey | null> {
    const [unread, connected] = await askList(this.gateway, '/api/gateways');
    const stored = secondariesIn(connected).find(({ id }) => id === this.entry.id);
    if (unread || !stored) return 'error_general';
    const { id, ...entry } = { ...stored, ...change };
    const [error] = await ask(this.gateway, recordPath('gtw', id), entry, { method: 'POST' });
    if (error) return noticeFor(error, 'error_general');
    this.entry = { id, ...entry };
    return null;
  }

  /** Null when the primary no longer has it, also when only the answer got lost. */
  private async takeOut(): Promise<GatewayError | null> {
    const { gateway, entry } = this;
    const [error] = await ask(gateway, recordPath('gtw', entry.id), null, { method: 'POST' });
    return unlessDone(error, () => lacks(gateway, 'gtw', entry.id));
  }
  private async remove(): Promise<void> {
    const { entry } = this;
    const stored = gatewayWithMac(entry.mac);
    const look = { title: stored?.name, deletes: true };
    if (!(await confirmed(questionFor(stored), text('yes'), text('no'), look))) return;
    const error = await this.wait(() => this.takeOut());
    this.leave();
    if (error) return MNoty.warning(text(noticeFor(error, 'error_general')));
    MNoty.success(text('delete_general', text('extender')));
    if (!stored) return;
    const gateway = MGateway.getUXA(stored)!;
    forgetGateway(stored);
    // A gateway whose file can't be read keeps it: it may hold more than the role. It may be a home's main one by now.
    const [unread, { type, ...rest }] = await loadGatewayConfig(gateway);
    if (unread || type !== 'secondary') return;
    const [unwritten] = await saveGatewayConfig(gateway, rest);
    if (unwritten) MNoty.warning(text('error_general'));
  }
}

/** A gateway that the app has goes from the app too, with its devices: that has to be said before. */
function questionFor(stored?: GatewayRecord): Markup {
  const question = text('extender_delete_confirmation');
  if (!stored) return question;
  const devices = SystemData.getDevices((device) => isBehind(device, stored)).length;
  return join(question, new Markup('<br><br>'), text('extender_delete_from_app', devices));
}
