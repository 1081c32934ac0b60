/** JUNG HOME: the hub and its devices. */
import { onOff } from '../kit/kinds';
import { lanSystem } from '../kit/lan';

/**
 * Shared by shutter and blind. The number goes into `state`, so position 40 is told as "state" 40,
 * and `stop` names no state because the place where it halts isn't known beforehand.
 */
const position = 'position:0-100%>state, stop';

export const JUNGHOME = lanSystem('junghome', {
  switch: { command: onOff(), status: 'state=on|off' },
  dimmer: { command: `${onOff()}, brightness:0-100%>brightness&state`, status: 'state=on|off, brightness:0-100%' },
  shutter: { command: position, status: 'state:0-100%' },
  blind: { command: `${position}, lamella:0-100%>lamella`, status: 'state:0-100%, lamella:0-100%' },
  heater: {
    command: 'temperature:5-30°C>state, mode=auto|manual>mode, presetMode=eco|frost|comfort>presetMode',
    status: 'state:5-30°C, mode=manual|auto, presetMode=eco|frost|comfort',
  },
});
