/** The app's own pictures, as drawings: what a device is by its group, and how it is by its states. */
import { themes } from '../../tools/pictures/colours';
import { pictures } from '../../tools/pictures/table';
import type { CommandStatusMap, Descriptor } from '../../www/modules/gateway/kit/kinds';
import { meaningOf } from '../../www/modules/gateway/kit/meanings';
import { own } from '../../www/script/core/own';
import type { DeviceInfo, StateMap } from '../../www/script/core/records';
import { MDeviceGroupFactory } from '../../www/script/devices/classification/groups';

/**
 * Shared pictures are left out, so looking one up finds nothing; of several frames only the first
 * is kept.
 */
const drawings = new Map(pictures.filter(({ shared }) => !shared).map(({ file, frames }) => [file, frames[0]!]));

export function drawing(theme: string, path: string): string | undefined {
  const sheet = drawings.get(path);
  const colours = own(themes, theme);
  if (!sheet || !colours) return undefined;
  const { width, height } = sheet;
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}">${sheet.draw(colours)}</svg>`;
}

/** The first of them that there is. */
const existing = (...paths: string[]): string => paths.find((path) => drawings.has(path)) ?? 'icons/undefined.png';

export const roomPicture = (type: string): string => existing(`icons/rooms/${type}.png`, 'icons/rooms/other.png');

/** Groups whose pictures lie in a folder of another name. */
const FOLDERS: Record<string, string> = {
  shading: 'shutter',
  fan: 'ventilation',
  meter: 'energymeter',
  entertainment: 'player',
  sensor: 'sensors',
  door_lock: 'doorlock',
};

interface Look {
  picture: string;
  mood?: 'on' | 'alarm';
}

/**
 * Works in two steps: `stateName` turns the states into one word, and that word then chooses both
 * the picture and the mood.
 */
export function lookOf(info: DeviceInfo, states: StateMap, map: CommandStatusMap): Look {
  const group = MDeviceGroupFactory.get({ index: 0, name: '', info }) ?? 'other';
  const { status = [] } = map;
  const means = (meaning: string): boolean =>
    status.some((state) => meaningOf(state, states[state.ref.value]) === meaning);
  const isAlarm = means('alarm');
  const name = stateName(group, states, map, isAlarm, means('open') || means('motion'));
  const folder = FOLDERS[group] ?? group;
  const product = info._target || info.data || '';
  // The state's own picture is tried first, for the product and then for the group's folder, and
  // only then those without a state. A shading device with product "blind" and state "middle"
  // tries icons/blind/middle.png, icons/shutter/middle.png, icons/blind/stateless.png,
  // icons/devicetypes/blind.png, and then the last two again for shutter.
  const picture = existing(
    ...[product, folder].map((each) => `icons/${each}/${name}.png`),
    ...[product, folder].flatMap((each) => [`icons/${each}/stateless.png`, `icons/devicetypes/${each}.png`]),
    `icons/devicetypes/${group}.png`,
  );
  const isOn = ['on', 'open', 'opened', 'tilted', 'motion', 'pressed', 'partly_open', 'ventilation'].includes(name);
  // An alarm outranks "on". For shading the word "on" means that it is down, not switched on, so
  // it gets no mood.
  return { picture, mood: isAlarm ? 'alarm' : isOn && group !== 'shading' ? 'on' : undefined };
}

function stateName(
  group: string,
  states: StateMap,
  map: CommandStatusMap,
  isAlarm: boolean,
  isStirred: boolean,
): string {
  const { status = [] } = map;
  if (isAlarm) return group === 'rain' ? 'raining' : 'alarm';
  if (group === 'shading') return shadeName(states, map);
  const values = Object.values(states).map(String);
  if (group === 'button') return values.includes('pressed') || values.includes('on') ? 'pressed' : 'released';
  if (group === 'motion') return isStirred ? 'motion' : 'ok';
  const isLit = status.some(({ ref }) => ref.unit === '%' && Number(states[ref.value]) > 0);
  // "off" outranks brightness: a dimmer that is off but keeps a level of 70 counts as off. Without
  // either word, a percentage above 0 is enough for "on".
  if (group === 'light') return values.includes('off') || !(isLit || values.includes('on')) ? 'off' : 'on';
  // The order decides when several states give a word: with "open" and "locked" together the
  // result is "open".
  const told = ['tilted', 'partly_open', 'ventilation', 'open', 'closed', 'unlocked', 'locked', 'on', 'off'];
  return told.find((word) => values.includes(word)) ?? (isStirred ? 'open' : 'ok');
}

/** Most count how far a shade is down; where "up" leads to 100, it is how far it is open. */
function shadeName(states: StateMap, { command = [], status = [] }: CommandStatusMap): string {
  // Slat positions and battery charge can be percentages too, and would otherwise be taken for the
  // shade's position.
  const isPosition = ({ ref }: Descriptor): boolean => ref.unit === '%' && !/lamella|battery/i.test(ref.value);
  const name = status.find(isPosition)?.ref.value ?? 'position';
  const opensAt100 = command.some(
    (each) => /up$/i.test(each.name) && each.sets?.some(({ state, to }) => state === name && to?.[0] === '100'),
  );
  // A state that is missing gives NaN here, and so the picture without a state.
  const told = Number(states[name]);
  if (Number.isNaN(told)) return 'stateless';
  // With a position of 80 a shade is 80 down and "on"; where "up" sets 100, it is 20 down and
  // "off".
  const down = opensAt100 ? 100 - told : told;
  return down >= 75 ? 'on' : down >= 30 ? 'middle' : 'off';
}
