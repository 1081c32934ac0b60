/** Shows what the user has set before the device confirms it. */
import type { DeviceCommand, DeviceRecord, StateValue } from '../../core/records';
import { MStateControl } from '../state-control';

interface Unconfirmed {
  shown: StateValue;
  /** What the device said last, or has taken since. */
  told: StateValue;
}
/** The latest of each state, by "device:state". */
const unconfirmed = new Map<string, Unconfirmed>();

/** A failed command takes the value back, unless the device has told another one or the user set one meanwhile. */
export function setAndSend(
  device: DeviceRecord,
  state: string,
  value: StateValue,
  command: DeviceCommand,
  failed: () => void,
  done?: () => void,
  waiting?: (isWaiting: boolean) => void,
): void {
  const key = `${device.index}:${state}`;
  const refused = (): void => {
    if (unconfirmed.get(key) === change) {
      unconfirmed.delete(key);
      if (control.get(state) === value) control.set(state, change.told);
    }
    failed();
  };
  const control = new MStateControl(device, refused, waiting);
  const current = control.get(state);
  const earlier = unconfirmed.get(key);
  const change = { shown: value, told: earlier?.shown === current ? earlier.told : current };
  unconfirmed.set(key, change);
  control.set(state, value);
  control.exec(command, () => {
    const latest = unconfirmed.get(key);
    if (latest === change) unconfirmed.delete(key);
    else if (latest) latest.told = value;
    done?.();
  });
}
