/** FS20: switches, dimmers, shutters and sensors. */
import type { Done, GatewayObject, Params } from '../../../script/core/gateway';
import { onOff } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

const PAIRING_TIMEOUT = 30_000;

export const FS20 = {
  ...radioSystem('FS20', {
    kinds: {
      switch: { command: onOff(), status: 'state=on|off' },
      dimmer: { command: 'on>state=100, off>state=0, dimTo:0-100%>state', status: 'state:0-100%', event: 'on, off' },
      // An open shutter tells "on".
      shutter: { command: 'moveUp>state=on, moveDown>state=off', status: 'state=on|off' },
      motion: { status: 'state=motion|ok' },
      brightness: { status: 'state=on|off' },
      temp: { status: 'state:-40-60°C' },
    },
  }),
  /** Makes up an address for a receiver that is listening. `addSensor` then takes it into the gateway's list. */
  pairing(gateway: GatewayObject, parameters: Params, done: Done): void {
    gateway._executeRequest('pairing', { type: 'FS20', ...parameters }, { timeout: PAIRING_TIMEOUT }, done);
  },
  addSensor(gateway: GatewayObject, adr: string, done: Done): void {
    gateway._executeRequest('AddSensor', { type: 'FS20', adr }, null, done);
  },
};
