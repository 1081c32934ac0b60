/** A hub's own screen: its name, its address, its login, and its removal. It saves whenever the user leaves it. */
import { SystemData } from '../../../modules/systemdata';
import { succeeds } from '../../core/async';
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { Gone } from '../../services/keeping';
import { forgetHub } from '../../services/lan';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { deletionConfirmed } from '../confirm';
import { addressErrors } from '../kit/lan/address';
import { answerTo, handlerFor } from '../kit/lan/home';
import { addHint, addLogin, type HubKind, hubAddress, loginIn } from './hub';
import { addHubPage } from './hub-page';
import { hasGone, updateHub } from './hub-record';

const LONGEST_NAME = 40;

export abstract class HubScreen extends View {
  protected abstract readonly hub: HubKind;
  private readonly form = new MFormBuilder();

  /** None once the hub is deleted: leaving then saves nothing. */
  constructor(private record: GatewayRecord | null) {
    super();
  }

  render(root: HTMLElement): void {
    const { form, record, hub } = this;
    if (!record) return;
    const address = hubAddress(record.info);
    const restore = { text: text('rebuild_ip'), callback: () => void form.setValue('ip', address) };
    form
      .addInputText({ name: 'name', label: text('name'), value: record.name })
      .addInputText({ name: 'ip', label: text('ip'), value: address, footer: restore });
    if (hub.loginHint) {
      addLogin(form, record.info);
      addHint(form, hub.loginHint);
    }
    if (hub.page) addHubPage(form, address, hub.page);
    form.addButton('delete-btn', text('delete_gateway'), 'red', () => void this.delete()).appendTo(root);
  }

  // Saving

  override canDestroy(): boolean {
    const { record } = this;
    if (!record) return true;
    const errors = this.errors();
    if (errors.length) MNoty.within(this).warnings(errors);
    else this.save(record);
    return !errors.length;
  }
  private errors(): Markup[] {
    const name = this.entered('name');
    return [
      ...addressErrors(this.entered('ip')),
      ...(name ? [] : [text('validation_error_name_required')]),
      ...(name.length > LONGEST_NAME ? [text('name_too_long')] : []),
    ];
  }
  private entered(name: string): string {
    return this.form.getValue(name).trim();
  }

  /** The stored record changes once the gateway has taken the change, so a copy is sent. */
  private save(record: GatewayRecord): void {
    const { index, info } = record;
    const place = info.address === undefined && info.ip !== undefined ? 'ip' : 'address';
    const access = { [place]: this.entered('ip'), ...loginIn(this.form, this.hub) };
    const changed = { ...record, name: this.entered('name'), info: { ...info, ...access } };
    const tell = (): void => MEvents.trigger(MEvents.GATEWAY_EDITED, index);
    const send = async (): Promise<void> => updateHub(this.handler(record), record, changed);
    if (isPhoneDriven(record)) SystemData.saveGateway(changed);
    // Once more when the record has changed, for the lists that show it.
    else void send().then(tell, tellFailure);
    tell();
  }
  private handler({ info }: GatewayRecord) {
    return handlerFor(this.hub.vendor, info.gateway);
  }

  // Removal

  private async delete(): Promise<void> {
    const { record } = this;
    if (!record || !(await deletionConfirmed(text('gateway_delete_confirmation'), record.name))) return;
    if (!(await busy(null, () => succeeds(this.removed(record))))) return MNoty.warning(text('request_error'));
    this.record = null;
    MEvents.trigger(MEvents.GATEWAY_DELETED, record.index);
    if (!this.scope.ended && MUI.device === 'phone') MPageHandler.back();
  }
  /** One that another phone has deleted only leaves the app: its number may be another hub's. */
  private async removed(record: GatewayRecord): Promise<void> {
    if (isPhoneDriven(record) || (await hasGone(record.info))) return forgetHub(record);
    await answerTo((done) => this.handler(record).deleteGateway(record, done));
  }
}

const tellFailure = (error: unknown): void => MNoty.warning(text(error instanceof Gone ? 't_gone' : 'request_error'));

/** No gateway knows these hubs: only the app has a record of them. */
const isPhoneDriven = ({ info }: GatewayRecord): boolean => info.sys === 'alpha2';
