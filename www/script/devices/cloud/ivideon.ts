/** Says which cameras are supported before the list of the user's own. */
import { CFG } from '../../core/config';
import { XC } from '../../core/host';
import { View } from '../../core/view';
import { el } from '../../ui/dom';
import { MFormBuilder } from '../../ui/forms';
import { text } from '../../ui/markup';
import type { MStepsView } from '../../ui/widgets';
import { MCloudserviceAddDeviceView } from './adding';

/**
 * One step of the assistant. Room and module aren't used here, only handed on to the view that
 * adds the cameras.
 */
export class MIvideonInfoView extends View {
  constructor(
    private readonly room: number,
    private readonly module: string,
    private readonly steps: MStepsView,
  ) {
    super();
  }

  render(root: HTMLElement): void {
    // Everywhere but on iOS the list asks for a window of its own; `noopener` then keeps that page
    // from reaching this one.
    const target = XC.type === 'iOS' ? null : '_blank';
    const list = el('a', { href: CFG.links.checklist, target, rel: 'noopener noreferrer' }, text('compatibility_list'));
    new MFormBuilder()
      .addInfo(el('span', null, text('ivideon_info'), list), undefined, true)
      .addButton('next-btn', text('next'), 'blue', () => this.next())
      .appendTo(root);
  }
  /**
   * The next view is made only at the tap, and has to be added before the steps can move on to it.
   */
  private next(): void {
    this.steps.add(new MCloudserviceAddDeviceView(this.room, this.module)).next();
  }
}
