/** Elero drives: their queue of commands, their channels, and the way from the first "P" to a deleted device. */
import { describe, expect, it, vi } from 'vitest';
import { prepareTrouble } from '../../../../simulator/gateway/trouble';
import { button, field, loseAnswer, notice, settled, tapOn, useHome } from '../../../../simulator/test-road';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import type { Done, GatewayObject, Params } from '../../core/gateway';
import type { DeviceCommand, DeviceRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { MPageHandler } from '../../ui/pages';
import { openScreen } from '../../ui/routes';
import { MViewPage } from '../../ui/viewpage';
import { MDeviceDetailViewFactory } from '../details/factory';
import { MDeviceListItemViewFactory } from '../rows/factory';
import { MDeviceSettingsViewFactory } from '../settings/factory';
import { press } from '../testing';
import '../index';
import { channelName, channelsOf } from './channels';
import { idsIn, prepareRadio } from './ids';
import { CommandQueue } from './queue';

const road = useHome();
/**
 * A function rather than a value, so that each test gets the gateway of the home that `road` holds
 * at that moment.
 */
const gateway = () => road.home.gateways.home;
/**
 * Looks at the simulated gateway's own list, not at the app's records in `SystemData`. The two can
 * differ, and several tests depend on telling them apart.
 */
const drive = (address: string) =>
  gateway().devices.find(({ about }) => about.type === 'ER' && about.address === address);
const deviceNamed = (name: string): DeviceRecord => SystemData.getDevices((device) => device.name === name)[0]!;
/** What the gateway is asked for, by function name. */
function watched(): string[] {
  // The array is returned at once and goes on growing, so call this before the step whose requests
  // matter. Requests without a body are passed on but not noted.
  const asked: string[] = [];
  // Bound before the spy takes its place: looked up inside the mock, `answer` would be the mock
  // itself and call itself without end.
  const answer = gateway().answer.bind(gateway());
  vi.spyOn(gateway(), 'answer').mockImplementation((request) => {
    if (request.body) asked.push(JSON.parse(String(request.body)).XC_FNC);
    return answer(request);
  });
  return asked;
}

describe('the queue', () => {
  // The queue gets a sender that only notes things down: `sent` has the values in the order in
  // which they left, and `arrive` the matching `next` callbacks. Calling `arrive.shift()!()` plays
  // the reply to the oldest command that is still open.
  const setUp = () => {
    const sent: string[] = [];
    const arrive: (() => void)[] = [];
    const queue = new CommandQueue(({ value }: DeviceCommand, next) => {
      sent.push(value);
      arrive.push(next);
    });
    return { sent, arrive, queue, take: (...values: string[]) => values.map((value) => queue.take({ value })) };
  };

  // The first 'down' leaves at once and 'up' waits, until the second 'down' overtakes it. The
  // first reply therefore releases 'down', not 'up'. Two more 'down' are repeats, so both are
  // kept, and each further reply releases one: four in all.
  it('sends repeats one after another, and forgets what another command has overtaken', () => {
    const { sent, arrive, take } = setUp();
    take('down', 'up', 'down');
    expect(sent).toEqual(['down']);
    arrive.shift()!();
    expect(sent).toEqual(['down', 'down']);
    take('down', 'down');
    arrive.shift()!();
    arrive.shift()!();
    expect(sent).toEqual(['down', 'down', 'down', 'down']);
  });

  // No reply ever arrives here. The second 'down' waits and 'stop' passes it; both 'up' wait as
  // well. After `clear` the last 'down' leaves at once, which shows that the queue has also
  // stopped waiting for the open replies.
  it('lets "stop" through at once, and sends nothing that waits after a failure', () => {
    const { sent, queue, take } = setUp();
    take('down', 'down', 'stop');
    expect(sent).toEqual(['down', 'stop']);
    take('up', 'up');
    queue.clear();
    take('down');
    expect(sent).toEqual(['down', 'stop', 'down']);
  });
});

describe('a channel', () => {
  it('is free when nobody is bound to it', () => {
    // Channel 01 has "01" after its colon and is in use, 02 has "00" and is free. The state of 03
    // has no colon at all, which does not prove it empty, so it counts as in use. Channel 04 is
    // not in the list and is free.
    const channels = channelsOf([
      { type: 'ER', adr: '01', state: 'rx:01;pos=0' },
      { type: 'ER', adr: '02', state: 'rx:00' },
      { type: 'ER', adr: '03', state: 'pos=0' },
    ]);
    expect(channels.slice(0, 4).map(({ isUsed }) => isUsed)).toEqual([true, false, true, false]);
    // Codes are hexadecimal and start at 1: index 10 is channel 11, so '0B', and index 59 is
    // channel 60, so '3C'. The name turns that back into the decimal '60'.
    expect([channels[10]!.code, channels[59]!.code]).toEqual(['0B', '3C']);
    expect([channels[0]!, channels[59]!].map((channel) => channelName(channel).toString())).toEqual([
      '01 (in use)',
      '60',
    ]);
  });
});

// Longer identities are cut to their first six digits, and a single string counts as a list of
// one. Entries without six leading hexadecimal digits are dropped, while broken JSON or another
// prefix than success gives an empty list instead of an exception.
it.each([
  ['{XC_SUC}{"adr":["A1B2C3D4","0A0B0C0D"]}', ['A1B2C3', '0A0B0C']],
  ['{XC_SUC}{"adr":"A1B2C3"}', ['A1B2C3']],
  ['{XC_SUC}{"adr":[]}', []],
  ['{XC_SUC}{"adr":[null,"no"]}', []],
  ['{XC_SUC}broken', []],
  ['{XC_ERR}{"adr":["A1B2C3"]}', []],
])('identities are read from %s', (reply, ids) => expect(idsIn(reply)).toEqual(ids));

// The last column is the length of the joined identities at six digits each: four make 24, and
// three make 18 when a first one is there. Where it is undefined, nothing may be written, since
// drives that are already bound know the gateway by what it has.
it.each([
  ['none', {}, 24],
  ['a first one only', { EID: 'A1B2C3' }, 18],
  ['fewer than usual', { ER: { ADR: 'A1B2C30A0B0C' } }, undefined],
  ['those of the factory', { HWV: 'c6' }, undefined],
])('a gateway that has %s gets the identities that it lacks', async (_case, about, digits) => {
  const set: Params[] = [];
  // Stands in for the gateway: every request succeeds and is answered with `about`, and only the
  // parameters of 'setConfig' are kept.
  const radio = {
    _executeRequest(name: string, params: Params, _options: null, done: Done) {
      if (name === 'setConfig') set.push(params);
      done(null, about);
    },
  } as unknown as GatewayObject;
  expect(await prepareRadio(radio, SystemData.getGateways()[0]!)).toBeUndefined();
  expect(set.map(({ adr }) => String(adr).length)).toEqual(digits ? [digits] : []);
});

describe('an Elero drive', { timeout: 30_000 }, () => {
  /** The gateway moves the drive, and the user says so. */
  async function bind(...way: string[]): Promise<void> {
    await tapOn(...way, 'P');
    await settled(() => expect(button('Up')).toHaveProperty('disabled', false));
    await tapOn('Up');
  }
  // Stops at the name field, before 'Save'. The record is in `SystemData` by then, as its last
  // entry.
  async function teachIn(): Promise<DeviceRecord> {
    openScreen('add-device', 2);
    await bind('Blind', 'Elero', 'Next');
    await settled(() => expect(field('name')).not.toBeNull());
    return SystemData.getDevices().at(-1)!;
  }
  // The channel is given by its text in the list, for example '02 (in use)', not by its code.
  async function choose(channel: string): Promise<void> {
    openScreen('add-device', 2);
    await tapOn('Blind', 'Elero');
    await settled(() => expect(button('Next')).toBeDefined());
    press(document.querySelector('.select'));
    await tapOn(channel, 'Next');
  }

  it('is bound to the first free channel, tried out and deleted with it', async () => {
    const device = await teachIn();
    expect(device).toMatchObject({ name: 'Shutter', info: { type: 'ER', data: 'shutter', address: '04', gateway: 1 } });
    await tapOn('Save');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));

    // A second record on the same channel. Deleting it must leave the drive at the gateway,
    // because the first record still needs it; only deleting the last one takes the drive away
    // too. The order of the pairs below matters for this.
    const other = SystemData.addDevice({ name: 'Same shutter', info: { ...device.info } }, false, true) as DeviceRecord;
    for (const [record, remains] of [
      [other, true],
      [device, false],
    ] as const) {
      new MViewPage({ id: 'device-settings', view: await MDeviceSettingsViewFactory.getView(record) });
      await tapOn('Delete', 'Yes');
      await settled(() => expect(SystemData.getDevice(record.index)).toBeUndefined());
      await settled(() => expect(MPageHandler.list()).toEqual(['below']));
      expect(!!drive('04')).toBe(remains);
    }
  });

  it('leaves no gateway in programming mode, whichever way the user goes', async () => {
    const asked = watched();
    openScreen('add-device', 2);
    await tapOn('Blind', 'Elero', 'Next', 'P');
    // This also demands that the button exists: without it the chain gives undefined, which
    // `toBeNull` does not accept.
    await settled(() => expect(button('Stop programming')?.closest('[hidden]')).toBeNull());
    MPageHandler.back();
    await settled(() => expect(asked).toContain('stopLearnER'));
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    // The abandoned attempt has not used up the channel: the next one gets '04' again.
    expect(await teachIn()).toMatchObject({ info: { address: '04' } });
  });

  it.each([
    ['stopLearnER', 'Failed to stop'],
    ['learnERUp', 'Error while learning'],
  ])('is not stored while its gateway goes on programming: no answer to %s', async (operation, told) => {
    const known = SystemData.getDevices().length;
    const answer = gateway().answer.bind(gateway());
    vi.spyOn(gateway(), 'answer').mockImplementation((request) => {
      // Thrown before the gateway sees the request, so the operation is not carried out there
      // either.
      if (String(request.body).includes(operation)) throw new Error('gone');
      return answer(request);
    });
    openScreen('add-device', 2);
    await bind('Blind', 'Elero', 'Next');
    await settled(() => expect(notice()).toContain(told));
    expect(button('Stop programming')?.closest('[hidden]')).toBeNull();
    expect(SystemData.getDevices()).toHaveLength(known);
  });

  // The first stop comes from the teaching itself and its answer is lost; the button sends the
  // second. Only then is the record there.
  it('is stored once programming is stopped, though the answer to the first try got lost', async () => {
    loseAnswer(road.home, 'stopLearnER');
    openScreen('add-device', 2);
    await bind('Blind', 'Elero', 'Next');
    await settled(() => expect(notice()).toContain('Failed to stop'));
    await tapOn('Stop programming');
    await settled(() => expect(field('name')?.value).toBe('Shutter'));
    expect(SystemData.getDevices().at(-1)?.info).toMatchObject({ type: 'ER', address: '04' });
  });

  it('leaves no gateway in programming mode whose answer got lost', async () => {
    const answer = gateway().answer.bind(gateway());
    const spy = vi.spyOn(gateway(), 'answer').mockImplementation(async (request) => {
      // The gateway handles the request first and the answer is lost afterwards. It may thus be
      // programming while the screen shows 'P' again, so leaving the screen must still send the
      // stop.
      const reply = await answer(request);
      if (String(request.body).includes('startLearnER')) throw new Error('lost');
      return reply;
    });
    const asked = (): string => spy.mock.calls.map(([{ body }]) => String(body)).join();
    openScreen('add-device', 2);
    await tapOn('Blind', 'Elero', 'Next', 'P');
    await settled(() => expect(notice()).toContain('Unable to start'));
    expect(button('Stop programming')?.closest('[hidden]')).not.toBeNull();
    expect(button('P')?.closest('[hidden]')).toBeNull();
    MPageHandler.back();
    await settled(() => expect(asked()).toContain('stopLearnER'));
  });

  it('can be tried again when the gateway does not start', async () => {
    openScreen('add-device', 2);
    await tapOn('Blind', 'Elero', 'Next');
    // Set only after the screen is open, so that it meets the start that 'P' asks for. The second
    // try, in `bind`, goes through.
    prepareTrouble(gateway(), 'no device answers');
    await tapOn('P');
    await settled(() => expect(notice()).toContain('Unable to start'));
    await bind();
    await settled(() => expect(field('name')).not.toBeNull());
  });

  it('follows the device that its channel has already', async () => {
    const known = SystemData.getDevices().length;
    await choose('02 (in use)');
    await bind();
    await settled(() => expect(document.querySelector('.dialog')?.textContent).toContain('Garden Awning'));
    expect(document.querySelectorAll('.dialog br')).toHaveLength(1);
    await tapOn('OK');
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    expect(SystemData.getDevices()).toHaveLength(known);
  });

  it('takes all records of a channel with it that is emptied before it is bound anew', async () => {
    const gone: unknown[] = [];
    const events = MEvents.on(MEvents.DEVICE_DELETED, (_event, index) => gone.push(index));
    // Taken beforehand, as the record is gone once the channel is emptied.
    const { index } = deviceNamed('Awning');
    await choose('02 (in use)');
    await tapOn('Delete channel', 'OK');
    await settled(() => expect(gone).toEqual([index]));
    events.off();
    await bind();
    await settled(() => expect(MPageHandler.list()).toEqual(['below']));
    // An address is unique only within a type, hence the filter. One record means that the old one
    // did not stay beside the new.
    expect(SystemData.findDevices('address', '02').filter(({ info }) => info.type === 'ER')).toHaveLength(1);
  });

  it('is asked for its states after each command, and goes to the nearer end', async () => {
    const shutter = deviceNamed('Bathroom shutter');
    const row = document.createElement('div');
    MDeviceListItemViewFactory.getView(shutter)!.render(row);
    const asked = watched();
    press(row.querySelector('.img-btn:last-of-type'));
    await settled(() => expect(asked).toContain('getStates'));
    // Leaves time for surplus requests, which the exact comparison below would then show.
    await pause(50);
    expect(asked).toEqual(['SendSC', 'getStates']);
    await settled(() => expect(row.querySelector('.elero-outcome')?.getAttribute('data-outcome')).toBe('taken'));
    const detail = document.createElement('div');
    (await MDeviceDetailViewFactory.getView(shutter))!.render(detail);
    expect(detail.querySelectorAll('.img-btn')).toHaveLength(5);
    press(detail.querySelector('#tilt-pos'));
    await settled(() => expect(drive('01')?.states.pos).toBe(90));
  });
});
