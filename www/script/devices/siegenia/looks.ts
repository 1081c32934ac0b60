/** Pictures of Siegenia's drives and locks: a folder for each model, and a file for each word of its state. */
import { pathPart } from '../../core/format';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import type { Look } from '../kit/rows';
import { isTrue } from '../state-control';

const PLACE = 'icons/siegenia';

/** A closed drive that is locked has a picture of its own. */
export function placePicture(
  folder: unknown,
  state: StateValue = '?',
  locked: StateValue = '?',
  unknown = 'stateless',
) {
  const name = state === 'closed' && isTrue(locked) ? 'locked' : isKnown(state) ? state : unknown;
  return `${PLACE}/${pathPart(folder)}/${pathPart(name)}.png`;
}

export const driveLook = ({ subtype }: DeviceInfo): Look => ({
  states: subtype === 'axxentDK' ? ['state'] : ['state', 'locked'],
  picture: (info, state, locked) => placePicture(info.subtype, state, locked),
});

/** Both locks share the pictures of one model. */
export const LOCK = 'geniusB';
export const lockLook = ({ subtype }: DeviceInfo): Look => ({
  states: subtype === LOCK ? ['state', 'locked'] : ['state'],
  picture: (_info, state, locked) =>
    placePicture(LOCK, state, locked, subtype === LOCK ? 'stateless' : 'stateless_door'),
});

export const lockPicture = (locked: StateValue): string =>
  `${PLACE}/windowSI/${isTrue(locked) ? 'locked' : 'unlocked'}.png`;
