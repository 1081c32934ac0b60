/**
 * Goes through every kind of device and all that it can tell: what its row shows as open or as a danger, the overview's
 * tile shows too, and what stands open, and nothing else, keeps the alarm from being armed.
 */
import { expect, it } from 'vitest';
import { newDevice, type SimulatedDevice } from '../../../../../simulator/gateway/device';
import { useHome } from '../../../../../simulator/test-road';
import { hasPicture } from '../../../../../tools/pictures/check';
import { CommandHandler } from '../../../../modules/commandhandler';
import { Systems } from '../../../../modules/gateway';
import type { Descriptor } from '../../../../modules/gateway/kit/kinds';
import { SystemData } from '../../../../modules/systemdata';
import type { DeviceRecord, StateValue } from '../../../core/records';
import { destroy } from '../../../core/view';
import { MDeviceGroupFactory } from '../../../devices/classification/groups';
import { isOpening, Reports } from '../../../devices/reports';
import { MDeviceListItemViewFactory } from '../../../devices/rows/factory';
import { MSensorOverviewView } from '../../../pages/lists/sensors';
import { GatewayIds } from '../../../services/gateway-ids';
import { newAlarmTrigger } from '../../model/alarm-triggers';
import '../../../devices';

const simulated = useHome();
/**
 * Only systems with fieldsOf can be tried, as taughtIn builds its devices from it.
 */
const SYSTEMS = Object.entries(Systems).flatMap(([name, { DM }]) => (DM.fieldsOf ? [name] : []));

/**
 * Puts one device of this kind both into the simulated gateway and into the app, under the same
 * sid, and returns the app's record and the gateway's device. Whoever changes a state has to
 * change it in both.
 */
function taughtIn(system: string, kind: string): [DeviceRecord, SimulatedDevice] {
  const { DM } = Systems[system]!;
  const { home } = simulated.home.gateways;
  const about = { type: DM.TYPE, address: '0012AB01', sid: '900', id: '900', ...DM.fieldsOf(kind) };
  // Alarm sensors tell their kind by their points alone.
  if (about.genericType === '7') about.data = 'Notification Sensor';
  // These are named by their model, and their type by who adds them.
  if (/^(axxentHSA|genius)/.test(kind)) about.type = 'door';
  const device = newDevice(about);
  // All earlier devices go, here and in the app, so that a tile or a refusal to arm can only come
  // from this one.
  home.devices.splice(0, Number.POSITIVE_INFINITY, device);
  SystemData.deleteDevices(() => true);
  const { index: gateway } = SystemData.getGateways()[0]!;
  return [SystemData.addDevice({ name: kind, info: { sys: 'uxa', gateway, ...about } }) as DeviceRecord, device];
}

/** Each word, and levels; not what is measured. */
const valuesOf = ({ ref: { options, extMeta } }: Descriptor): StateValue[] =>
  options ?? (extMeta === '0-100' ? [0, 50, 100] : []);

interface Shown {
  picture: string;
  isDanger: boolean;
}
const OPEN = /(open|opened|tilted|partly_open|ventilation)\.png$/;
/** In these folders, whatever isn't quiet is a danger. */
const DANGER = /icons\/(smoke|water|heat|siren)\/(?!ok|off|stateless|undefined)/;
/**
 * Goes by the end of the file name alone, so icons/window/tilted.png counts as open whatever its
 * folder.
 */
const isOpen = ({ picture }: Shown): boolean => OPEN.test(picture);
/**
 * Cuts off what stands before the last icons/, so that pictures of rows and tiles can be compared.
 * Without a picture it is an empty string, which neither OPEN nor DANGER matches.
 */
const pictureIn = (place: Element, selector: string): string =>
  place
    .querySelector(selector)
    ?.getAttribute('src')
    ?.replace(/^.*icons\//, 'icons/') ?? '';

/**
 * What the list shows for the device. A kind without a row gives no picture and no danger, and so
 * passes the checks on rows.
 */
function rowOf(device: DeviceRecord): Shown {
  const list = document.createElement('div');
  const row = MDeviceListItemViewFactory.getView(device);
  row?.render(list);
  if (row) destroy(row);
  return { picture: pictureIn(list, '.device-row-icon'), isDanger: !!list.querySelector('.danger') };
}
/** None for a device that has no tile. */
function tileOf(device: DeviceRecord): Shown | undefined {
  const place = document.createElement('div');
  const overview = new MSensorOverviewView();
  overview.render(place);
  destroy(overview);
  const group = MDeviceGroupFactory.get(device);
  const tiles = [...place.querySelectorAll('.tile')];
  // The slash after the group matters: without it, the group window would also find pictures in
  // icons/windows/.
  const tile = tiles.find((each) => pictureIn(each, 'img').startsWith(`icons/${group}/`));
  return tile && { picture: pictureIn(tile, 'img'), isDanger: tile.classList.contains('danger') };
}
/** Nothing for a device that doesn't guard. */
function canArm(device: DeviceRecord): boolean | undefined {
  const { home } = simulated.home.gateways;
  const trigger = newAlarmTrigger(device, new GatewayIds(SystemData.getGateways()[0]!, []));
  if (!trigger) return undefined;
  // Written straight into the gateway's records, with the one trigger as it would be stored for a
  // new alarm. Each call overwrites the rule of the call before.
  home.records.rle.set('9999', { type: 'alarm', checktriggers: '1', trigger: [trigger] });
  try {
    // A gateway that refuses to be armed throws here, which is the answer false.
    home.automation.switchRule('9999', true);
    return true;
  } catch {
    return false;
  }
}

/**
 * Compares four views of the same state: the row, the tile, what openSensors would tell, and
 * whether the gateway lets itself be armed. Returns a line for each contradiction, so an empty
 * list means that they agree.
 */
function disagreements(device: DeviceRecord): string[] {
  const row = rowOf(device);
  const tile = tileOf(device);
  // The same question that openSensors asks before arming, so the test covers what the user is
  // told.
  const isSaid = new Reports().of(device).some(isOpening);
  // The tile of all doors counts a tilted one as closed.
  const isTiltedDoor = row.picture.endsWith('/tilted.png') && !!tile?.picture.startsWith('icons/door/');
  const isMoving = row.picture === 'icons/motion/motion.png';
  return [
    ...(hasPicture(row.picture) || !row.isDanger ? [] : [`no picture ${row.picture}`]),
    ...(DANGER.test(row.picture) && !row.isDanger ? ['the row shows no danger'] : []),
    ...(tile && row.isDanger && !tile.isDanger ? ['the tile shows no danger'] : []),
    ...(tile && isOpen(row) && !isOpen(tile) && !isTiltedDoor ? ['the tile shows nothing open'] : []),
    ...(tile && isMoving && tile.picture !== row.picture ? ['the tile shows no motion'] : []),
    ...(isOpen(row) && !isSaid ? ['who arms is told of nothing open'] : []),
    ...(canArm(device) === isSaid ? [isSaid ? 'is armed though it is open' : 'keeps the house unarmed'] : []),
  ];
}

// One test for each system, which goes through its kinds, their states and the values of each
// state, and sets one value at a time.
it.each(SYSTEMS)('%s', (system) => {
  const { DM } = Systems[system]!;
  const found = Object.keys(DM.MAP).flatMap((kind) => {
    // These states are the simulated gateway's own object, not a copy: changing them below changes
    // what the gateway looks at when it is to be armed.
    const [device, { states }] = taughtIn(system, kind);
    const told: Descriptor[] = DM.getCommandStatusMap(device.info).status ?? [];
    return told.flatMap((state) =>
      valuesOf(state).flatMap((value) => {
        // Kept to put the values back after the check, so that an open contact doesn't still count
        // when the next state is tried.
        const rest = { ...states };
        Object.assign(states, { [state.ref.value]: value });
        // This drive tells its place in words besides.
        if (kind === 'hscdi' && state.ref.value === 'position') states.state = value ? 'partly_open' : 'closed';
        // Hands the app the same states that the gateway now has. Without it, row, tile and
        // reports would still show the earlier ones.
        CommandHandler.setStates(device, states);
        const all = disagreements(device).map((what) => `${kind} ${state.ref.value}=${value}: ${what}`);
        Object.assign(states, rest);
        return all;
      }),
    );
  });
  // Compared only at the end, so that a failure lists all contradictions of a system at once, each
  // with its kind, state and value.
  expect(found).toEqual([]);
});

it.each([
  ['Hautau', 'hscd', 'a sliding door'],
  ['Siegenia', 'axxentHSA', 'another'],
  ['Hautau', 'drive'],
  ['ENOCEAN', 'd2-06-20'],
  ['HM', 'ip_tormatic'],
])('of all that has a motor, only sliding doors guard: %s %s', (system, kind, door?: string) => {
  // With a third entry the result must be true: the door gets a trigger and, in its initial
  // states, can be armed. Without one, door is undefined and so must the result be, which means no
  // trigger at all; false would fail in both cases.
  expect(canArm(taughtIn(system, kind)[0])).toBe(door && true);
});
