/** How a gateway whose password or place is lost is reset by its button, and set up again. */
import type { GatewayRecord } from '../../core/records';
import { View } from '../../core/view';
import { illustration, modelKeyOf, sheet, sheetButtons } from '../../services/joining';
import { MStartUpHandler } from '../../services/startup';
import { el, fill } from '../../ui/dom';
import { type Markup, text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { settle } from '../../ui/settle';

/** The page that has led here, and the gateway's own or the list below it. */
const PAGES_BELOW = 2;

export class MForgotGwPWView extends View {
  constructor(
    private readonly record: GatewayRecord,
    private readonly reason: 'password' | 'reconnect' = 'password',
  ) {
    super();
  }

  render(root: HTMLElement): void {
    const instruction =
      this.reason === 'reconnect'
        ? text('t_reset_gateway_reconnect')
        : text('t_reset_gateway_credentials', { '%s': text('password') });
    this.say(root, instruction, () => this.say(root, text('t_reset_gw_now'), () => this.setUp()));
  }
  private say(root: HTMLElement, words: Markup, next: () => void): void {
    fill(root, sheet(illustration('gateway_licht'), el('p', null, words), sheetButtons({ text: 'next', run: next })));
    settle(root);
  }

  /** The gateway keeps its record: the start's checks find it by its MAC address. */
  private setUp(): void {
    const model = modelKeyOf(this.record);
    if (!model) return MNoty.warning(text('t_error_gw_not_supported'));
    openScreen('setup', model, () => {
      MStartUpHandler.update();
      MPageHandler.back(PAGES_BELOW);
    });
  }
}
