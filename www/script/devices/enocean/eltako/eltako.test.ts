/** Eltako's devices are taught in on the simulated home: step by step, by their address, and in two channels. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { prepareTrouble } from '../../../../../simulator/gateway/trouble';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../../simulator/test-road';
import { SystemData } from '../../../../modules/systemdata';
import type { Params } from '../../../core/gateway';
import type { DeviceRecord } from '../../../core/records';
import { lookup } from '../../../texts';
import { MEvents } from '../../../ui/events';
import { MPageHandler } from '../../../ui/pages';
import { MViewPage } from '../../../ui/viewpage';
import { learnView } from '../../add/learn';
import { catalogFor } from '../../catalogs';
import { searchItems } from '../../catalogs/items';
import { MDeviceListItemViewFactory } from '../../rows/factory';
import { MDeviceSettingsViewFactory } from '../../settings/factory';
import '../../index';

const road = useHome();
const ADDRESS = '0512AB34';
/**
 * The values of the first DEVICE_ADDED event. While it is undefined nothing has been stored, which
 * is how `go` and `finish` know whether to carry on.
 */
let added: unknown[] | undefined;
let carryOut: { mock: { calls: unknown[][] } };
let requests: () => string[];

beforeEach(() => {
  added = undefined;
  const subscription = MEvents.on(MEvents.DEVICE_ADDED, (_event, ...values) => {
    added = values;
    // Unsubscribing at the first event keeps a later one, such as that of a second channel, from
    // overwriting the values.
    subscription.off();
  });
  // The spy has no replacement, so the simulated gateway still answers while its calls are
  // recorded.
  carryOut = vi.spyOn(road.home.gateways.home, 'carryOut');
  /** What was asked, and by what it named the device. */
  requests = () =>
    carryOut.mock.calls.flatMap(([, , values]) => {
      // What is the same for many requests is taken out, and the remaining keys are listed after
      // the name. A 'LearnSC' with `type`, `data` and `sid` is thus told as 'LearnSC sid'.
      const {
        XC_FNC: name,
        type: _type,
        data: _data,
        vendor: _vendor,
        senderID: _sender,
        ...by
      } = (values ?? {}) as Params;
      // Requests that have nothing to do with teaching in give an empty list, which `flatMap`
      // drops. 'delSensor' passes by its 'sensor', as the pattern ignores case.
      return /learn|teachin|sensor|addeno/i.test(String(name)) ? [[name, ...Object.keys(by)].join(' ')] : [];
    });
});

/**
 * Once the page has gone this is an empty text, which `go` also takes as a change.
 */
const page = (): string => document.querySelector('#teach-in main')?.textContent ?? '';
/**
 * Only devices with a `deviceText` count, which leaves out those that the home has from the start.
 */
const devices = (): DeviceRecord[] => SystemData.getDevices(({ info }) => !!info.deviceText);
const isLeft = (): Promise<void> => settled(() => expect(MPageHandler.list()).toEqual(['below']));

async function open(model: string, catalog = 'k3e'): Promise<void> {
  // The text must match in full, since models such as 'FMS61 till 08/13' and 'FMS61 from 08/13'
  // differ only in their ending.
  const item = searchItems(catalogFor(catalog)!, lookup).find(({ text }) => text === model)!;
  const gateway = SystemData.getGateways()[0]!;
  const around = { room: 2, gateway } as Parameters<typeof learnView>[1];
  new MViewPage({ id: 'teach-in', view: (await learnView(item, around))! });
}
/** Taps one button after another, each on a new screen. */
async function go(...names: string[]): Promise<void> {
  for (const name of names) {
    // The text is read before the tap, because a new screen is recognised by its changed text.
    // Where a tap should leave the screen as it is, the tests call `tapOn` instead.
    const before = page();
    // Fills only an empty field, so an address that a test typed itself is kept.
    if (field('address')) field('address')!.value ||= ADDRESS;
    await tapOn(name);
    await settled(() => expect(!!added || page() !== before).toBe(true));
  }
}
/** Goes on until the device is there. */
async function finish(): Promise<void> {
  // The limit ends the loop if no device ever comes; the expectations of the test then fail. A
  // question is answered with 'Yes' wherever that button is offered.
  for (let step = 0; step < 15 && !added; step++) await go(button('Yes') ? 'Yes' : 'Continue');
}

describe('step by step', () => {
  // Each row has the model, the requests in their order, and the names of the devices stored. Two
  // names mean one device for each channel.
  it.each([
    ['FUD14', ['teachinENOCEAN', 'LearnSC sid'], ['Eltako Light']],
    ['FSR71-2x', ['teachinENOCEAN', 'LearnSC sid'], ['Eltako Switch']],
    ['FMS14 V2.1', ['teachinENOCEAN'], ['Eltako Switch']],
    ['PL-SAM2', ['teachinENOCEAN'], ['Eltako Blind']],
    ['F3Z14D', ['LearnSC'], ['Eltako Meter']],
    ['FTR86B', ['LearnSC'], ['Eltako Heating']],
    ['FHK14 from 17/19', ['teachinENOCEAN', 'teachinENOCEAN sid function', 'LearnSC sid'], ['Eltako Heating']],
    ['FSDG14', ['LearnSC'], ['Eltako Meter Channel 1', 'Eltako Meter Channel 2']],
    [
      'FMS61 from 08/13',
      ['teachinENOCEAN', 'teachinENOCEAN sid'],
      ['Eltako Switch Channel 1', 'Eltako Switch Channel 2'],
    ],
    [
      'PL-SAM2L',
      ['addENOCEAN', 'teachinENOCEAN sid', 'addENOCEAN', 'teachinENOCEAN sid'],
      ['Eltako Switch Channel 1', 'Eltako Switch Channel 2'],
    ],
  ])('%s', async (model, asked, names) => {
    await open(model);
    await finish();
    expect(requests()).toEqual(asked);
    expect(devices().map(({ name }) => name)).toEqual(names);
    // The event's first value is the device's index. For two channels it must be that of the
    // first.
    expect(added?.[0]).toBe(devices()[0]?.index);
  });

  it.each([
    ['Cancel', 0],
    ['Continue', 1],
  ])('a meter that was added by its address is stored by "Continue" alone: %s', async (answer, stored) => {
    await open('FSDG14');
    await go('Teachin with address');
    // Stops at the first screen that offers 'Cancel', because one more 'Continue' would already
    // store the meter.
    for (let step = 0; step < 5 && !button('Cancel'); step++) await go('Continue');
    expect(requests()).toEqual(['addSensor adr']);
    // The gateway has the meter by now, but the app must not have stored it before the user's
    // answer.
    expect(devices()).toEqual([]);
    const { home } = road.home.gateways;
    // The value is changed at the gateway without a report, so the panel has to fetch it by
    // itself. The wait below may therefore take up to 5000 ms.
    home.devices.at(-1)!.set({ power: 1234 });
    const box = () => document.querySelector('.eltako-test-box')?.textContent;
    await vi.waitFor(() => expect(box()).toContain('1234 W'), 5000);
    await tapOn(answer);
    await settled(() => expect(devices()).toHaveLength(stored));
    // After 'Cancel' there is neither an event nor a device, so both sides are undefined.
    expect(added?.[0]).toBe(devices()[0]?.index);
  });

  it('PL-SAM2L, by its address after all', async () => {
    await open('PL-SAM2L');
    await go('Continue', 'Teachin with address');
    // Choosing the address after all takes back what 'addENOCEAN' had created for the first way.
    await settled(() => expect(requests()).toEqual(['addENOCEAN', 'delSensor adr']));
    for (let step = 0; step < 15 && !added; step++) {
      // Set anew on every round, so that the channels get different addresses. Those expected
      // below were typed in rounds 1 and 3.
      if (field('address')) field('address')!.value = `0512AB3${step}`;
      await go('Continue');
    }
    expect(devices().map(({ info }) => info.address)).toEqual(['0512AB31', '0512AB33']);
  });

  it('an old FMS61, whose channels have senders of their own', async () => {
    await open('FMS61 till 08/13');
    await finish();
    expect(requests()).toEqual(['addENOCEAN', 'teachinENOCEAN sid', 'teachinENOCEAN sid', 'LearnSC sid']);
    const [first, second] = devices().map(({ info }) => info);
    // Cutting off the eight characters of the address leaves the channel: '0512AB34:0' gives ':0'.
    expect([first?.address?.slice(8), second?.address?.slice(8)]).toEqual([':0', ':1']);
    expect(first?.sid).not.toBe(second?.sid);
    MPageHandler.back();
    await isLeft();
    // Going back after a success must not send a 'delSensor', so the last request is still that of
    // learning.
    expect(requests().at(-1)).toBe('LearnSC sid');
  });
});

it.each(['PL-SAM2L', 'FMS61 till 08/13'])(
  'takes the senders of its channels along when the last of them is deleted: %s',
  async (model) => {
    const { devices: held } = road.home.gateways.home;
    // The addresses are copied out now, as `held` is the gateway's own list and is read again at
    // the end.
    const before = held.map(({ about }) => about.address);
    await open(model);
    await finish();
    MPageHandler.back();
    await isLeft();
    expect(devices()).toHaveLength(2);
    // The list is made once, before the first deletion, so both channels get their turn.
    for (const device of devices()) {
      new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(device) });
      await tapOn('Delete', 'OK', 'Yes');
      await isLeft();
    }
    // Comparing the gateway's whole list shows that the senders went too, and not just the two
    // channels.
    expect(held.map(({ about }) => about.address)).toEqual(before);
  },
);

describe('by its address', () => {
  // The last column is the address stored with the first device. A relay with two senders adds the
  // channel to the one typed.
  it.each([
    ['FUD14', ['teachinENOCEAN address'], ADDRESS],
    ['DSZ14', ['addSensor adr'], ADDRESS],
    ['FGTZ-230V', ['teachinENOCEAN address', 'LearnSC sid'], ADDRESS],
    ['FMS61 till 08/13', ['addENOCEAN address', 'teachinENOCEAN sid', 'teachinENOCEAN sid'], `${ADDRESS}:0`],
  ])('%s', async (model, asked, address) => {
    await open(model);
    await go('Teachin with address');
    await finish();
    expect(requests()).toEqual(asked);
    expect(devices()[0]?.info.address).toBe(address);
  });

  // Six digits only miss the pattern. Nine are too long and miss it as well, so two reasons are
  // told, of which the test looks for one.
  it.each([
    ['0A1B2C', 'letters and/or digits'],
    ['0A1B2C3D4', "Maximum length 'Address' exceeded."],
  ])('%s is refused', async (address, told) => {
    await open('FUD14');
    await go('Teachin with address');
    field('address')!.value = address;
    await tapOn('Continue');
    await settled(() => expect(notice()).toContain(told));
    // The address is checked before anything is sent, so the gateway hears nothing of a wrong one.
    expect(requests()).toEqual([]);
  });

  it.each([
    ['DSZ14', 'addSensor adr'],
    ['FSDG14', 'addSensor adr'],
    ['FUD14', 'teachinENOCEAN address'],
    ['FRGBW14', 'teachinENOCEAN address'],
    ['FMS61 till 08/13', 'addENOCEAN address'],
  ])('%s, at the address of another device, which stays', async (model, asked) => {
    // One of the home's own devices is given the address first, so that the new one collides with
    // it.
    Object.assign(road.home.gateways.home.devices[0]!.about, { type: 'ENOCEAN', address: ADDRESS });
    await open(model);
    await go('Teachin with address');
    field('address')!.value = ADDRESS;
    await tapOn('Continue');
    await settled(() => expect(notice()).toMatch(/^(Error while learning|An error occurred during the query)/));
    expect(field('address')?.value).toBe(ADDRESS);
    // A single request means that no 'delSensor' followed, which would have hit the other device
    // at the same address.
    expect(requests()).toEqual([asked]);
  });
});

describe('a failure', () => {
  it.each([
    ['takes half a device back, and leaves', false],
    ['takes it back also when the answer got lost', true],
  ])('%s', async (_what, isLost) => {
    await open('FSR14-2x / FSR14SSR');
    await go('Continue', 'Continue');
    // The trouble is prepared only after 'teachinENOCEAN' has succeeded, so it strikes 'LearnSC'
    // and leaves a device to take back.
    prepareTrouble(road.home.gateways.home, 'no device answers');
    if (isLost) loseAnswer(road.home, 'LearnSC');
    await tapOn('Continue');
    await isLeft();
    expect(notice()).toContain('Error while learning');
    expect(requests()).toEqual(['teachinENOCEAN', 'LearnSC sid', 'delSensor adr']);
  });

  it('leaves the step where there is nothing to take back', async () => {
    await open('DSZ14');
    await go('Continue');
    prepareTrouble(road.home.gateways.home, 'no device answers');
    await tapOn('Continue');
    await settled(() => expect(notice()).toContain('Error while learning'));
    await finish();
    // The first 'LearnSC' failed before there was a device, so nothing is deleted. The same step
    // then succeeds at the second try.
    expect(requests()).toEqual(['LearnSC', 'LearnSC']);
  });

  it('of a sensor is told where the user stands', async () => {
    await open('FTKE / FHF');
    prepareTrouble(road.home.gateways.home, 'no device answers');
    // `go` can be used for this failure because the sensor's screen changes its text, unlike the
    // step of a meter.
    await go('CONTINUE');
    expect(page()).toContain('then trigger the device repeatedly');
    await go('CONTINUE');
    await finish();
    expect(devices()[0]).toMatchObject({
      name: 'Eltako Window sensor',
      info: { data: 'eltako_contact', _target: 'window' },
    });
  });

  it('for a known device asks, and leaves the page', async () => {
    await open('FTR86B');
    MPageHandler.back();
    await isLeft();
    await open('FRGBW14');
    await go('Continue', 'Continue');
    prepareTrouble(road.home.gateways.home, 'the device is known');
    await go('Continue', 'Yes');
    await isLeft();
    // The answer 'Yes' ends this attempt, and the half-learned device is taken back from the
    // gateway.
    expect(requests()).toEqual(['teachinENOCEAN', 'LearnSC sid', 'delSensor adr']);
  });

  it('for a known device that the app has, too, ends with the next try', async () => {
    const model = 'FB55EB / FB55B from 42/21';
    const again = async (...names: string[]): Promise<void> => {
      await open(model);
      await tapOn('Continue', ...names);
    };
    await again();
    // `expect.fail` throws until the device is stored, which makes `settled` try again; then the
    // device itself is returned.
    const { info, ...device } = await settled(() => devices()[0] ?? expect.fail('not stored'));
    // The app's record now names a `sid` that is not the gateway's, as if the two had lost track
    // of each other.
    SystemData.saveDevice({ ...device, info: { ...info, sid: 'gone' } });
    MPageHandler.back();
    await isLeft();
    prepareTrouble(road.home.gateways.home, 'the device is known');
    await again('Yes');
    await isLeft();
    await again();
    await settled(() => expect(devices()[0]?.info.sid).not.toBe('gone'));
    // The new device has taken the place of the old record, so there is still only one.
    expect(devices()).toHaveLength(1);
  });
});

it.each([
  ['FKC', ['CONTINUE'], 'insert the card'],
  ['BUTH (A5-10-06)', ['CONTINUE'], 'Searching...'],
  ['F3Z14D', ['Continue', 'Continue', 'Continue', 'Continue'], 'Press the SELECT button'],
])('while the gateway listens to %s, the user reads what to do', async (model, taps, told) => {
  await open(model);
  // All taps but the first entry are done here, and that one follows below as the last. With a
  // single entry nothing is tapped yet.
  await go(...taps.slice(1));
  // Slows down only the last request, so that the overlay stays long enough to be read.
  road.home.gateways.home.delay = 300;
  await tapOn(taps[0]!);
  await settled(() => expect(document.querySelector('.overlay-text')?.textContent).toContain(told));
});

it('a relay that is given up has no senders left', async () => {
  await open('FMS61 till 08/13');
  await go('Continue', 'Continue');
  MPageHandler.back();
  await isLeft();
  await settled(() => expect(requests().at(-1)).toBe('delSensor adr'));
  // Two requests taught the relay in, and the third took it back.
  expect(requests()).toHaveLength(3);
});

describe('"Cancel" after a success', () => {
  it('forgets a relay with its senders, and goes one page back', async () => {
    await open('FMS61 till 08/13');
    await go('Continue', 'Continue', 'Continue', 'Continue', 'Continue');
    expect(page()).toContain('Channel 2 - Learning successful');
    await tapOn('Cancel');
    await isLeft();
    // One 'delSensor' is enough for the relay with the senders of both channels.
    await settled(() => expect(requests().filter((name) => name.startsWith('delSensor'))).toHaveLength(1));
    expect(devices()).toEqual([]);
  });
  it('keeps one of the eight models', async () => {
    await open('FASSA-230V');
    await go('Continue', 'Continue', 'Cancel');
    await isLeft();
    // Here 'Cancel' leaves the page but the device stays stored, unlike with the relay above.
    expect(devices()).toHaveLength(1);
  });
  it('begins with the first step of a valve again', async () => {
    await open('FKS-H / TF-FKS');
    await go('Continue', 'Continue', 'Continue', 'Continue');
    expect(page()).toContain('Learning successful');
    await go('Cancel');
    // The page stays open and shows the first step again, while the valve is not stored.
    expect(page()).toContain('mounted correctly');
    expect(devices()).toEqual([]);
  });
});

it('a siren is taught in the way the user chose, and deleted by its button', async () => {
  await open('FAS260SA');
  await tapOn('Advanced Settings', 'Advanced: Repeater preferred');
  await go('CONTINUE');
  // Only the two values that matter here are compared. The choice of the repeater is sent as
  // `saLearnMode` 2 and is stored with the device as `hopcount` 0.
  const learned = expect.objectContaining({ data: 'eltako_siren', saLearnMode: 2 });
  expect(carryOut.mock.calls.map(([, , values]) => values)).toContainEqual(learned);
  await finish();
  const siren = devices()[0]!;
  expect(siren.info).toMatchObject({ _target: 'eltako_siren', hopcount: 0 });

  new MViewPage({ id: 'settings', view: await MDeviceSettingsViewFactory.getView(siren) });
  const infos = [...document.querySelectorAll('.device-info')].map((line) => line.textContent);
  // Label and value stand in separate elements or none at all, so their texts join without a
  // space. The strength of the signal varies and is matched by its label alone.
  expect(infos).toEqual(['hop count0', expect.stringMatching(/^RSSI/)]);
  await tapOn('Delete');
  await settled(() => expect(document.body.textContent).toContain('remove the cover'));
  // 'No' leaves the siren where it is, so 'Delete' can be tapped once more and confirmed with
  // 'Yes'.
  await tapOn('Delete', 'No', 'Delete', 'Yes');
  await settled(() => expect(devices()).toEqual([]));
  expect(requests().at(-1)).toBe('delSensor adr');
});

it('a new device is tried out on its panel', async () => {
  const { home } = road.home.gateways;
  await open('FHK14 from 17/19');
  await go('Continue', 'Continue', 'No', 'Continue');
  const heater = home.devices.at(-1)!;
  const box = (): string => document.querySelector('.eltako-test-box')?.textContent ?? '';
  // The measured temperature comes first and the one that is set second.
  await settled(() => expect(box()).toBe('20 °C / 20 °C'));
  heater.set({ temperature: 19.5, actualSetPoint: 22 });
  // Setting the values changes only the simulated device; the app learns of them through the
  // report.
  home.report(heater);
  await settled(() => expect(box()).toBe('19.5 °C / 22 °C'));
  expect(document.querySelector<HTMLElement>('[role=slider]')?.getAttribute('aria-valuenow')).toBe('22');
});

it('a button with four rockers has the K2+’s names for them everywhere', async () => {
  const { home } = road.home.gateways;
  const [gateway] = SystemData.getGateways();
  const { hwv } = home.about;
  home.about.hwv = 'EA';
  // The app's record gets the same `hwv` as the simulated gateway, so that both sides agree on it.
  SystemData.saveGateway({ ...gateway!, info: { ...gateway!.info, hwv: 'EA' } });
  await open('FMH4', 'k2pro');
  await go('CONTINUE');
  const held = home.devices.at(-1)!;
  expect(Object.keys(held.states)).toEqual(expect.arrayContaining(['AI', 'AO', 'BI', 'BO']));
  held.set({ AO: 'pressed' });
  home.report(held);
  const box = () => document.querySelector('.eltako-test-box')?.textContent;
  await settled(() => expect(box()).toBe('Button top left: Pressed'));
  const list = document.createElement('div');
  MDeviceListItemViewFactory.getView(devices()[0]!)!.render(list);
  // The pressed rocker also picks the picture in the list, so the state AO leads to 'AO.png'.
  expect(list.querySelector('img')?.getAttribute('src')).toContain('eltako_button4/AO.png');
  home.about.hwv = hwv;
});

it('the parts of a button with six rockers are two devices', async () => {
  await open('F6T65B');
  await go('Add 2-Channel button', 'CONTINUE');
  await finish();
  // The part is stored as a button with two channels but keeps the name of the model that the user
  // chose.
  expect(devices()[0]?.info).toMatchObject({ data: 'eltako_button2', deviceText: 'F6T65B' });
});
