/** The row of a device without a row class of its own: its name and the picture of its kind. */
import { MDeviceGroupFactory } from '../classification/groups';
import { MListItem } from './list-item';

export class MSimpleListItemView extends MListItem {
  protected override _getIcon(): string {
    return `icons/devicetypes/${MDeviceGroupFactory.get(this._device)}.png`;
  }
  /** Buttons have nothing to tell between two presses; of all others the app knows too little. */
  protected override _isKnown(): boolean {
    return MDeviceGroupFactory.get(this._device) === 'button';
  }
}
