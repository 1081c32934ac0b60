/** Teaches CR devices in. Sensors of windows and doors are the same contact. */
import type { DeviceInfo } from '../../core/records';
import { LearnScreen } from '../kit/learn';

export class MAddCrDeviceView extends LearnScreen {
  protected readonly system = 'CR';

  protected override about(): Partial<DeviceInfo> {
    const { kind } = this;
    return ['window', 'door'].includes(kind) ? { data: 'contact', _target: kind } : {};
  }
}
