/** The archive of QR codes, on the simulated home. */
import { beforeEach, expect, it, vi } from 'vitest';
import { button, field, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { AES } from '../../../modules/crypt';
import { SystemData } from '../../../modules/systemdata';
import { runStorage } from '../../core/storage';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import '.';

/**
 * Drives the archive's screens on the simulated home, from opening a route to what `SystemData`
 * holds afterwards. Before each test one code, Lamp, is stored and an account login is set. The
 * tests fill in fields, tap buttons by their text, and then compare the current page and the
 * stored names.
 */
const road = useHome();
const names = () => SystemData.getQrCodes().map(({ name }) => name);
const page = () => MPageHandler.current()?.name;
beforeEach(() => {
  SystemData.addQrCode({ name: 'Lamp', vendor: 'hmip', code: 'A1' });
  runStorage.setItem('accountAuth', `Basic ${btoa('home@example.com:home')}`);
});

async function open(code?: object): Promise<void> {
  openScreen(code ? 'qr-archive-edit' : 'qr-archive-add', code);
  await settled(() => expect(field('qr-name')).not.toBeNull());
}
function type(name: string, code: string): void {
  // Sets the values without firing input events, so the form has to read its fields at the moment
  // of saving.
  field('qr-name')!.value = name;
  document.querySelector<HTMLTextAreaElement>('textarea[name=qr-code]')!.value = code;
}

it('tells what is wrong with a code, and keeps one that the store refuses', async () => {
  await open();
  for (const [name, code, told] of [
    ['', 'B2', 'Name must not be empty'],
    ['x'.repeat(41), 'B2', '40'],
    ['Fan', 'x'.repeat(501), 'QR code'],
    ['Fan', 'A1', 'Lamp'],
  ] as const) {
    // Each refused save leaves the form open, so the next case can type over the last. 41 and 501
    // characters are one over the limits.
    type(name, code);
    await tapOn('Save');
    expect(notice()).toContain(told);
  }
  type('Fan', 'B2');
  const refuse = vi.spyOn(SystemData, 'addQrCode').mockReturnValue(false);
  await tapOn('Save');
  expect([page(), names()]).toEqual(['qr-archive-add', ['Lamp']]);
  refuse.mockRestore();
  // Nothing is typed again here: that Fan gets stored shows that the form kept its values after
  // the refusal.
  await tapOn('Save');
  expect([page(), names()]).toEqual(['below', ['Lamp', 'Fan']]);
});

it('asks before a new code or a change is lost, but not after a deletion', async () => {
  await open();
  MPageHandler.back();
  await tapOn('Yes');
  expect(page()).toBe('below');
  const [lamp] = SystemData.getQrCodes();
  // The old form must be gone first, or `open` would find its name field and go on too early.
  await settled(() => expect(field('qr-name')).toBeNull());
  await open(lamp);
  MPageHandler.back();
  expect(page()).toBe('below');
  await settled(() => expect(field('qr-name')).toBeNull());
  await open(lamp);
  type('Other', 'A1');
  // The changed name is still unsaved, yet the one Yes to the deletion is enough to leave.
  await tapOn('Delete', 'Yes');
  await settled(() => expect([page(), names()]).toEqual(['below', []]));
});

it.each([
  ['Extend', ['Lamp', 'Fan']],
  ['Replace', ['Fan']],
])('loads the codes of a configuration: %s', async (mode, expected) => {
  // Holds the codes under `system`, as configurations of the older form do, and an entry without
  // vendor and code that must not be loaded.
  const system = { qrcodes: [{ index: 1, name: 'Fan', vendor: 'opus', code: 'C3' }, { name: 4 }] };
  const devices = await AES.encodeString(JSON.stringify({ system }), 'secret');
  road.home.services.accounts[0]!.files.set('config/Old', new URLSearchParams({ name: 'Old', devices }).toString());
  openScreen('qr-archive-load');
  await tapOn('Old');
  await settled(() => expect(field('pw')).not.toBeNull());
  field('pw')!.value = 'secret';
  const choice = [...document.querySelectorAll<HTMLElement>('[role=radio]')].find((row) => row.textContent === mode);
  choice?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  // The button has to be there again before the tap.
  await settled(() => expect(button('Load')).toBeDefined());
  await tapOn('Load');
  await settled(() => expect(page()).toBe('below'));
  expect(names()).toEqual(expected);
});
