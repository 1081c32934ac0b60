/** F3: the switches, lights, contacts, blinds and buttons of Brix Quenlit 3. */
import { alike, onOff } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

const system = radioSystem('F3', {
  speech: { testsStates: true, tellsStates: true },
  kindBy: ['data', '_ver'],
  kinds: {
    // Older records say what a switch or a contact is for.
    switch: { command: onOff('switchState'), status: 'switchState=on|off' },
    ...alike('switch/k2+ light', { command: onOff(), status: 'state=on|off' }),
    ...alike('contact window door', { status: 'contact=open|closed' }),
    blind: { command: 'moveUp, stop, moveDown, stepUp~, stepDown~' },
    ...alike('button button2', { status: 'state=on|off' }),
  },
});

/** `type` is the kind of device, `channel` is 0 or 1. */
const learnF3: typeof system.learn = (gateway, parameters, done) =>
  system.learn!(gateway, { data: parameters?.type, channel: parameters?.channel }, done);

export const F3: typeof system = {
  ...system,
  learn: learnF3,
};
