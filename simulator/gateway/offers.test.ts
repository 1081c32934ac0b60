/** What groups say reaches each kind of device in words that it understands, or the journal tells why not. */
import { beforeAll, expect, it, vi } from 'vitest';
import { Systems } from '../../www/modules/gateway';
import type { Descriptor } from '../../www/modules/gateway/kit/kinds';
import { DeviceGroup } from '../../www/modules/gateway/systems/groups';
import { SystemData } from '../../www/modules/systemdata';
import type { DeviceInfo } from '../../www/script/core/records';
import { MDeviceGroupFactory } from '../../www/script/devices/classification/groups';
import { loadTexts } from '../../www/script/texts';
import { homeConfig } from '../config';
import { createHome, type Home } from '../home';
import { deviceAt, type Known } from '../test-devices';
import { mapOfDevice } from './family';

const ID = '900';
/**
 * Only systems whose `DM` has `fieldsOf` give rows, because `known()` needs that function to build
 * a device of the kind.
 */
const KINDS = Object.entries(Systems).flatMap(([name, { DM }]) =>
  DM.fieldsOf ? Object.keys(DM.MAP).map((kind) => [name, kind] as const) : [],
);
/**
 * Words that are missing here are performed with an undefined value.
 */
const VALUES: Record<string, number> = { position: 20, brightness: 20, temperature: 21 };

let home: Home;
// One home serves all rows, so whatever a row leaves behind is still there for the next one.
beforeAll(async () => {
  await loadTexts('en');
  home = createHome({ patience: 0 });
});

/**
 * Empties the app's system data and the gateway's list first: each row adds its device under the
 * same ID and address, and would otherwise meet the one before it.
 */
function known(system: string, kind: string): Known {
  SystemData.save({ ...homeConfig(['home']), devices: [] });
  home.gateways.home.devices.length = 0;
  const { DM } = Systems[system]!;
  return deviceAt(home, { type: DM.TYPE, address: '0012AB01', ...DM.fieldsOf!(kind) }, ID);
}

const mapOfGroup = (about: DeviceInfo): Descriptor[] => DeviceGroup.DM.getCommandStatusMap(about).command ?? [];
/** The words of the group to which such a device belongs. */
function wordsFor({ device }: Known): string[] {
  // A light is asked for the words of a dimmer and a shading device for those of a shutter; other
  // groups keep their own name as the type.
  const group = MDeviceGroupFactory.get(device) ?? '';
  const type = { light: 'dimmer', shading: 'shutter' }[group] ?? group;
  const about = { sys: 'uxa', type, _supportPosition: true } as DeviceInfo;
  return mapOfGroup(about).map(({ ref }) => ref.value);
}

it.each(KINDS)('%s %s', async (system, kind) => {
  const thing = known(system, kind);
  const { at, device, simulated } = thing;
  const commands = mapOfDevice(simulated.about).command?.map(({ ref }) => ref.value) ?? [];
  // The group has to refer to a device with a `mod` by a plain id, and to others by an id inside
  // `device`.
  at.records.grp.set('5', { devices: [device.info.mod ? { id: ID } : { device: { id: ID } }] });
  const heard = vi.spyOn(simulated, 'command');
  for (const word of wordsFor(thing)) {
    // Spy and journal are emptied for each word, or a call or an entry left by an earlier word
    // could satisfy the checks below.
    heard.mockClear();
    home.journal.happenings.length = 0;
    await at.automation.perform([{ group: '5', command: word, value: VALUES[word] }], 'Evening');
    const [said] = heard.mock.calls[0] ?? [];
    // Only the first call is judged, and only for kinds whose map lists commands. A word that
    // reached no device must turn up in the journal instead.
    if (said && commands.length) expect([...commands, '']).toContain(said.value);
    if (!said) expect(home.journal.happenings.map(({ what }) => what).join()).toContain(word);
  }
});

// Position 20 shows the direction of each scale: two of these kinds hear it mirrored as 80, while
// DY2 hears 20 unchanged.
it.each([
  ['WA', 'shutter', 'down', { value: 'moveDown' }],
  ['RT', 'jalousie', 'down', { value: 'fullDown' }],
  ['HM', 'ip_blind', 'position', { value: 'moveTo', ext: 80 }],
  ['ERFAL', 'blind', 'position', { value: 'moveTo', ext: 80 }],
  ['DY2', 'shutter', 'position', { value: 'moveTo', ext: 20 }],
  ['BK', 'switch', 'off', { value: 'moveDown' }],
])('%s %s, told "%s", hears %o', async (system, kind, word, command) => {
  const { at, simulated } = known(system, kind);
  at.records.grp.set('5', { devices: [{ device: { id: ID } }] });
  const heard = vi.spyOn(simulated, 'command');
  await at.automation.perform([{ group: '5', command: word, value: VALUES[word] }]);
  expect(heard).toHaveBeenCalledWith(command);
});
