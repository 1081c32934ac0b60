/**
 * Every kind of device in the gateway module's tables: taught in, it answers its commands with the states that the
 * table names, and its row reads and sends nothing else. Families need no test of their own for that.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { homeConfig } from '../../../simulator/config';
import { newDevice } from '../../../simulator/gateway/device';
import { families } from '../../../simulator/gateway/family';
import { createHome, type Home } from '../../../simulator/home';
import { installTestHost, type TestHost } from '../../../simulator/test-host';
import { hasPicture } from '../../../tools/pictures/check';
import { CommandHandler } from '../../modules/commandhandler';
import { Systems } from '../../modules/gateway';
import type { CommandStatusMap, Descriptor } from '../../modules/gateway/kit/kinds';
import { SystemData } from '../../modules/systemdata';
import type { DeviceRecord, StateValue } from '../core/records';
import { destroy } from '../core/view';
import { MUpdateHandler } from '../services/updates';
import { loadTexts } from '../texts';
import { MUI } from '../ui/mui';
import { MDeviceGroupFactory } from './classification/groups';
import { MDeviceListItemViewFactory } from './rows/factory';
import { MSimpleListItemView } from './rows/simple';
import { press } from './testing';
import './index';

let home: Home;
let host: TestHost;
beforeAll(async () => {
  await loadTexts('en');
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save({ ...homeConfig(['home']), devices: [] });
  MUI.init();
  MUpdateHandler.openSocket();
  const heard = vi.fn();
  MUpdateHandler.setMonitor(heard);
  await vi.waitFor(() => {
    home.report(home.gateways.home, { kind: 'RULE', message: {} });
    expect(heard).toHaveBeenCalled();
  });
});
afterAll(() => {
  MUpdateHandler.stopSocket();
  host.close();
});
afterEach(() => {
  vi.restoreAllMocks();
  SystemData.deleteDevices(() => true);
  home.gateways.home.devices.length = 0;
});

/** Rows of sensors look for these troubles whether or not their device can tell them. */
const TROUBLES = ['timeout', 'lowbat', 'sabotage', 'active', 'error'];

/** Their rows go by more than the fields that tell the kind; a WR shutter has none. */
const PLAIN = new Set([
  ...['CM blind', 'CM switch', 'Sonos play', 'WR shutter', 'RT light'],
  ...['Hautau general', 'Hautau ska20cd', 'Hautau ventra301'],
]);

const BUTTONS = '.img-btn, .text-btn, [role=switch]';
/** The last one leads to the detail screen. */
const CONTROLS = `${BUTTONS}, [role=slider], [src*="more_2"]`;
/** Sensors that can sound an alarm are set up for it in their settings, and have a button only during one. */
const ALARM = /alert|alarm|rst/i;

const KINDS = Object.entries(Systems).flatMap(([name, { DM }]) =>
  DM.fieldsOf ? Object.keys(DM.MAP).map((kind) => [name, kind] as const) : [],
);

function taughtIn(system: string, kind: string): { device: DeviceRecord; map: CommandStatusMap } {
  const { DM } = Systems[system]!;
  const type = DM.fieldsOf(kind).mod ?? DM.TYPE;
  const [learned] = [families.of(type)?.learn?.({ type }, home.gateways.home)].flat();
  const about = { type: DM.TYPE, address: '0012AB01', sid: '900', ...learned, ...DM.fieldsOf(kind) };
  if (about.mod) about.id = '900';
  // The app hears of both kinds of Homematic devices under one name.
  if (about.type === 'HM_X') about.type = 'HM';
  if (about.type === 'WR') about.subtype = 'eWICKLER';
  // Only the user knows what a drive moves.
  if (about.mod === 'hautau') about._target = 'window';
  home.gateways.home.devices.push(newDevice({ ...about, isIp: about.type === 'HM' }));
  const isHomematic = about.type === 'HM' && { sys: 'hm' };
  const info = { sys: 'uxa', gateway: 1, ...about, ...isHomematic };
  return {
    device: SystemData.addDevice({ name: kind, room: 1, info }) as DeviceRecord,
    map: DM.getCommandStatusMap(info),
  };
}

/** One that the command takes: the first of a list, or the middle of a range. */
function valueFor({ ref: { options, extMeta } }: Descriptor): StateValue | undefined {
  if (options) return options[0];
  const [, from, to] = /^(-?[\d.]+)-(-?[\d.]+)$/.exec(String(extMeta)) ?? [];
  return from === undefined ? undefined : Math.round((Number(from) + Number(to)) / 2);
}

/** What a new user would take for a broken device. */
function troublesIn(row: Element): string[] {
  const isShown = (element: Element): boolean => !element.closest('[hidden]');
  const pictures = [...row.querySelectorAll('img')].filter(isShown).map((image) => image.getAttribute('src') ?? '');
  const words = [...row.querySelectorAll('*')].filter((each) => isShown(each) && !each.childElementCount);
  return [
    ...pictures.filter((path) => !hasPicture(path) || path.includes('undefined')),
    ...pictures.filter((path) => /battery\.|timeout|warning|alarm|filter_change|service/.test(path)),
    ...words.map(({ textContent }) => textContent ?? '').filter((text) => /\?|NaN|undefined/.test(text)),
    ...(row.querySelector('.danger') ? ['danger'] : []),
  ];
}

describe.each(KINDS)('%s %s', (system, kind) => {
  it('answers its commands with the states of its table', async () => {
    const { device, map } = taughtIn(system, kind);
    const names = (map.status ?? []).map(({ ref }) => ref.value);
    for (const command of map.command ?? []) {
      const told = new Set<string>();
      const subscription = CommandHandler.subscribeForDevice(device, (name) => told.add(name));
      const ext = valueFor(command) as string | undefined;
      const error = await new Promise((done) =>
        CommandHandler.execute(device.index, { value: command.ref.value, ext }, false, done),
      );
      expect(error).toBeUndefined();
      const expected = (command.sets ?? []).map(({ state }) => state);
      expect(names).toEqual(expect.arrayContaining(expected));
      if (device.info.mod) CommandHandler.getStatesForDevice(device);
      await vi.waitFor(() => expect([...told]).toEqual(expect.arrayContaining(expected)), { interval: 2 });
      subscription.unsubscribe();
    }
  });

  it('has a row that reads its states and sends its commands', () => {
    const { device, map } = taughtIn(system, kind);
    const read = vi.spyOn(CommandHandler, 'getCurrentState').mockReturnValue('?');
    const sent = vi.spyOn(CommandHandler, 'execute').mockReturnValue();
    const row = MDeviceListItemViewFactory.getView(device);
    // The plain row shows no state and sends nothing, which is enough for keys.
    const isPlain = row?.constructor === MSimpleListItemView;
    if (isPlain && !PLAIN.has(`${system} ${kind}`))
      expect(MDeviceGroupFactory.get(device), 'without a row in rows/tables.ts, a device').toBe('button');
    if (!row || isPlain) return;
    const list = document.createElement('div');
    row.render(list);
    const states = new Set(read.mock.calls.map(([key]) => key.slice(key.indexOf(':') + 1)));
    // Rows with a level look for "state" too.
    if (states.size > 1) states.delete('state');
    const known = [...TROUBLES, ...(map.status ?? []).map(({ ref }) => ref.value)];
    if (map.status?.length) expect(known).toEqual(expect.arrayContaining([...states]));
    for (const control of list.querySelectorAll(BUTTONS)) press(control);
    const commands = sent.mock.calls.map(([, { value }]) => value);
    expect((map.command ?? []).map(({ ref }) => ref.value)).toEqual(expect.arrayContaining(commands));
    const isDriven = map.command?.some(({ ref }) => !ALARM.test(ref.value));
    if (isDriven && !PLAIN.has(`${system} ${kind}`))
      expect(list.querySelector(CONTROLS), 'a control, or a detail screen').not.toBeNull();
    destroy(row);
  });

  it('rests as a real one does once it is taught in', async () => {
    const { device, map } = taughtIn(system, kind);
    const told = vi.fn();
    const subscription = CommandHandler.subscribeForDevice(device, told);
    CommandHandler.getStatesForDevices([device]);
    if (map.status?.some(({ ref }) => ref.options?.length !== 1))
      await vi.waitFor(() => expect(told).toHaveBeenCalled(), { interval: 2 });
    subscription.unsubscribe();
    const row = MDeviceListItemViewFactory.getView(device);
    const list = document.createElement('div');
    row?.render(list);
    expect(troublesIn(list)).toEqual([]);
    if (row) destroy(row);
  });
});
