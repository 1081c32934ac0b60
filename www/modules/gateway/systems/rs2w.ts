/** RS2W: switches, dimmers, blinds and sensors. */
import type { Done, GatewayObject } from '../../../script/core/gateway';
import { onOff } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

const system = radioSystem('R2', {
  speech: { storedAddress: (address) => address.slice(0, 6) },
  kinds: {
    switch: { command: onOff(), status: 'state=on|off' },
    dimmer: { command: 'dimTo:0-100%>state', status: 'state:0-100%' },
    blind: { command: 'up>state, stop>state, down>state', status: 'state=down|stop|up' },
    contact: { status: 'state=open|closed' },
    motion: { status: 'state=motion|ok' },
    button: { status: 'state=on|off' },
  },
});

/** `type` is the kind of device. */
const learnR2: typeof system.learn = (gateway, parameters, done) =>
  system.learn!(gateway, { data: parameters?.type }, done);

export const R2: typeof system = {
  ...system,
  learn: learnR2,
  /** Sensors and buttons are heard only once they are registered. */
  addSensorR2(gateway: GatewayObject, adr: string, done: Done): void {
    gateway._executeRequest('registerR2', { adr }, null, done);
  },
};
