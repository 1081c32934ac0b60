/** Keeps the phone awake while something runs that ends when it sleeps. */
import { XC } from './host';

let running = 0;
const tell = (isOn: boolean): void => void XC.callHost('SYSTEM', 'setKeepAlive', { value: String(isOn) });

/** Lasts until every caller has called the function that it got. */
export function keepAwake(): () => void {
  if (running++ === 0) tell(true);
  let isOver = false;
  return () => {
    if (isOver) return;
    isOver = true;
    if (--running === 0) tell(false);
  };
}
