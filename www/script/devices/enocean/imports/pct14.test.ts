/** Actuators of a PCT14 list are taught in on the simulated home, which is written into their tables of senders. */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../../../simulator/config';
import { createHome, type Home } from '../../../../../simulator/home';
import { installTestHost, type TestHost } from '../../../../../simulator/test-host';
import { SystemData } from '../../../../modules/systemdata';
import { loadTexts } from '../../../texts';
import { MEltakoPCT14Handler, type Mode, storedList } from './pct14';
import { entryIdOf } from './pct14-device';

let home: Home;
let host: TestHost;
// Names and channel suffixes are compared in English, so those texts must be loaded first. The
// stored list and the devices would otherwise carry over from one test to the next.
beforeEach(async () => {
  await loadTexts('en');
  localStorage.clear();
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save({ ...homeConfig(['home']), devices: [] });
});
afterEach(() => {
  host.close();
  vi.restoreAllMocks();
});

const channels = (count: number, name = ''): string =>
  `<channels>${`<channel description="${name}"/>`.repeat(count)}</channels>`;
/**
 * The id 7 marks an entry that was in the table beforehand; imported() leaves such rows out of its
 * result.
 */
const entry = (number: number): string => `<entry><entry_number>${number}</entry_number><entry_id>7</entry_id></entry>`;

/**
 * Builds a list with one actuator to import and a second device of type 999, which no product has.
 * The bytes are the base id: 255, 138, 126, 0 is FF8A7E00, and the bus address 12 turns its last
 * byte into 0C.
 */
function listOf({
  type = 1,
  version = 20,
  count = 4,
  entries = [] as number[],
  bytes = [255, 138, 126, 0],
} = {}): string {
  const id = bytes.map((byte) => `<b>${byte}</b>`).join('');
  return `<?xml version="1.0"?><list xmlns="urn:pct"><rootdevice><rootdevicedata><baseid>${id}</baseid></rootdevicedata></rootdevice>
    <device><header><address>12</address><devicetype>${type}</devicetype><versionofsoftware>${version}</versionofsoftware></header>
    <name>Model</name><description>Kitchen</description>${channels(count)}<other kept="yes"/>
    <data><rangeofid numberofentries="${entries.length}">${entries.map(entry).join('')}</rangeofid></data></device>
    <device><header><address>30</address><devicetype>999</devicetype></header></device></list>`;
}

/** The new entries as number, function, button and channel. */
async function imported(list: string, mode?: Mode): Promise<string[]> {
  const handler = new MEltakoPCT14Handler();
  handler._setGateway(SystemData.getGateways()[0]!);
  expect(handler.importPCT14Data(list)).toBe(true);
  const [device, another] = handler.getDevices();
  // The device of type 999 has no summary and must not be offered.
  expect(another).toBeUndefined();
  // The promise takes the callback's first argument, which is the error, so null means that all
  // went well.
  const error = await new Promise((resolve) => void handler._addToGateway(device!, mode, resolve));
  expect(error).toBeNull();
  handler.saveXMLData();
  // For a full table the names of the devices stand in for the rows, which is why that case
  // expects "Kitchen 12".
  if (handler.full.length) return handler.full;
  const table = new DOMParser().parseFromString(storedList(), 'text/xml').getElementsByTagName('rangeofid')[0]!;
  // The attribute must be counted up with each added entry, or it no longer agrees with the table.
  expect(table.getAttribute('numberofentries')).toBe(String(table.children.length));
  return [...table.children].flatMap((row) => {
    // A row's children are number, id, function, button, channel and value, in this order; the
    // slice drops the value.
    const [number, id, ...values] = [...row.children].map(({ textContent }) => textContent);
    return id === '7' ? [] : [[number, ...values.slice(0, 3)].join(' ')];
  });
}

it('teaches in each channel, and writes the gateway into the list', async () => {
  // Channel 1 takes 5, the first number for this kind. After that 6 is the first free one, and
  // each further channel adds its place less one: 6 + 1, 6 + 2 and 6 + 3. So 6 itself stays empty.
  // The last column has one bit for each channel.
  expect(await imported(listOf())).toEqual(['5 51 0 1', '7 51 0 2', '8 51 0 4', '9 51 0 8']);
  const devices = SystemData.getDevices();
  expect(devices.map(({ name, info }) => [name, info.address, info.deviceText])).toEqual([
    ['Kitchen 12', 'FF8A7E0C', 'FSR14-4x / F4SR14-LED'],
    ['Kitchen 12 Channel 2', 'FF8A7E0D', 'FSR14-4x / F4SR14-LED'],
    ['Kitchen 12 Channel 3', 'FF8A7E0E', 'FSR14-4x / F4SR14-LED'],
    ['Kitchen 12 Channel 4', 'FF8A7E0F', 'FSR14-4x / F4SR14-LED'],
  ]);
  const list = storedList();
  expect(list).toContain('<?xml');
  // What the import doesn't understand must survive it, and new entries must take over the list's
  // namespace instead of declaring one again.
  expect(list).toContain('kept="yes"');
  expect(list.match(/xmlns/g)).toHaveLength(1);
});

// With 5, 7 and 8 in use, channel 1 gets 6; then 9 is the first free number and the others get 10,
// 11 and 12. For the heater, addresses alternate between controller and mode: the third belongs to
// channel 2 and goes to 9 + 2 - 1 = 10. The room controller has no first number of its own and
// gets the last entry, 120.
it.each([
  [
    'a number in use is passed over',
    { type: 1, entries: [5, 7, 8] },
    undefined,
    ['6 51 0 1', '10 51 0 2', '11 51 0 4', '12 51 0 8'],
  ],
  [
    'a heater with its operation modes',
    { type: 24, version: 65 },
    'operation_mode' as const,
    ['9 65 0 1', '13 30 7 1', '10 65 0 2', '14 30 7 2', '11 65 0 4', '15 30 7 4', '12 65 0 8', '16 30 7 8'],
  ],
  ['an old dimmer in one group', { type: 52, version: 17, count: 1 }, undefined, ['1 32 0 7']],
  ['a newer dimmer in one group', { type: 52, version: 18, count: 1 }, undefined, ['1 32 0 16']],
  ['a lamp of four colours', { type: 161 }, undefined, ['5 81 0 15']],
  ['a meter obeys nobody', { type: 100, count: 1 }, undefined, []],
  ['a room controller', { type: 240, count: 1 }, undefined, ['120 0 0 1']],
  [
    'a full table is reported',
    { type: 4, count: 1, entries: Array.from({ length: 120 }, (_, i) => i + 1) },
    undefined,
    ['Kitchen 12'],
  ],
])('%s', async (_name, list, mode, entries) => {
  expect(await imported(listOf(list), mode)).toEqual(entries);
});

// A heating channel has a fixed entry, so the second import finds 9 to 12 in use and changes them
// in place; appending would have moved on to other numbers. The devices must then belong to the
// second gateway.
it('overwrites the entries of a heater that it has written before', async () => {
  await imported(listOf({ type: 24, version: 65 }));
  const again = storedList();
  vi.spyOn(SystemData, 'getGateways').mockReturnValue(homeConfig(['upstairs']).gateways!);
  expect(await imported(again)).toEqual(['9 65 0 1', '10 65 0 2', '11 65 0 4', '12 65 0 8']);
  expect(SystemData.getDevices().map(({ info }) => info.gateway)).toEqual([2, 2, 2, 2]);
});

it('goes on with an import that broke off, with the senders that the gateway has chosen then', async () => {
  // This is the simulator's own array, so it also shows the devices that are taught in further
  // down.
  const { devices } = home.gateways.home;
  await imported(listOf({ count: 2 }));
  const before = storedList();
  const senders = devices.slice(-2).map(({ about }) => about.senderID);
  const [sorted] = SystemData.getDevices();
  // Stands for a user who has renamed and sorted the device between the two imports, which the
  // second one must not undo.
  SystemData.saveDevice({ ...sorted!, name: 'Cellar stairs', room: 3 });
  expect(await imported(listOf())).toEqual(['5 51 0 1', '7 51 0 2', '8 51 0 4', '9 51 0 8']);
  for (const sender of senders) {
    const entry = `<entry_id>${entryIdOf(String(sender))}</entry_id>`;
    // The senders given out at first must be in both lists; new ones for the same channels would
    // show up here.
    expect([before, storedList()].map((list) => list.includes(entry))).toEqual([true, true]);
  }
  expect(SystemData.getDevices().map(({ info }) => info.address)).toEqual([
    'FF8A7E0C',
    'FF8A7E0D',
    'FF8A7E0E',
    'FF8A7E0F',
  ]);
  expect(SystemData.getDevices()[0]).toMatchObject({ name: 'Cellar stairs', room: 3 });
});

// In turn: broken XML, a list without content, a base id of two bytes in place of four, and a
// document type with an entity. Each must be refused before anything is stored.
it.each([
  ['<broken'],
  ['<?xml version="1.0"?><list/>'],
  [listOf({ bytes: [255, 138] })],
  [`<!DOCTYPE x [<!ENTITY a "aaaa">]>${listOf({})}`],
])('keeps the last list when it is given %s', (text) => {
  localStorage.setItem('pct14_data', 'the last');
  expect(new MEltakoPCT14Handler().importPCT14Data(text)).toBe(false);
  expect(storedList()).toBe('the last');
});

// Only the encoding in the declaration may change; the comparison covers the whole text, so the
// standalone attribute and all else must come through as they were.
it('names its own encoding for the next reader', () => {
  const declared = '<?xml version="1.0" encoding=\'ISO-8859-1\' standalone="yes"?>';
  const list = listOf().replace(/<\?xml.*?\?>/, declared);
  expect(new MEltakoPCT14Handler().importPCT14Data(list)).toBe(true);
  expect(storedList()).toBe(list.replace("'ISO-8859-1'", '"UTF-8"'));
});

it('writes the sender’s address from its last byte on', () => {
  // "FF8A7E01" is turned into 017E8AFF, which is 25070335. The second id ends in FF and so exceeds
  // 31 bits, which must not make it negative.
  expect(['FF8A7E01', 'FF8A7EFF'].map(entryIdOf)).toEqual([25_070_335, 4_286_483_199]);
});
