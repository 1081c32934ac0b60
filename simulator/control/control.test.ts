/** The control page's server, asked as the page asks it. */
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { Systems } from '../../www/modules/gateway';
import type { CommandStatusMap } from '../../www/modules/gateway/kit/kinds';
import type { StateMap } from '../../www/script/core/records';
import { homeConfig } from '../config';
import { type DeviceData, newDevice } from '../gateway/device';
import { createHome, type Home } from '../home';
import { type AppRecords, recognise } from '../recognising';
import type { Control, ControlModel, DeviceCard } from './model';

/**
 * Drives the control page's server through the simulated network: a test asks for the model, picks
 * a card by its name or key, and posts a change with the card's id and the state of one of its
 * controls. What came of it is read from a newly fetched model or from the home's own objects.
 * Many tests first change the home or the app's records directly, and those about teaching in call
 * recognise themselves to match the two. The home is made anew before each test, so these changes
 * don't reach the next one.
 */
let home: Home;
beforeEach(() => {
  home = createHome({ patience: 20 });
  home.app = homeConfig() as AppRecords;
});

/**
 * With values this is a POST of JSON, without them a GET. The body is parsed whatever the status,
 * so refusals have to answer in JSON too.
 */
async function ask(
  path: string,
  values?: object,
): Promise<{ status: number; told: { version: number; model: ControlModel } }> {
  const body = values && new TextEncoder().encode(JSON.stringify(values));
  const request = { method: values ? 'POST' : 'GET', url: `http://home.sim/${path}`, headers: {}, body };
  const reply = await home.http({ ...request, allowRedirect: false });
  return { status: reply.status, told: JSON.parse(new TextDecoder().decode(reply.body)) };
}
/**
 * Fetches the model anew at each call. A card taken from an earlier one keeps its old values, so
 * tests ask again after a change.
 */
const model = async (): Promise<ControlModel> => (await ask('news')).told.model;
const cards = async (): Promise<DeviceCard[]> => (await model()).rooms.flatMap(({ devices }) => devices);
const cardNamed = async (name: string): Promise<DeviceCard> => (await cards()).find((card) => card.name === name)!;

describe('the devices', () => {
  it('stand in their rooms under the names that the app gave them; others wait to be taken over', async () => {
    // Rooms are counted from 1 in the order of the household, and 2 is the kitchen.
    Object.assign(home.app.devices[0]!, { name: 'Grandma’s lamp', room: 2 });
    // This takes away the app's record alone. The device stays in its gateway, and so turns up
    // among those that wait, in the last room.
    const { name } = home.app.devices.pop()!;
    const { rooms } = await model();
    const kitchen = rooms.find(({ name }) => name === 'Kitchen')!;
    expect(kitchen.devices[0]).toMatchObject({ name: 'Grandma’s lamp', about: 'Floor lamp · Home · IT' });
    const waiting = rooms.at(-1)!;
    expect([waiting.name, waiting.devices[0]!.name]).toEqual(['Not in the app yet', name]);
  });

  it('do by hand what they do by command, and tell it', async () => {
    const reported = vi.spyOn(home, 'report');
    const { id } = await cardNamed('Office light');
    expect((await ask('device', { id, state: 'state', value: 'off' })).status).toBe(200);
    // Switching off by hand has to draw the level along to 0, as the command would.
    expect(home.gateways.upstairs.devices[1]!.states).toMatchObject({ state: 'off', level: 0 });
    expect(reported).toHaveBeenCalledOnce();
    // The newest happening stands first.
    expect((await model()).happenings[0]).toMatchObject({
      what: expect.stringContaining('Office light'),
      where: 'Upstairs',
    });
  });

  it('use nothing once they are off, also when they can only be told to change', async () => {
    for (const name of ['Coffee machine', 'Soldering iron']) {
      const { id, controls } = await cardNamed(name);
      const { state } = controls.find(({ kind }) => kind === 'switch')!;
      await ask('device', { id, state, value: 'off' });
      // The card is fetched again, as the one from before the switching still holds the old power.
      const power = (await cardNamed(name)).controls.find(({ unit }) => unit === 'W');
      expect(power!.value, name).toBe(0);
    }
  });

  it('are seen to move although they tell nobody', async () => {
    // This goes to the gateway as a command of the app would, past the control page. The shutter
    // gives no report of its own, yet its card has to show position 100 and the picture for it.
    const command = { XC_FNC: 'SendSC', type: 'BK', address: '3C51A07E', data: 'moveDown' };
    await home.gateways.home.carryOut('/cmd', 'POST', command, null);
    const card = await cardNamed('Kitchen shutter');
    expect([card.controls[0]!.value, card.picture]).toEqual([100, 'icons/shutter/on.png']);
    expect((await model()).happenings[0]!.what).toBe('Kitchen shutter: position 100 %');
  });

  it('have their own names, also where a group or a remote control has the same number or output', async () => {
    // The player has the id 7, and so has the group below. The learned code has the address of an
    // infrared output. Matching by number or address alone would mix them up.
    const player = { mod: 'sonos', type: 'player', id: '7', address: '10.23.42.44' };
    home.gateways.home.devices.push(newDevice({ sid: '', ...player }));
    const infos = { Group: { common_type: 'grp', id: '7' }, Kitchen: player, Hifi: { type: 'CODE', address: 'IR:01' } };
    const records = Object.entries(infos).map(([name, info], index) => ({
      index: 900 + index,
      name,
      info: { sys: 'uxa', gateway: 1, ...info },
    }));
    // The new records go to the front, where a careless search would meet them first: "Group" must
    // not become the player's name, nor "Hifi" replace "Television".
    home.app.devices.unshift(...records);
    const names = (await cards()).map(({ name }) => name);
    expect([names.includes('Group'), names.includes('Kitchen'), names.includes('Television')]).toEqual([
      false,
      true,
      true,
    ]);
  });

  it('have keys to press, also those that only the app has learned', async () => {
    const { home: gateway, workshop } = home.gateways;
    // This remote control exists as a record of the app with its learned codes; no device is added
    // to the gateway for it.
    const ircodes = { codes: [{ key: 'on', code: 'A1B2' }] };
    home.app.devices.push({ index: 900, name: 'Hifi', info: { sys: 'uxa', type: 'CODE', gateway: 1, ircodes } });
    // Learning at the workshop gives a code and leaves a remote control there, which is pressed
    // below under the name that the page gives it.
    const { CODE } = (await workshop.carryOut('/cmd', 'POST', { XC_FNC: 'LearnIR' }, null)) as { CODE: string };
    // Both gateways are watched, so that a press heard by the wrong one shows up as well.
    const heard = [gateway, workshop].map(({ automation }) => vi.spyOn(automation, 'heard'));
    for (const name of ['Hifi', 'Remote control at Workshop']) {
      const { id, controls } = await cardNamed(name);
      await ask('device', { id, state: controls[0]!.state, value: 'pressed' });
    }
    // The lists are nested by gateway, then by call, then by argument: one call each, with the
    // code of its own remote control.
    expect(heard.map(({ mock }) => mock.calls)).toEqual([[['A1B2']], [[CODE]]]);
  });

  it('let phones in once their own app says so', async () => {
    const headers = { authorization: `Basic ${btoa('admin:winkhaus')}` };
    const url = 'https://10.23.42.49/api/v1/getUserInfo';
    // The same request is made twice with the same credentials, so the changed answer can come
    // from nothing but the setting in between.
    const enter = async () => {
      const { body } = await home.http({ method: 'GET', url, headers, allowRedirect: false });
      return new TextDecoder().decode(body);
    };
    expect(await enter()).toContain('api unavailable');
    await ask('device', { id: (await cardNamed('Garage door lock')).id, state: 'externalApi', value: 'true' });
    expect(await enter()).toContain('XC_SUC');
  });

  it('refuse what they can’t be', async () => {
    const { id } = await cardNamed('Office light');
    // One above the range, a word that isn't among the options, and a name that plain objects
    // inherit something under without its being a state.
    const wrong = [
      { state: 'level', value: 101 },
      { state: 'state', value: 'maybe' },
      { state: '__proto__', value: 1 },
    ];
    for (const each of wrong) expect((await ask('device', { id, ...each })).status).toBe(400);
    expect((await ask('device', { id: 'nobody', state: 'state', value: 'on' })).status).toBe(400);
  });

  it('behind clouds are set where their cloud is asked', async () => {
    // The record has no gateway; its module and id lead to a row in the simulated cloud.
    home.app.devices.push({ index: 900, name: 'Lamp', info: { sys: 'cloudservice', module: 'hue', id: 'hue-1' } });
    const { id } = await cardNamed('Lamp');
    await ask('device', { id, state: 'brightness', value: 12 });
    // Read from the cloud's row itself, as that is what the cloud answers from.
    expect(home.services.cloud.hue![0]!.states.brightness).toBe(12);
  });
});

/** Every value, or both ends of a range. */
const valuesOf = ({ options, kind, from, to }: Control): unknown[] => {
  // Where there are options, all of them are tried. Colours and texts get one sample, and the
  // remaining kinds both ends, such as 0 and 100 for a percentage.
  if (options) return options.map(({ value }) => value);
  return { colour: ['0A1B2C'], text: ['1:2'] }[kind as string] ?? [from, to];
};

// Goes through the kinds of all systems that can give the fields for one. Each kind becomes a
// device, whose controls are then set to the values from valuesOf and compared with what the
// device holds afterwards.
it('makes every kind of device tell all that it can tell', async () => {
  const { devices } = home.gateways.home;
  // Without records the device's card goes by its gateway, so that its "about" begins with "Home",
  // by which it is found below.
  home.app.devices = [];
  // Failures are gathered instead of thrown, so that one run names all kinds and states concerned.
  const untold: unknown[] = [];
  const kinds = Object.values(Systems).flatMap(({ DM }) =>
    DM.fieldsOf ? Object.keys(DM.MAP).map((kind) => ({ DM, kind })) : [],
  );
  for (const { DM, kind } of kinds) {
    // The fields of the kind come last, so they replace the type, address or number given here
    // where they have their own.
    const about = { type: DM.TYPE, address: '0012AB01', sid: '900', ...DM.fieldsOf!(kind) } as DeviceData;
    const device = newDevice(about.mod ? { ...about, id: '900' } : about);
    // Replaces the contents and keeps the array, because it is the gateway's own list.
    devices.splice(0, devices.length, device);
    const { id, controls, more } = (await cards()).find(({ about: where }) => where.startsWith('Home'))!;
    const all = [...controls, ...more];
    const { status: told = [] }: CommandStatusMap = DM.getCommandStatusMap({ sys: 'uxa', ...about });
    const names = told.map(({ ref }) => ref.value);
    // A state that the app's map can read but that has no control couldn't be tried at all, so it
    // counts as a failure too.
    if (names.some((name) => !all.some(({ state }) => state === name))) untold.push([DM.TYPE, kind, 'missing']);
    for (const control of all) {
      for (const value of valuesOf(control)) {
        const { status } = await ask('device', { id, state: control.state, value });
        // Some states are merely seen and not told. Where a name is in both, the told one wins.
        const states: StateMap = { ...device.seen, ...device.states };
        // Percentages and a partly open state may still be on their way to the value, so for these
        // a status of 200 is enough.
        const isOnItsWay = control.unit === '%' || states[control.state] === 'partly_open';
        // Compared as texts, since a control may offer "1" where the state holds the number 1.
        if (status !== 200 || !(isOnItsWay || String(states[control.state]) === String(value)))
          untold.push([DM.TYPE, kind, control.state, value, states[control.state]]);
      }
    }
  }
  expect(untold).toEqual([]);
});

it('a sensor becomes what the app’s user has taught it in as', async () => {
  const { devices } = home.gateways.cellar;
  await home.gateways.cellar.carryOut('/cmd', 'POST', { XC_FNC: 'LearnSC', type: 'FS20' }, null);
  const { address } = devices.at(-1)!.about;
  // Records point to their gateway by its index in the app, not by its key or name.
  const gateway = home.app.gateways.find(({ name }) => name === 'Cellar')!.index;
  // The gateway learned no more than an FS20 address. That it is a temperature sensor stands in
  // this record alone, and recognise has to carry it over to the device.
  home.app.devices.push({
    index: 901,
    name: 'Frost',
    info: { sys: 'uxa', type: 'FS20', data: 'temp', address, gateway },
  });
  recognise(home);
  expect(devices.at(-1)!.states).toEqual({ state: 20 });
});

it('what is taught in is the device that waits for it, or else a new one', async () => {
  const { devices } = home.gateways.home;
  const { app } = home;
  // The light's device stays behind without a record: it is the one that waits.
  const [lamp] = app.devices.splice(
    app.devices.findIndex(({ name }) => name === 'Ceiling light'),
    1,
  );
  const before = devices.length;
  // Teaches in an IT device, gives the app a record of the light with the new address, and returns
  // the level of the last device once both are matched.
  const levelOfNext = async (index: number) => {
    await home.gateways.home.carryOut('/cmd', 'POST', { XC_FNC: 'LearnSC', type: 'IT' }, null);
    const { address } = devices.at(-1)!.about;
    app.devices.push({ ...lamp!, index, info: { ...lamp!.info, address } });
    recognise(home);
    return devices.at(-1)!.states.dimmerState;
  };
  // The waiting light is at 40. The first teach-in takes that over and the count stays, as the two
  // became one. The length is read after the awaited call, so it already includes the change.
  expect([await levelOfNext(901), devices.length]).toEqual([40, before]);
  // Nobody waits any more, so the second one starts at 0 and is one device more.
  expect([await levelOfNext(902), devices.length]).toEqual([0, before + 1]);
});

it('a waiting device is taken as it stands, and only where the new one becomes it', async () => {
  const { devices } = home.gateways.home;
  const named = (name: string) => devices.filter(({ about }) => about.name === name);
  // The record gets the new device's address, so the old device loses its record and waits. Taking
  // it over must leave one device of that name, not two.
  const teachInAgain = async (name: string, request: Record<string, string>) => {
    await home.gateways.home.carryOut('/cmd', 'POST', request, null);
    home.app.devices.find((record) => record.name === name)!.info.address = devices.at(-1)!.about.address;
    recognise(home);
    return named(name).map(({ seen }) => seen);
  };
  // A position that is merely seen and not told has to survive as well.
  named('Garden shutter')[0]!.seen.position = 40;
  expect(await teachInAgain('Garden shutter', { XC_FNC: 'LearnSC', type: 'KN' })).toEqual([{ position: 40 }]);
  // Only the app knows which keys its remote control has.
  expect(await teachInAgain('Hall lamp', { XC_FNC: 'LearnFX3' })).toHaveLength(1);
});

it('a Z-Wave plug that the app has added stays as it is, and takes nothing from another one', async () => {
  const { workshop } = home.gateways;
  // Hides the file's own ask within this test: these requests go to the gateway, not to the
  // control page.
  const ask = (name: string, values = {}) => workshop.carryOut('/cmd', 'POST', { XC_FNC: name, ...values }, null);
  const nodes = (await ask('zwaveNodes')) as { id: string; name: string }[];
  expect(nodes.map(({ name }) => name)).toEqual(expect.arrayContaining(['Workshop shutter', 'Soldering iron']));
  await ask('zwaveInclude');
  await ask('zwavePoll', { nodes: ['6'] });
  const plug = workshop.devices.at(-1)!;
  // Set before recognise runs, so that values taken from the other plug would overwrite them
  // visibly.
  plug.set({ '6.0.37': 'on', '6.0.50': 7 });
  const { info } = home.app.devices.find(({ name }) => name === 'Soldering iron')!;
  // Now the app has this record alone. The soldering iron is without one and would be a likely
  // match, being of the same make-up, but the plug has its own states already.
  home.app.devices = [{ index: 901, name: 'Plug', info: { ...info, address: '6' } }];
  recognise(home);
  expect(plug.states).toMatchObject({ '6.0.37': 'on', '6.0.50': 7 });
  // The soldering iron must also not be used up by the match.
  expect(workshop.devices.map(({ about }) => about.name)).toContain('Soldering iron');
});

it('shutters and dimmers are drawn as the app shows them', async () => {
  const { cellar } = home.gateways;
  expect((await cardNamed('Workshop shutter')).picture).toBe('icons/shutter/off.png');
  const dimmer = newDevice({ type: 'FS20', data: 'dimmer', address: 'F1', sid: '', name: 'Dimmer' });
  cellar.devices.push(dimmer);
  // The command names no level, so a dimmer that was never set has to come on at its full 100.
  dimmer.command({ value: 'on' });
  expect((await cardNamed('Dimmer')).controls[0]!.value).toBe(100);
});

describe('the gateways', () => {
  const gateway = async (key: string) => (await model()).gateways.find((card) => card.key === key)!;

  it('show the light that setting them up speaks of', async () => {
    expect((await gateway('new')).led).toMatchObject({ colour: 'orange', isFlashing: false });
    // The phone has to be in the gateway's own network before the gateway can be told to join the
    // home's.
    await home.joinWifi(home.gateways.new.accessPointName, '');
    // Not awaited yet: the light flashes just while joining is under way, so the model is asked in
    // between.
    const joining = home.gateways.new.join('Home', 'home-sweet-home');
    expect((await gateway('new')).led.isFlashing).toBe(true);
    await joining;
    expect((await gateway('new')).led).toMatchObject({ colour: 'green', isFlashing: false });
    await home.gateways.new.carryOut('/cmd', 'POST', { XC_FNC: 'SendSC', type: 'RGB', data: '0102' }, null);
    expect((await gateway('new')).led.colour).toBe('blue');
  });

  it('forget their network and password by the reset button, and all else when it is held for longer', async () => {
    const { upstairs } = home.gateways;
    // Set beforehand so that its loss can be seen.
    upstairs.password = 'secret-8';
    await ask('gateway', { key: 'upstairs', name: 'reset', value: 'orange' });
    // The answer may come before the gateway has become an access point, hence the waiting. Its
    // devices must still be there: "orange" stands for the short press, "red" for the long one.
    await vi.waitFor(() => expect(upstairs.isAccessPoint).toBe(true));
    expect([upstairs.password, upstairs.devices.length > 0]).toEqual([null, true]);
    await ask('gateway', { key: 'upstairs', name: 'reset', value: 'red' });
    expect(upstairs.devices).toEqual([]);
  });

  it('can get another address, and lose their answers', async () => {
    const lamp = home.gateways.home.devices[0]!;
    const { type, address } = lamp.about;
    // Takes the address from the card at each call, so it still reaches the gateway after the
    // move. The short timeout keeps the lost answer from holding up the test.
    const switchOn = async () => {
      const body = new TextEncoder().encode(JSON.stringify({ XC_FNC: 'SendSC', type, address, data: 'on' }));
      const url = `http://${(await gateway('home')).facts[0]}/cmd`;
      return home.http({ method: 'POST', url, headers: {}, body, allowRedirect: false, timeout: 50 });
    };
    const before = (await gateway('home')).facts[0];
    await ask('gateway', { key: 'home', name: 'moved', value: true });
    expect((await gateway('home')).facts[0]).not.toBe(before);
    await expect(
      home.http({ method: 'GET', url: `http://${before}/info`, headers: {}, allowRedirect: false }),
    ).rejects.toThrow('nobody');
    expect((await switchOn()).status).toBe(200);
    // Back to off, so that the "on" at the end can come from nothing but the command whose answer
    // is lost.
    lamp.set({ switchState: 'off' });
    await ask('gateway', { key: 'home', name: 'lost', value: true });
    await expect(switchOn()).rejects.toThrow('timeout');
    // What gets lost is the answer, not the command: the caller sees a timeout although the lamp
    // has switched.
    expect(lamp.states.switchState).toBe('on');
  });

  it('have their rules and alarm switched as by another phone, unless a window is open', async () => {
    const { records, devices } = home.gateways.home;
    const door = devices.find(({ about }) => about.name === 'Garden door')!;
    const data = [{ value: 'doorState', states: ['open'] }];
    // The alarm watches the garden door by its sid and waits for "open". As it checks its
    // triggers, it can't be armed while the door stands open.
    const trigger = [{ state: { devices: [{ device: { id: door.about.sid } }], data } }];
    records.rle.set('5', { name: 'Evening', type: 'rule', active: 1 });
    records.rle.set('6', { name: 'Heating', type: 'heatingschedule', active: 1 });
    records.rle.set('9999', { name: 'Alarm', type: 'alarm', active: '0', checktriggers: '1', trigger });
    const turn = async (id: string, on: boolean) =>
      (await ask('gateway', { key: 'home', name: 'rule', value: { id, on } })).status;
    door.set({ doorState: 'open' });
    // The evening rule has no such check and may be switched at any time; the alarm is refused
    // with 400 until the door is closed.
    expect([await turn('5', false), await turn('9999', true)]).toEqual([200, 400]);
    door.set({ doorState: 'closed' });
    expect(await turn('9999', true)).toBe(200);
    // The heating schedule is left out although it is stored among the rules.
    expect((await gateway('home')).rules.map(({ label, isOn }) => [label, isOn])).toEqual([
      ['Evening', false],
      ['Alarm: absence mode', true],
    ]);
  });

  it('refuse what nobody can change', async () => {
    // Plain objects inherit both names, so a bare lookup would find something under them. They
    // have to be refused like any unknown switch or gateway.
    for (const values of [
      { key: 'home', name: 'constructor' },
      { key: 'toString', name: 'locked' },
    ])
      expect((await ask('gateway', { ...values, value: true })).status).toBe(400);
  });
});

it('has each thing to copy in a line of its own', async () => {
  const lines = (await model()).notes.flatMap((note) => note.lines);
  expect(lines).toEqual(
    expect.arrayContaining([
      { label: 'FRITZ!Box', text: '10.23.42.41' },
      { label: 'FRITZ!Box: user', text: 'home' },
      { label: 'FRITZ!Box: password', text: 'fritz-pass' },
    ]),
  );
});

it('tells in its journal what has become of rules', async () => {
  const { records, automation } = home.gateways.home;
  for (const [id, name] of [
    ['5', 'Evening'],
    ['9997', 'Alarm'],
  ])
    records.rle.set(id!, { name, active: 1, actions: [] });
  // The expected list reads backwards, since the newest entry stands first: the evening rule ran
  // before the alarm was armed, went off and was disarmed.
  automation.runRule('5');
  automation.switchRule('9997', true);
  automation.runRule('9997');
  automation.switchRule('9997', false);
  expect((await model()).happenings.map(({ what }) => what)).toEqual([
    'Rule “Alarm”: disarmed',
    'Rule “Alarm”: has gone off',
    'Rule “Alarm”: armed',
    'Rule “Evening”: has run',
  ]);
});

it('answers with news as soon as there are some', async () => {
  const { version } = (await ask('news')).told;
  // Not awaited: asked with the version that is already known, the server holds its answer until
  // something changes. The lamp set on the next line is that change, and raises the version by
  // one.
  const news = ask(`news?version=${version}`);
  home.gateways.home.devices[0]!.set({ switchState: 'on' });
  expect((await news).told.version).toBe(version + 1);
});
