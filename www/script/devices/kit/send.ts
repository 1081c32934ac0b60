/** Shows what the user has set before the device confirms it. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceCommand, DeviceRecord, StateValue } from '../../core/records';
import { MStateControl } from '../state-control';

/** A failed command takes the value back, unless the device has told one since or the user has set another. */
export function setAndSend(
  device: DeviceRecord,
  state: string,
  value: StateValue,
  command: DeviceCommand,
  failed: () => void,
  waiting?: (isWaiting: boolean) => void,
): void {
  const refused = (): void => {
    shown.takeBack();
    failed();
  };
  const shown = CommandHandler.showState(`${device.index}:${state}`, value);
  new MStateControl(device, refused, waiting).exec(command, () => shown.confirm());
}
