/** A row with an on/off switch. */
import type { MSwitchView } from '../../../ui/widgets';
import { ControlRow } from './control-row';

export abstract class SwitchRow extends ControlRow {
  /** The state that reads "on"; null for a device that doesn't tell. */
  protected readonly state: string | null = 'state';
  private toggle?: MSwitchView;

  protected override _renderRightItem(container: HTMLElement): void {
    this.toggle = this.addSwitch(container, this.state);
  }
  /** Without a state to go back to, the switch goes back to where it was. */
  protected override _commandFailed(): void {
    super._commandFailed();
    if (!this.state) this.toggle?.setValue(!this.toggle.getValue());
  }
}
