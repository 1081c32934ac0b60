/** A row with an on/off switch. */
import { MSwitchView } from '../../../ui/widgets';
import { StateRow } from './state-row';

export abstract class SwitchRow extends StateRow {
  /** The state that reads "on"; null for a device that doesn't tell, whose switch then stays as the user left it. */
  protected readonly state: string | null = 'state';

  protected turn(on: boolean): void {
    this.send(on ? 'on' : 'off');
  }

  protected override _renderRightItem(container: HTMLElement): void {
    const toggle = new MSwitchView().setCallback((on) => this.turn(on)).render(container);
    container.querySelector('[role=switch]')?.setAttribute('aria-label', this._device.name);
    if (this.state) this.follow(this.state, (value) => toggle.setValue(value === 'on'));
  }
}
