/** The setup of a ventilation fan within the add-device screen. */
import { View } from '../../../core/view';
import { StepConnectFan0 } from './connecting';
import { MGealanFanSetupPage } from './wizard';

export class MAddGealanFanDeviceView extends View {
  constructor(private readonly room: number) {
    super();
  }
  render(container: HTMLElement): void {
    container.classList.add('fan-setup');
    const wizard = new MGealanFanSetupPage({ $root: container, room: this.room, scope: this.scope });
    wizard.onStart(new StepConnectFan0(wizard));
  }
}
