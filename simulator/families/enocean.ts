/** The simulated EnOcean devices. */
import type { Family } from '../gateway/family';
import { devices, reaction } from './enocean/devices';
import { withMeters } from './enocean/eltako';
import { furnish } from './enocean/imports';
import { others, reactionOfOthers } from './enocean/others';
import { functions, learn } from './enocean/teachin';

export default {
  type: 'ENOCEAN',
  devices: [...devices, ...others],
  reaction: (device) => reactionOfOthers(device) ?? reaction?.(device),
  functions,
  furnish,
  learn: withMeters(learn),
} satisfies Family;
