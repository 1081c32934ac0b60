/** Pictures of devices by their states. Rows redraw theirs when one of the look's states changes. */
import { meaningOf } from '../../../modules/gateway/kit/meanings';
import { pathPart } from '../../core/format';
import { type DeviceInfo, isKnown, type StateValue } from '../../core/records';
import { numberIn } from '../state-control';

export interface Look {
  /** The states that it shows. */
  states: readonly string[];
  picture(info: DeviceInfo, ...values: StateValue[]): string;
}
/** The look's picture for the states as `read` gives them. */
export const lookPicture = ({ states, picture }: Look, info: DeviceInfo, read: (state: string) => StateValue): string =>
  picture(info, ...states.map(read));

/** A folder of pictures, such as "shutter" or "roto/roller", or what chooses it. */
export type Folder = string | ((info: DeviceInfo) => unknown);

const UNDEFINED = 'icons/undefined.png';

/** What the user chose to show the device as goes before its kind. */
export const shownAs = ({ _target, data }: DeviceInfo): string => _target || data || '';
/** A shade with slats, as the user has said. */
export const isBlind = ({ _target }: DeviceInfo): boolean => _target === 'blind';

/** Records and gateways name parts of the path. */
function picturePath(info: DeviceInfo, folder: Folder, name: StateValue): string {
  const parts = String(typeof folder === 'function' ? folder(info) : folder).split('/');
  return `icons/${[...parts, name].map(pathPart).join('/')}.png`;
}

/** The same picture whatever the state. */
export const plainLook = (folder: Folder = shownAs, name = 'stateless'): Look => ({
  states: [],
  picture: (info) => picturePath(info, folder, name),
});

/** The state names the picture; `nameOf` translates it. */
export const stateLook = (
  state: string,
  folder: Folder = shownAs,
  nameOf: (value: StateValue) => StateValue = (value) => value,
): Look => ({
  states: [state],
  picture: (info, value) => (isKnown(value) ? picturePath(info, folder, nameOf(value)) : UNDEFINED),
});

/** A sensor that says yes or no to what the state is called, such as "smoke". */
export const foundLook = (state: string, folder: Folder, found: string): Look =>
  stateLook(state, folder, (value) => (meaningOf({ ref: { value: state } }, value) ? found : 'ok'));

/** For a folder that has a picture of its own for what isn't known. */
export const withUnknown = ({ states, picture }: Look, unknown = 'undefined'): Look => ({
  states,
  picture: (info, ...values) => picture(info, ...values.map((value) => (isKnown(value) ? value : unknown))),
});

/** A level above 0 is on as well. */
export const onOrOff = (value: StateValue): string => (value === 'on' || Number(value) > 0 ? 'on' : 'off');

/** On while the state says so; a state that isn't known counts as off. */
export const onOffLook = (state: string, folder: Folder = shownAs): Look => ({
  states: [state],
  picture: (info, value) => picturePath(info, folder, onOrOff(value)),
});

/** How far a shade is closed, in three steps. Devices that count how far it is open name the pictures in reverse. */
export const shadingLook = (
  state: string,
  folder: Folder = shownAs,
  [open, middle, closed, unknown = 'stateless'] = SHADES,
): Look => ({
  states: [state],
  picture: (info, value) => {
    const position = numberIn(value) ?? -1;
    const name = position >= 75 ? closed : position >= 30 ? middle : position >= 0 ? open : unknown;
    return picturePath(info, folder, name);
  },
});
const SHADES = ['off', 'middle', 'on'] as [open: string, middle: string, closed: string, unknown?: string];
