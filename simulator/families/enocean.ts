/** The simulated EnOcean devices. */
import type { Family } from '../gateway/family';
import { devices, heard, reaction } from './enocean/devices';
import { withMeters } from './enocean/eltako';
import { furnish } from './enocean/imports';
import { others, reactionOfOthers, restOfOthers } from './enocean/others';
import { functions, learn } from './enocean/teachin';

export default {
  type: 'ENOCEAN',
  devices: [...devices, ...others],
  rest: (device) => ({ ...heard, ...restOfOthers(device) }),
  // `reactionOfOthers` answers only for the kinds with a reaction of their own and gives undefined
  // for the rest, which then follow the general one. Asked the other way round, the general
  // reaction would hide it.
  reaction: (device) => reactionOfOthers(device) ?? reaction?.(device),
  functions,
  /** The channels of a sender are entries beside it. */
  goesWith: (entry, { address }) => entry.address.startsWith(`${address}:`),
  furnish,
  learn: withMeters(learn),
} satisfies Family;
