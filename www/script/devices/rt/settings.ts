/** The settings of RT devices whose makers have several products behind one kind. */
import type { DeviceRecord } from '../../core/records';
import type { View } from '../../core/view';
import type { Choice } from '../../ui/forms';
import { spread } from '../choice';
import { MSimpleSettingsView } from '../settings/simple';
import { targets } from '../settings/targets';

/** What JAB's models may drive. */
const products = spread({
  'pr55e pr75e': 'roller',
  'pr57at pr57te pr59te pr66et pr55et': 'double_roller',
  'rh10 rh20 rv10 rv20': 'roman',
  'pe10 pe11 pe60 pe61 pe65 pe66': 'pleated honey',
});
const OTHERS = 'pleated roller';

export class MRtJabSettingsView extends MSimpleSettingsView {
  constructor(device: DeviceRecord) {
    super(device, true);
  }
  protected override _getTargetList(): Choice[] {
    return targets(products.get(String(this._device.info._model)) ?? OTHERS);
  }
}

/** The models of Erfal leave nothing to choose. */
export class MRtErfalSettingsView extends MSimpleSettingsView {
  constructor(device: DeviceRecord) {
    super(device);
  }
}

/** What follows the settings of a new device, in their place. */
export type NextStep = (root: HTMLElement, show: (view: View) => void) => void;

export class MRtMHZSettingsView extends MSimpleSettingsView {
  constructor(device: DeviceRecord, hasTarget: boolean, _hasType: boolean, next?: NextStep) {
    super(device, hasTarget && device.info.data !== 'light', false, () =>
      next?.(this.root, (view) => this.replaceBy(view)),
    );
  }
}
