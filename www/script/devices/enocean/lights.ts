/** The states in which EnOcean dimmers tell whether they are on and how bright they are. */
import type { DeviceInfo } from '../../core/records';
import { spread } from '../choice';

interface LightStates {
  power: string;
  level: string;
}

const states = spread<LightStates>({
  'eltako_dimmer eltako_tf_dimmer eltako_frgbw14': { power: 'state', level: 'level' },
  'eltako_pl_dimmer eltako_fsud': { power: 'switchState', level: 'dimmerLevel' },
  'eltako_rgbw eltako_wwkw eltako_ww eltako_kw': { power: 'switchState', level: 'brightness' },
  opus_bridge_dimmer: { power: 'state', level: 'dimmerLevel' },
});

export const lightStatesOf = ({ data = '' }: DeviceInfo): LightStates =>
  states.get(data) ?? { power: 'state', level: 'level' };

/** Those that have more than a brightness. */
export const COLOUR_LIGHTS: readonly string[] = ['eltako_rgbw', 'eltako_wwkw', 'eltako_frgbw14'];
