/** A learned remote control on the simulated home: added, taught its keys, ordered, pressed and deleted. */
import { expect, it, vi } from 'vitest';
import { field, notice, settled, tapOn, taughtIn, useHome } from '../../../../simulator/test-road';
import type { CodeEntry } from '../../../modules/gateway/systems/code';
import { codesOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord } from '../../core/records';
import { MPageHandler } from '../../ui/pages';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceDetailViewFactory } from '../details/factory';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press } from '../testing';
import '../index';
import { keysThatFit, widthsOf } from './keys';
import { MIrLearnView } from './learn';

const road = useHome();
const keysOf = (device: DeviceRecord) => codesOf(device.info).map(({ key }) => key);
/**
 * Read from the simulated gateway's own records, not from the app's data, so it proves what has
 * really been passed on. `Object()` lets a record that is null or plain text through without an
 * error.
 */
const copies = () =>
  [...road.home.gateways.home.records.dev.values()].filter((record) => Object(record).sys === 'CODE');
const page = () => MPageHandler.current()?.name;

/**
 * Puts the settings on a page of their own, since the taps and waits of the tests go by what the
 * document shows.
 */
async function openSettings(device: DeviceRecord): Promise<void> {
  new MViewPage({ id: 'settings', view: await MDeviceSettingsViewFactory.getView(device) });
}

it('is added, taught keys, renamed and deleted, and its copy on the primary follows', { timeout: 30_000 }, async () => {
  const device = await taughtIn('Garage', 'Other device (IR/RF)');
  expect(device).toMatchObject({
    name: 'Remote control',
    info: { type: 'CODE', subtype: 'garage', address: 'IR:01', _target: 'other' },
  });

  // One full round: add a code, choose a key if one is named, learn and save. It waits for a code
  // of 48 characters before saving, and for the text field to vanish afterwards, so that the next
  // round starts on the settings again.
  const learnKey = async (...choice: string[]): Promise<void> => {
    await tapOn('Add code', ...choice, 'Learn code');
    await settled(() => expect(document.querySelector('textarea')?.value).toHaveLength(48));
    await tapOn('Save');
    await settled(() => expect(document.querySelector('textarea')).toBeNull());
  };
  // Nothing is chosen here, so the key proposed first, `up`, is kept. The second round opens that
  // proposal by its label and picks another.
  await learnKey();
  await learnKey('Uo', 'Stop');
  expect(keysOf(device)).toEqual(['up', 'stop']);
  const [first, second] = codesOf(device.info);
  // Exactly one copy, whose codes are stored by key and not as a list, as they are in the device.
  expect(copies()).toEqual([
    expect.objectContaining({ name: 'Remote control', type: 'garage', codes: { up: first!.code, stop: second!.code } }),
  ]);

  field('name')!.value = 'Garage door';
  // The first handle belongs to `up`; pressing it swaps the two keys, which the order below
  // confirms after saving.
  press(document.querySelector('.sortable-list-view .drag-icon'));
  await tapOn('Save');
  // The copy follows some time after the tap, so it is waited for. Only then is the order of the
  // keys compared.
  await settled(() => expect(copies()).toEqual([expect.objectContaining({ name: 'Garage door' })]));
  expect(keysOf(device)).toEqual(['stop', 'up']);

  await openSettings(device);
  await tapOn('Delete', 'Yes');
  await settled(() => expect(copies()).toEqual([]));
  expect(SystemData.getDevice(device.index)).toBeUndefined();
});

/**
 * Changes the record of the home itself, not a copy. The merge is shallow: an `ircodes` given here
 * replaces all the keys the television had.
 */
const television = (info = {}): DeviceRecord => {
  const device = SystemData.getDevices(({ name }) => name === 'Television')[0]!;
  Object.assign(device.info, info);
  return device;
};

it('sends the codes of its keys, and tells when one did not go out', async () => {
  const device = television({ address: 'RF:12' });
  // The spy only listens: the gateway still answers, so the command takes its usual way.
  const asked = vi.spyOn(road.home.gateways.home, 'answer');
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(device)!.render(list);
  const buttons = list.querySelectorAll('.img-btn');
  expect(buttons).toHaveLength(6);
  press(buttons[1]);
  // Buttons and codes have the same order, so the second button must send the second code.
  const [, volumeDown] = codesOf(device.info);
  const sent = await settled(
    () => asked.mock.calls.find(([{ path }]) => path === '/cmd') ?? expect.fail('nothing sent'),
  );
  // The address `RF:12` is split by its kind: `12` goes out as `rf`, and `ir` is filled with `00`.
  expect(JSON.parse(String(sent[0].body))).toEqual({
    XC_FNC: 'Send2',
    code: volumeDown!.code,
    ir: '00',
    rf: '12',
    type: 'CODE',
  });
  // Must follow the check above: with the gateway gone, no command arrives, and the press has to
  // end in a notice.
  road.home.removeHost(road.home.gateways.home.ip);
  press(buttons[0]);
  await settled(() => expect(notice()).toBe('Executing the command failed'));
});

it('tells a key of its template that has no code', async () => {
  // With a template, the screen draws all 24 keys of the remote control, though the television has
  // codes for only a few. `play` is one without.
  const detail = (await MDeviceDetailViewFactory.getView(television({ _template: 'tv-1' })))!;
  const root = document.createElement('div');
  detail.render(root);
  const keys = [...root.querySelectorAll<HTMLImageElement>('.img-btn')];
  const named = (name: string) => keys.find(({ src }) => src.endsWith(`/${name}.png`));
  expect(keys).toHaveLength(24);
  press(named('play'));
  expect(notice()).toBe('No button command taught-in');
});

it('keeps a key as it was until a change is valid', async () => {
  const device = television();
  const entry = codesOf(device.info)[0]!;
  // A deep copy, because `info` is the live record: compared with a mere reference, a change made
  // in place would go unnoticed.
  const before = structuredClone(device.info.ircodes);
  new MViewPage({ id: 'learn-code', view: new MIrLearnView(device, entry) });
  // Turns the first key, `toggle`, into `mute`, which the television already has, so saving is
  // refused and the page stays open.
  await tapOn('On/ Off', 'Mute', 'Save');
  await settled(() => expect(notice()).toBe('An identical command has been already added'));
  expect(device.info.ircodes).toEqual(before);
  // Works on the same page after the refused change, and must remove the key as stored, `toggle`,
  // not the `mute` that was picked.
  await tapOn('Delete');
  await settled(() => expect(page()).toBe('below'));
  expect(keysOf(device)).toEqual(['volume_down', 'volume_up', 'mute', 'up', 'down', 'Film']);
});

it('keeps the place of a key that gets another picture, and scenes follow', async () => {
  const device = television();
  // The scene names the key by its text, so it would point to nothing if the key changed its name
  // and the scene didn't follow.
  const action = { type: 'command', device: { index: device.index }, value: 'volume_down' };
  SystemData.addScene({ name: 'Quiet', classid: 'macro', commands: [{ classid: 'command', index: 1, action }] });
  await openSettings(device);
  await tapOn('Volume down');
  await settled(() => expect(page()).toBe('learn-code'));
  // The first label opens the key's present choice, the second replaces it, and the first save
  // closes only the page of this key. The settings need the save further down.
  await tapOn('Volume down', 'Stop', 'Save');
  await settled(() => expect(document.querySelector('textarea')).toBeNull());
  await tapOn('Save');
  await settled(() => expect(page()).toBe('below'));
  // `stop` stands second, where `volume_down` was; appended as a new key it would come last.
  expect(keysOf(device)).toEqual(['toggle', 'stop', 'volume_up', 'mute', 'up', 'down', 'Film']);
  expect(SystemData.getScenes().at(-1)).toMatchObject({ commands: [{ action: { value: 'stop' } }] });
});

it('reads keys of older records as they are stored, and nothing that is no key', () => {
  const older = { key: 'text-input', _target: 'text-input', _name: 'Netflix', code: '1' };
  // Null, a key that is a number and a bare text are skipped. An entry without `key` is called by
  // its `_name`, while one that has a key keeps it, even the general `text-input`.
  const codes = [null, { key: 5 }, 'x', older, { _target: 'text-input', _name: 'Film', code: '2' }];
  expect(codesOf({ sys: 'uxa', ircodes: { codes } }).map(({ key }) => key)).toEqual(['text-input', 'Film']);
  // Reading must leave the stored entry as it was; new names are given in the settings, as the
  // next test shows.
  expect(codes[3]).toEqual({ key: 'text-input', _target: 'text-input', _name: 'Netflix', code: '1' });
});

it('gives older text keys their own name in the settings, and whatever names them follows', async () => {
  const code = '26005C0001';
  const device = television({
    id: '5',
    ircodes: { codes: [{ key: 'text-input', _target: 'text-input', _name: 'Netflix', code }] },
  });
  // The gateway's devices and rules. Both know the television by the number 5 and its key by name,
  // so both have to change together with the app's scene.
  const { dev, rle } = road.home.gateways.home.records;
  dev.set('5', { name: 'Television', sys: 'CODE', type: 'tv', codes: { 'text-input': code }, address: 'IR:01' });
  rle.set('1', { type: 'rule', name: 'Evening', trigger: [], actions: [{ id: '5', command: 'text-input' }] });
  const action = { type: 'command', device: { index: device.index }, value: 'text-input' };
  SystemData.addScene({ name: 'Film', classid: 'macro', commands: [{ classid: 'command', index: 1, action }] });
  await openSettings(device);
  // Opening the settings is enough for the new name; nothing is saved here.
  await settled(() => expect(keysOf(device)).toEqual(['Netflix']));
  await settled(() => expect(dev.get('5')).toMatchObject({ codes: { Netflix: code } }));
  // `toMatchObject` accepts further keys, so this line is what proves that the old name is gone.
  expect(Object.keys((dev.get('5') as { codes: object }).codes)).toEqual(['Netflix']);
  expect(rle.get('1')).toMatchObject({ actions: [{ id: '5', command: 'Netflix' }] });
  expect(SystemData.getScenes().at(-1)).toMatchObject({ commands: [{ action: { value: 'Netflix' } }] });
  MPageHandler.back();
  await settled(() => expect(field('name')).toBeNull());
});

it('has another copy at a new primary, where its old number is a speaker', async () => {
  const device = television({ id: '5' });
  const { dev } = road.home.gateways.home.records;
  const speaker = { mod: 'sonos', type: 'play', name: 'Kitchen', address: '10.23.42.44' };
  // The television still remembers number 5, which now belongs to something else at the gateway.
  dev.set('5', speaker);
  await openSettings(device);
  field('name')!.value = 'TV';
  await tapOn('Save');
  await settled(() => expect(copies()).toHaveLength(1));
  // The new copy needs a number of its own, and the device has to take it over; writing to 5 would
  // overwrite the speaker.
  await settled(() => expect(device.info.id).not.toBe('5'));
  expect(dev.get(device.info.id!)).toMatchObject({ name: 'TV', sys: 'CODE' });
  // Brings the outdated number back to try the same for deleting: the copy must go, and the
  // speaker must remain unchanged.
  device.info.id = '5';
  await openSettings(device);
  await tapOn('Delete', 'Yes');
  await settled(() => expect(copies()).toEqual([]));
  expect(dev.get('5')).toEqual(speaker);
});

const picture: CodeEntry = { key: 'on', _target: 'on', code: '1' };
const words: CodeEntry = { key: 'Film', _target: 'text_input', code: '2' };
// A picture is one wide. A word is three wide, but only two after a single picture. `shown` is how
// many keys fit when 4 is the limit, while `widths` covers the whole list, including keys that no
// longer fit.
it.each<[string, CodeEntry[], shown: number, widths: number[]]>([
  ['a word after two pictures', [picture, picture, words, picture], 3, [1, 1, 3, 1]],
  ['two words', [words, words, picture], 2, [3, 3, 1]],
  ['a word after one picture', [picture, words], 2, [1, 2]],
])('finds room for %s', (_name, codes, shown, widths) => {
  expect(keysThatFit(codes, 4)).toHaveLength(shown);
  expect(widthsOf(codes)).toEqual(widths);
});
