/** FRITZ!Box: its switches, thermostats, shutters and lamps. */
import { lanSystem } from '../kit/lan';

export const Fritz = lanSystem('fritz', {
  switch: { command: 'toggle>state=on|off', status: 'state=on|off' },
  /** Its wanted temperature also reads "off" and "on", for closed and fully open. */
  heater: {
    command: 'temperature:5-28.5/0.5°C>state',
    status: 'state:5-28.5/0.5°C, temperature:-40-65/0.5°C',
    followsSchedules: true,
  },
  /** Tells how far it is open. */
  shutter: { command: 'up>state=100, stop, down>state=0, position:0-100%>state', status: 'state:0-100%' },
  colorlight: {
    command: 'on>state, off>state, brightness:0-100%>brightness&state, color>rgb',
    status: 'state=on|off, brightness:0-100%, rgb',
  },
});
