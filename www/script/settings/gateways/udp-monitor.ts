/** Everything that a gateway sends, as it comes in: for whoever looks for the reason why a device doesn't answer. */
import { devicesMeant } from '../../../modules/systemdata/identity';
import type { StateMessage } from '../../core/gateway';
import { MUpdateHandler } from '../../services/updates';
import { el } from '../../ui/dom';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { MButtonView } from '../../ui/widgets';
import { GatewayScreen } from './screen';

/** A talkative home would fill the phone's memory over night. */
const MOST = 300;

export class MUxaGatewayUDPMonitorView extends GatewayScreen {
  private readonly lines = el('ol', { class: 'udp-log scrolls' });

  protected draw(): void {
    this.content.classList.add('udp-monitor');
    this.content.append(this.lines);
    new MButtonView()
      .setId('clear-logs')
      .setText(text('delete'))
      .setCallback(() => this.lines.replaceChildren())
      .render(this.content);
    MUpdateHandler.setMonitor((message, { address }) => {
      if (address === this.record.info.ip) this.log(message);
    });
    this.scope.onEnd(() => MUpdateHandler.clearMonitor());
  }

  private log(message: StateMessage): void {
    const [device] = message.address ? devicesMeant(message, [this.record]) : [];
    const name = device?.name ?? MUI.text('device');
    const words = JSON.stringify(message).replaceAll(',', ', ');
    this.lines.prepend(el('li', null, el('strong', null, `${name}: `), words));
    while (this.lines.childElementCount > MOST) this.lines.lastElementChild?.remove();
  }
}
