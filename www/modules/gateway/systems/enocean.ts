/** EnOcean: devices of many makers. Each table of kinds is a file of its own, so that they can grow side by side. */
import { radioSystem } from '../kit/radio';
import { ELTAKO_ACTUATORS } from './enocean/eltako-actuators';
import { ELTAKO_SENSORS } from './enocean/eltako-sensors';
import { operations } from './enocean/operations';
import { OTHER_MAKERS } from './enocean/others';

export const ENOCEAN = {
  ...radioSystem('ENOCEAN', {
    kinds: { ...ELTAKO_ACTUATORS, ...ELTAKO_SENSORS, ...OTHER_MAKERS },
    kindBy: ['data', 'vendor'],
    learn: { timeout: 20_000 },
  }),
  ...operations,
};
