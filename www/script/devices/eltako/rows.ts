/** The row of a switch on the Wi-Fi. */
import { MIpListItem, onOffLook } from '../kit/rows';

export class MBR64EltakoSwitchListItemView extends MIpListItem {
  protected readonly look = onOffLook('state', ({ _target }) => _target || 'switch');

  protected override _renderRightItem(container: HTMLElement): void {
    this.addSwitch(container, 'state');
  }
}
