/** The screen of a camera, with its picture and the way to its recordings. */
import { XC } from '../../core/host';
import type { DeviceRecord } from '../../core/records';
import { View } from '../../core/view';
import { MCloudCamHandler } from '../../services/cloud/cameras';
import { text } from '../../ui/markup';
import { openApp } from '../../ui/outside';
import { openOnce } from '../../ui/viewpage';
import { MButtonView } from '../../ui/widgets';
import { cameraPreview, keepShowing } from './preview';
import { MCamRecordingsView } from './recordings';

export class MCamDetailView extends View {
  /**
   * One handler serves both the start of the live stream and the pictures of the preview.
   */
  private readonly camera = new MCloudCamHandler();

  constructor(private readonly device: DeviceRecord) {
    super();
  }

  render(root: HTMLElement): void {
    const { camera, device } = this;
    root.classList.add('device-detail');
    // The preview gets the start of the stream as a function, so building the screen alone starts
    // no video here.
    const preview = cameraPreview('screen', device.name, () => camera.startLiveStream(device));
    root.append(preview.element);
    // The scope of this view is handed over too, which ties the showing of pictures to the life of
    // the screen.
    keepShowing(this.scope, preview, camera, device);
    new MButtonView()
      .setText(text('recordings'))
      .setType('blue')
      .setCallback(() => this.openRecordings())
      .render(root);
    // What follows is for ivideon only. Other cameras end with the recordings button.
    if (device.info.module !== 'ivideon') return;
    // iOS gets an address scheme, other platforms the name of the app's package.
    const scheme = XC.type === 'iOS' ? 'ivideon://' : 'com.ivideon.client';
    new MButtonView()
      .setText(text('open_ivideon_app'))
      .setCallback(() => openApp(scheme, 'opening_ivideon_app'))
      .render(root);
  }
  /**
   * Each tap builds a new recordings view for this device and hands it over under the same fixed
   * id.
   */
  private openRecordings(): void {
    const view = new MCamRecordingsView(this.device);
    openOnce({ id: 'cam-recordings', view, icon: 'icons/camera/cam.png', title: text('recordings') });
  }
}
