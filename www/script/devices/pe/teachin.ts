/** Teaches PE sockets in. */
import { LearnScreen } from '../kit/learn';

export class MAddPEDeviceView extends LearnScreen {
  protected readonly system = 'PE';
  /**
   * Help is looked up under this name, not under the system's "PE".
   */
  protected override get helpVendor(): string {
    return 'FS20';
  }
}
