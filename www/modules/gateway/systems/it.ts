/** IT: sockets, dimmers, shutter switches, bells and sensors of the Intertechno family. */
import { radioSystem } from './radio';

export const IT = radioSystem('IT', {
  kinds: {
    switch: { command: 'on off', status: 'switchState=on|off' },
    dimmer: { command: 'on off dimTo:0-100', status: 'dimmerState:0-100' },
    shutter: { command: 'on off' },
    heater: { command: 'on off' },
    door: { status: 'doorState=open|closed' },
    window: { status: 'windowState=open|closed' },
    motion: { status: 'motionState=motion|ok' },
    bell: { status: 'state=ring' },
    button: { status: 'state=on|off' },
  },
  /** 1A2B0080 is stored as 1A2B008.0. */
  resolveAddress: (data) => `${data.slice(0, -1)}.${data.slice(-1)}`,
});
