/** Teaches B4 sockets in. The gateway tells which of two radio systems a socket belongs to. */
import type { Reply } from '../../core/gateway';
import type { DeviceInfo } from '../../core/records';
import { LearnScreen } from '../kit/learn';

export class MAddB4DeviceView extends LearnScreen {
  protected readonly system = 'B4';
  protected override get defaultName(): string {
    return this.kindName;
  }
  protected override get helpVendor(): string {
    return 'CR';
  }
  protected override about({ type }: Reply): Partial<DeviceInfo> {
    return type ? { type } : {};
  }
}
