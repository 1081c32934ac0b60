/** Keeps the phone awake while something runs that ends when it sleeps. */
import { XC } from '../core/host';

let running = 0;
const tell = (isOn: boolean): void => void XC.callHost('SYSTEM', 'setKeepAlive', { value: String(isOn) });

/** Until the last of all that run has called what it got here. */
export function keepAwake(): () => void {
  if (running++ === 0) tell(true);
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    if (--running === 0) tell(false);
  };
}
