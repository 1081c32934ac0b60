/** Writes to the support, with as much about the user's home as the user wants to send. */
import { SystemData } from '../../../modules/systemdata';
import { MValidator } from '../../core/validator';
import { View } from '../../core/view';
import type { TextKey } from '../../texts/keys';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { busy } from '../../ui/overlay';
import { MSwitchView } from '../../ui/widgets';
import { buttonLink } from '../links';
import { appInfo, askGateway, configuration, errorLog, type SupportAnswer } from './support-data';
import { mailAddress } from './support-mail';

const LONGEST_TICKET = 10;
/** Milliseconds for which the user waits at most: a gateway that is off answers none of its requests. */
const PATIENCE = 10_000;

const checkbox = (key: TextKey): MSwitchView => new MSwitchView().setType('checkbox').setLabel(text(key));

export class MContactSupportView extends View {
  private readonly form = new MFormBuilder();
  private readonly attachments = {
    configuration: checkbox('append_config'),
    gateways: checkbox('append_gw_state'),
    errors: checkbox('append_error_log'),
  };
  private readonly answers: SupportAnswer[] = [];

  render(container: HTMLElement): void {
    const link = buttonLink(text('send_mail'), 'mailto:', 'blue');
    link.addEventListener('click', (event) => {
      if (!this.isReady()) return event.preventDefault();
      link.href = this.address();
    });
    // The keys of a telephone: a field for numbers would keep quiet about what is no number.
    this.form
      .addTextArea('message', text('message'))
      .addInputText({ name: 'ticket', type: 'tel', label: text('ticket_no') });
    const attachments = el('div', { class: 'attachments' });
    for (const attachment of Object.values(this.attachments)) attachment.render(attachments);
    this.form
      .addCustom(attachments)
      .addCustomElement(link)
      .addInfo(text('no_pws_transmitted'), undefined, true)
      .appendTo(container);
    void this.askGateways();
  }

  private async askGateways(): Promise<void> {
    const gateways = SystemData.getGateways(({ info }) => info.sys === 'uxa');
    if (!gateways.length) return;
    const asked = gateways.map(async (gateway) => this.answers.push(...(await askGateway(gateway))));
    await busy(null, () => Promise.race([...asked, this.scope.pause(PATIENCE)]));
  }

  private isReady(): boolean {
    const ticket = this.form.getValue('ticket');
    const isTicket = !ticket || (MValidator.validateOnlyNumbers(ticket) && ticket.length <= LONGEST_TICKET);
    if (!isTicket) MNoty.within(this).warning(text('invalid_ticket_no'));
    else if (!this.form.getValue('message')) MNoty.within(this).warning(text('t_error_message'));
    else return true;
    return false;
  }

  private address(): string {
    const { configuration: config, gateways, errors } = this.attachments;
    return mailAddress({
      message: this.form.getValue('message'),
      ticket: this.form.getValue('ticket'),
      app: appInfo(),
      ...(config.getValue() && { configuration: configuration() }),
      ...(gateways.getValue() && { gateways: this.answers }),
      ...(errors.getValue() && { errors: errorLog() }),
    });
  }
}
