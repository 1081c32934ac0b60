/** Siegenia's drives and locks: pictures, by model and by the word of the state, and the buttons that move them. */
import { pathPart } from '../../core/format';
import { type DeviceCommand, type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import type { ButtonLine, Look } from '../kit/rows';
import { isTrue } from '../state-control';

const PLACE = 'icons/siegenia';

/** A closed drive that is locked has a picture of its own. The ending names one of several wings. */
export function placePicture(
  folder: unknown,
  state: StateValue = '?',
  locked: StateValue = '?',
  unknown = 'stateless',
  ending = '',
): string {
  const name = state === 'closed' && isTrue(locked) ? 'locked' : isKnown(state) ? state : unknown;
  return `${PLACE}/${pathPart(folder)}/${pathPart(name)}${ending}.png`;
}

export const driveLook = ({ subtype }: DeviceInfo): Look => ({
  states: subtype === 'axxentDK' ? ['state'] : ['state', 'locked'],
  picture: (info, state, locked) => placePicture(info.subtype, state, locked),
});

/** Both locks share the pictures of one model. */
const LOCK = 'geniusB';
export const lockLook = ({ subtype }: DeviceInfo): Look => ({
  states: subtype === LOCK ? ['state', 'locked'] : ['state'],
  picture: (_info, state, locked) =>
    placePicture(LOCK, state, locked, subtype === LOCK ? 'stateless' : 'stateless_door'),
});

export const lockPicture = (locked: StateValue): string =>
  `${PLACE}/windowSI/${isTrue(locked) ? 'locked' : 'unlocked'}.png`;

/** For the whole drive, or for one of its wings. */
export const moveButtons = (ext?: DeviceCommand['ext']): readonly ButtonLine[] => [
  ['btn_open', 'open', ext],
  ['btn_stop', 'stop', ext],
  ['btn_close', 'close', ext],
];
