/** RT: shades of several makers, and lights. None of them tells where it is. */
import type { DeviceInfo } from '../../../script/core/records';
import { freshAddress, withoutEnds } from '../kit/addresses';
import { alike, shadeAsSwitch } from '../kit/kinds';
import { radioSystem } from '../kit/radio';

const STEPS = 'up~, down~';
const system = radioSystem('RT', {
  kinds: {
    switch: shadeAsSwitch,
    light: { ...shadeAsSwitch, command: `${shadeAsSwitch.command}, dimUp~, dimDown~` },
    ...alike('shutter awning', { command: 'moveUp, stop, moveDown' }),
    ...alike('jalousie honey pleated double_roller', { command: `fullUp, stop, fullDown, ${STEPS}` }),
    // Their slats hang from a rail.
    'jalousie/lamella': { command: `moveUp, stop, moveDown, fullUp, fullDown, ${STEPS}` },
  },
  kindBy: ['data', '_target'],
  speech: { storedAddress: withoutEnds(6) },
});

export const RT = {
  ...system,
  /** Teaches the receiver the sender address in the parameters. */
  teach: system.learn!,
  generateAddress: (devices: readonly Partial<DeviceInfo>[]): string =>
    freshAddress(devices.map(({ address }) => address)),
};
