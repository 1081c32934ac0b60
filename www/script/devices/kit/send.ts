/** Shows what the user has set before the device confirms it. */
import type { DeviceCommand, DeviceRecord, StateValue } from '../../core/records';
import { MStateControl } from '../state-control';

/** A failed command takes the value back, unless the device has told another one meanwhile. */
export function setAndSend(
  device: DeviceRecord,
  state: string,
  value: StateValue,
  command: DeviceCommand,
  failed: () => void,
): void {
  const control = new MStateControl(device, () => {
    if (control.get(state) === value) control.set(state, before);
    failed();
  });
  const before = control.get(state);
  control.set(state, value);
  control.exec(command);
}
