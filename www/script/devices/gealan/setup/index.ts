/** The setup of a ventilation fan within the add-device screen. */
import { View } from '../../../core/view';
import { StepConnectFan0 } from './connecting';
import { MGealanFanSetupPage } from './wizard';

export class MAddGealanFanDeviceView extends View {
  private wizard?: MGealanFanSetupPage;

  constructor(private readonly room: number) {
    super();
  }
  render(container: HTMLElement): void {
    container.classList.add('fan-setup');
    const wizard = new MGealanFanSetupPage({ $root: container, room: this.room, scope: this.scope });
    this.wizard = wizard;
    wizard.onStart(new StepConnectFan0(wizard));
  }
  /** The arrow leads through the steps of the setup first. */
  canBack(): boolean {
    return !this.wizard?.back();
  }
}
