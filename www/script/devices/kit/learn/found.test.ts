/** Teach-ins whose answer gets lost: the gateway has the device all the same, and the app must not teach in a second one. */
import { describe, expect, it } from 'vitest';
import { newDevice } from '../../../../../simulator/gateway/device';
import { fail } from '../../../../../simulator/gateway/refusal';
import { prepareTrouble } from '../../../../../simulator/gateway/trouble';
import {
  button,
  field,
  loseAnswer,
  notice,
  settled,
  tapOn,
  taughtIn,
  useHome,
} from '../../../../../simulator/test-road';
import { JUNGHOME } from '../../../../modules/gateway/systems/junghome';
import { CODES } from '../../../../modules/gateway/wire';
import { SystemData } from '../../../../modules/systemdata';
import { MGateway } from '../../../services/gateway';
import { openScreen } from '../../../ui/routes';
import '../../index';

/**
 * The simulated home that the tests share. The helper below is a function because the gateway's
 * devices have to be read at the moment of asking: tests compare what it has before a teach-in
 * with what it has after.
 */
const road = useHome();
const devices = () => road.home.gateways.home.devices;

describe('a lost answer', { timeout: 30_000 }, () => {
  // Each row gives the end of the test's name, the request whose answer is lost, the choices to
  // tap in turn, split at " > ", and the type under which the gateway lists the device.
  it.each([
    ['to the remote control that was heard', 'LearnSC', 'Switch > Intertechno > CONTINUE', 'IT'],
    ['to the entry of an address', 'AddSensor', 'Light > Intertechno > Dimmer > Next', 'IT'],
    ['to the address that a motor confirms', 'LearnSC', 'Blind > Becker Centronic > CONTINUE', 'BK'],
    ['to a socket of another system', 'LearnSC', 'Switch > Brennenstuhl > CONTINUE', 'B4'],
    ['to a telegram of EnOcean', 'LearnSC', 'Water > Afriso > WaterSensor eco > CONTINUE', 'ENOCEAN'],
  ])('%s', async (_what, request, choices, type) => {
    const before = devices().length;
    loseAnswer(road.home, request);
    const { info } = await taughtIn(...choices.split(' > '));
    // Exactly one new entry may be there, at the address that the app stored. Had the app sent its
    // request once more, a second row would show up here.
    expect(
      devices()
        .slice(before)
        .map(({ about }) => [about.type, about.address]),
    ).toEqual([[type, info.address]]);
  });

  // The foreign device has to be added after the instruction appeared, because everything the
  // gateway has by then counts as known. So CONTINUE is awaited first, and the device slips in
  // right behind LearnSC. `findNew` then sees two new devices and asks.
  it('leaves the choice to the user when another phone has taught one in meanwhile', async () => {
    const known = SystemData.getDevices().length;
    loseAnswer(road.home, 'LearnSC');
    openScreen('add-device', 2);
    await tapOn('Switch', 'Intertechno');
    await settled(() => expect(button('CONTINUE')).toBeDefined());
    const { home } = road.home.gateways;
    // Bound, since the method is replaced on the same object and the original still needs its
    // `this`.
    const carryOut = home.carryOut.bind(home);
    home.carryOut = async (...request) => {
      const reply = await carryOut(...request);
      if (request[2]?.XC_FNC === 'LearnSC') home.add(newDevice({ type: 'IT', address: '7A31008.0', sid: '4711' }));
      return reply;
    };
    // `labelOf` has no name to show for this entry, so its line in the dialog is made of a general
    // word and the address.
    await tapOn('CONTINUE', 'Device 7A31008.0');
    await settled(() => expect(SystemData.getDevices()).toHaveLength(known + 1));
    expect(SystemData.getDevices().at(-1)!.info).toMatchObject({ address: '7A31008.0', sid: '4711', data: 'switch' });
  });

  // The entries form one unit, so no question comes up. `answerOf` turns them into a list in the
  // order of their addresses, and the app stores one device for each.
  it('to an actuator of four channels gives one device each', async () => {
    const before = devices().length;
    loseAnswer(road.home, 'LearnSC');
    await taughtIn('Switch', 'WIR Elektronik', 'eA400', 'CONTINUE');
    const stored = SystemData.getDevices(({ info }) => info.type === 'WR' && info.data === 'switch');
    const told = devices().slice(before);
    expect(stored.map(({ info }) => info.address)).toEqual(told.map(({ about }) => about.address).sort());

    await tapOn('Save');
    await settled(() => expect(field('name')).toBeNull());
    const { home } = road.home.gateways;
    const carryOut = home.carryOut.bind(home);
    // The refusal names the first channel only. `findKnown` looks the unit up by that address, and
    // as the app has its devices already, the user gets a notice and nothing is stored twice.
    home.carryOut = async (...request) =>
      request[2]?.XC_FNC === 'LearnSC'
        ? fail(CODES.invalid, `address ${stored[0]!.info.address} already exists, delete it first`)
        : carryOut(...request);
    openScreen('add-device', 2);
    await tapOn('Switch', 'WIR Elektronik', 'eA400', 'CONTINUE');
    await settled(() => expect(notice()).toContain('already exists'));
    expect(SystemData.getDevices(({ info }) => info.type === 'WR' && info.data === 'switch')).toEqual(stored);
  });
});

it('asks the gateway to listen at once, however long its list takes', async () => {
  const { home } = road.home.gateways;
  const carryOut = home.carryOut.bind(home);
  // A list that never arrives: a teach-in that waited for the noted devices would hang here until
  // the test times out.
  home.carryOut = (...request) => (request[2]?.XC_FNC === 'getStates' ? new Promise(() => {}) : carryOut(...request));
  expect((await taughtIn('Switch', 'Intertechno', 'CONTINUE')).info.type).toBe('IT');
});

it('takes a device that its gateway refuses, since it has it from a teach-in that was cut short', async () => {
  const { home } = road.home.gateways;
  home.add(newDevice({ type: 'IT', address: '7A33008.0', sid: '4713' }));
  // The gateway answers LearnSC with a refusal. Unlike the four channels above, this device is new
  // to the app, so what `findKnown` reads from the list is stored, with its `sid`.
  prepareTrouble(home, 'the device is known');
  const { info } = await taughtIn('Switch', 'Intertechno', 'CONTINUE');
  expect(info).toMatchObject({ type: 'IT', address: '7A33008.0', sid: '4713', data: 'switch' });
});

it('finds the number of a device on the LAN whose gateway has stored it', async () => {
  const gateway = MGateway.getUXA(SystemData.getGateways()[0])!;
  const { dev } = road.home.gateways.home.records;
  const before = dev.size;
  loseAnswer(road.home, '/data/dev');
  const drive = { type: 'drive', address: '10.23.42.99', name: 'Roof window' };
  // Called without a screen. The callback's third argument is the number under which the gateway
  // keeps the device; it must be right although the reply was lost, and `dev` may have grown by
  // one entry only.
  const [error, id] = await new Promise<unknown[]>((resolve) =>
    JUNGHOME.addDevice!(gateway, drive, (refusal, _reply, number) => resolve([refusal, number])),
  );
  expect([error, dev.size]).toEqual([null, before + 1]);
  expect(dev.get(String(id))).toMatchObject(drive);
});
