/** The rows of cameras and door stations: a picture of now, and the way to the video or into the camera's own app. */
import { MCloudCamHandler, MDoorBirdCamHandler } from '../../services/cloud/cameras';
import { text } from '../../ui/markup';
import { openApp } from '../../ui/outside';
import { plainLook, StateRow } from '../kit/rows';
import { cameraPreview, keepAsking, keepShowing } from './preview';

/**
 * Shared by both rows below. The kind is given as a function that returns 'camera' whatever the
 * state is.
 */
const CAMERA = plainLook(() => 'camera', 'cam');

/** Ring's cameras show everything in their own app, and tell nothing here. */
export class MCamListItemView extends StateRow {
  protected readonly look = CAMERA;
  /**
   * Every module but ivideon is treated as Ring here. The field is set after the constructor of
   * StateRow has returned, so an override that ran within that constructor would still find it
   * undefined.
   */
  private readonly isRing = this._device.info.module !== 'ivideon';

  protected override _hasDetailView(): boolean {
    return true;
  }
  /**
   * A Ring row can be opened whatever the base class thinks of its state, as the tap leaves for
   * the other app.
   */
  protected override _canOpenDetail(): boolean {
    return this.isRing || super._canOpenDetail();
  }
  protected override _openDeviceDetail(): void {
    if (this.isRing) openApp('ring://', 'opening_ring_app');
    else super._openDeviceDetail();
  }
  /**
   * No state ever arrives to end the waiting of a Ring row, so it shows no spinner.
   */
  protected override _showSpinner(): void {
    if (!this.isRing) super._showSpinner();
  }
  protected override _noConnection(): void {
    if (!this.isRing) this._showMessage(text('no_connection'));
  }
  protected override _renderBottomRow(container: HTMLElement): void {
    // Ring rows end here without a preview and without a request for pictures.
    if (this.isRing) return;
    const camera = new MCloudCamHandler();
    const preview = cameraPreview('row', this._device.name, () => camera.startLiveStream(this._device));
    container.append(preview.element);
    keepShowing(this.scope, preview, camera, this._device);
  }
}

export class MDoorBirdListItemView extends StateRow {
  protected readonly look = CAMERA;
  protected override readonly untold = 'no_connection';
  protected override _renderBottomRow(container: HTMLElement): void {
    const station = new MDoorBirdCamHandler();
    // The guard binds the answer to the life of the row. Null and undefined both fall back to the
    // plain scheme, while an empty string would be passed on as it is.
    const openStation = this.scope.guard((address?: string | null) =>
      openApp(address ?? 'doorbird://', 'opening_doorbird_app'),
    );
    // The address is asked for anew at each call, and the app opens only with the answer.
    const open = (): void => station.getAppScheme(this._device, openStation);
    const preview = cameraPreview('row', this._device.name, open);
    container.append(preview.element);
    // Each round of asking brings a scope of its own, and show is guarded by that one and not by
    // the scope of the row. A picture thus belongs to the round that asked for it.
    keepAsking(this.scope, (asking) => station.getPreview(this._device, null, asking.guard(preview.show)));
  }
}
