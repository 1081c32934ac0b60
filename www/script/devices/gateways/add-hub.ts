/** Adds a hub of another vendor: it has to answer first, then the home gateway takes it. */
import { inTime } from '../../core/async';
import type { GatewayInfo } from '../../core/records';
import { View } from '../../core/view';
import { MEvents } from '../../ui/events';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MPageHandler } from '../../ui/pages';
import { addressErrors } from '../kit/lan/address';
import { answerTo, handlerFor, noticeOf } from '../kit/lan/home';
import { addHint, addLogin, type HubKind, loginIn } from './hub';

/**
 * A subclass supplies `hub`, which decides the hints, the login fields and the test. From the
 * button, `add` checks the address, `register` reports the outcome and `store` does the work.
 */
export abstract class AddHubScreen extends View {
  protected abstract readonly hub: HubKind;
  protected readonly form = new MFormBuilder();

  /** The name under which the hub is sold, or that its kind has. */
  constructor(protected readonly name: string) {
    super();
  }

  render(root: HTMLElement): void {
    this.renderForm(this.form);
    this.form.appendTo(root);
  }
  protected renderForm(form: MFormBuilder): void {
    const { addressHint, loginHint } = this.hub;
    addHint(form, addressHint);
    form.addInputText({ name: 'ip', label: text('ip') });
    if (loginHint) {
      addHint(form, loginHint);
      addLogin(form);
    }
    form.addButton('add-btn', text('add'), 'blue', () => void this.add());
  }

  protected async add(): Promise<void> {
    // Trimmed before the check, so blanks around a pasted address do no harm. With any error the
    // user is warned and nothing is sent.
    const address = this.form.getValue('ip').trim();
    const errors = addressErrors(address);
    if (errors.length) MNoty.within(this).warnings(errors);
    else await this.register(address, loginIn(this.form, this.hub));
  }

  protected async register(address: string, access: Partial<GatewayInfo>): Promise<void> {
    // A rejection of `store` becomes a notice, and success becomes null, so the code below has a
    // single value to test.
    const failure = await busy(null, () =>
      this.store({ sys: 'uxa', address, ...access }).then(
        () => null,
        (error: unknown) => noticeOf(error),
      ),
    );
    // Comes before the check of the scope: the gateway exists even if the user has left meanwhile,
    // and listeners have to hear of it. Notices and going back belong to a screen that is still
    // open.
    if (!failure) MEvents.trigger(MEvents.GATEWAY_ADDED);
    if (this.scope.ended) return;
    if (failure) return MNoty.about(this).warning(text(failure));
    MNoty.succeeded(this);
    MPageHandler.back();
  }
  private async store(access: GatewayInfo): Promise<void> {
    const { type, vendor, test } = this.hub;
    const handler = handlerFor(vendor);
    // A rejected or late test ends the method here, before anything is created. Hubs without a
    // test go straight on.
    if (test) await inTime(test(access));
    // `type` and the fields after it follow the spread and so win over equal names in `access`.
    // The index ties the hub to its home gateway.
    const info = { ...access, type, common_type: 'gtw', gateway: handler._uxaGwInfo.index };
    await answerTo((done) => handler.createGateway(this.name, info, done));
  }
}
