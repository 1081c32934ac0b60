/*
 * Runs the app's own gateway modules against a simulated home and checks both ends: what the app
 * is told, and what the simulated gateways and devices hold afterwards. Before each test a new
 * home, a host on top of it and the stored configuration are set up, and the helpers below turn
 * the app's callbacks into promises. A command goes from CommandHandler to a gateway object built
 * from the stored record, and its effect comes back separately as a message to the listeners. A
 * test that waits for such a state therefore calls listen() before it sends the command. Listeners
 * and the host are shared between tests, so they are stopped and closed after each one.
 */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { RealNetwork } from '../shell/net/real';
import type { VirtualNetwork } from '../shell/network';
import { CommandHandler } from '../www/modules/commandhandler';
import {
  Actions,
  devicemanager,
  EventListener,
  Rules,
  resolveGateway,
  SecureConnection,
  Systems,
  startGateway1901Listener,
  startGatewayEventListener,
  UXAGatewayAdmin,
} from '../www/modules/gateway';
import { PORTS } from '../www/modules/gateway/wire';
import { SystemData } from '../www/modules/systemdata';
import type { GatewayError, GatewayObject, Reply, StateMessage } from '../www/script/core/gateway';
import { MDemoHandler } from '../www/script/core/modes';
import type { DeviceRecord } from '../www/script/core/records';
import { homeConfig } from './config';
import { SimulatedDevice } from './gateway/device';
import { createHome, type Home } from './home';
import { HOME_WIFI, MOBILE_NETWORK } from './household';
import { serveGateway } from './serve';
import { installTestHost, type TestHost } from './test-host';
import { html } from './web';

let home: Home;
/**
 * The test over real sockets closes this host itself and puts another in its place, so the hook
 * after each test closes whichever is current.
 */
let host: TestHost;

beforeEach(() => {
  // With the default patience of 6000 ms, joining a network would outlast the one second for which
  // vi.waitFor polls by default.
  home = createHome({ patience: 20 });
  host = installTestHost(home);
  SystemData.save(homeConfig());
  // Commands find their gateway by the index in the device's record. Number() lets an index kept
  // as text match too, as gatewayAt compares strictly.
  CommandHandler.gatewayOf = ({ info }) => gatewayAt(Number(info.gateway));
});
afterEach(async () => {
  EventListener.stop();
  EventListener.stopPort1901();
  // A socket that is still opening closes once it is open: the next test's home wouldn't know it.
  await new Promise((resolve) => setTimeout(resolve, 20));
  host.close();
});

/**
 * Indexes count from 1: 1 is home, 2 upstairs, 3 the workshop. An index without a record fails at
 * record.info. Whatever a test sets on the result, such as a password hash or a remote address, is
 * set on that object, so such tests keep it and go on asking through it.
 */
function gatewayAt(index: number): GatewayObject {
  const record = SystemData.getGateways((gateway) => gateway.index === index)[0]!;
  const gateway = resolveGateway(record.info);
  gateway._gateway = record;
  return gateway;
}
/**
 * The first record of that name counts. The "!" only quiets the type checker: a misspelt name
 * shows up as an error at the first property read from the result.
 */
const deviceNamed = (name: string): DeviceRecord => SystemData.getDevices((device) => device.name === name)[0]!;

/**
 * Error, reply and the key of a saved record. Error and reply don't exclude each other: a
 * protected gateway gives both.
 */
type Answer = [GatewayError | null, Reply?, string?];
/**
 * A refusal resolves the promise too, as its first element, so a test has to look there and can't
 * rely on a rejection. A timeout of 0 counts as none given.
 */
const ask = (gateway: GatewayObject, target: string, params: object | null = null, timeout?: number): Promise<Answer> =>
  new Promise((resolve) =>
    gateway._executeRequest(target, params as never, timeout ? { timeout } : null, (...answer) => resolve(answer)),
  );
/**
 * Resolves with the first thing the callback gets: undefined when the command went through, and
 * the error otherwise.
 */
const execute = (name: string, value: string, ext?: number): Promise<unknown> =>
  new Promise((resolve) => CommandHandler.execute(deviceNamed(name).index, { value, ext }, false, resolve));

/** Takes states over as the app's listener does. */
function listen(): { messages: StateMessage[]; opened: unknown[] } {
  const heard = { messages: [] as StateMessage[], opened: [] as unknown[] };
  // Each listener adds one entry, "open" or the text of its error, so two entries mean that both
  // attempts are settled.
  const opened = (error?: Error): void => void heard.opened.push(error?.message ?? 'open');
  startGatewayEventListener((message, _sender, kind) => {
    if (!message) return;
    heard.messages.push(message);
    const system = devicemanager.getSystem(message.type ?? '');
    // An event carries the address inside its data, and only its own system can get it out. Other
    // messages have it in a field of their own.
    const address = kind === 'EVT' ? system?._resolveAddress?.(message.data) : message.adr;
    // Several records may share one address, and each decodes the message by its own info.
    for (const device of SystemData.findDevices('address', address)) {
      const states =
        kind === 'EVT'
          ? system?._handleUdpState?.(device.info, message)
          : devicemanager.decodeStates(device.info, message);
      // An unknown system, or one that can't decode events, leaves undefined here, which becomes
      // an empty set of states.
      CommandHandler.setStates(device, states ?? {});
    }
  }, opened);
  // This takes no callback for messages, only for the opening, which lands in the same list as the
  // other listener's.
  startGateway1901Listener(opened);
  return heard;
}

describe('commands and states', () => {
  // Each row has the device, the command, its value, the state to watch and what that becomes. The
  // blind that moves down ends at level 0, and dimming the office light to 0 comes back as the
  // word "off", not as a number.
  it.each([
    ['Floor lamp', 'on', undefined, 'switchState', 'on'],
    ['Ceiling light', 'dimTo', 30, 'dimmerState', 30],
    ['Terrace shutter', 'moveTo', 60, 'state', 60],
    ['Bedroom blind', 'moveDown', undefined, 'blindLevel', 0],
    ['Thermostat', 'tempTo', 22.5, 'state', 22.5],
    ['Office light', 'dimTo', 0, 'state', 'off'],
  ])('%s: %s comes back as a state', async (name, value, ext, state, expected) => {
    listen();
    const updates = vi.fn();
    const subscription = CommandHandler.subscribeForDevice(deviceNamed(name), updates);
    expect(await execute(name, value, ext)).toBeUndefined();
    await vi.waitFor(() => expect(updates).toHaveBeenCalledWith(state, expected));
    expect(CommandHandler.getCurrentState(`${deviceNamed(name).index}:${state}`)).toBe(expected);
    subscription.unsubscribe();
    // The same command again, now with nobody subscribed: after 20 ms, time enough for its state
    // to arrive, the number of calls must not have grown.
    await execute(name, value, ext);
    const { length } = updates.mock.calls;
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(updates).toHaveBeenCalledTimes(length);
  });

  it('reads the states of many devices with one request for each gateway, and one for its devices on the LAN', async () => {
    // The spies follow the order of home.gateways, and so do the counts at the end.
    const asked = Object.values(home.gateways).map((gateway) => vi.spyOn(gateway, 'answer'));
    const failed = vi.fn();
    // The app holds no hash of this password, so the cellar already refuses /info with 000007 and
    // gets no further request. That is the single failure expected below.
    home.gateways.cellar.password = 'secret';
    CommandHandler.getStatesForDevices(SystemData.getDevices(), failed);
    const window = deviceNamed('Office window');
    await vi.waitFor(() => expect(CommandHandler.getCurrentState(`${window.index}:contact`)).toBe('closed'));
    await vi.waitFor(() => expect(failed).toHaveBeenCalledOnce());
    expect(failed.mock.calls[0]![0].code).toBe('000007');
    // Besides, each is asked who it is, and the cellar refuses to tell.
    const reads = asked.map(({ mock }) => mock.calls.filter(([{ path }]) => path !== '/info').length);
    // The 2 is one request for the gateway's own devices and one for those on the LAN. A 0 is a
    // gateway that was asked for no states.
    expect(reads).toEqual([2, 1, 1, 0, 0]);
  });

  it('gives the states of LAN devices to those of their own gateway, as each counts from 1', async () => {
    // Both gateways get a device with the id 1, but with level 1 on the first and 2 on the second.
    // If replies were matched by id alone, the two records couldn't end up with different levels.
    const devices = [1, 2].map((gateway) => {
      const about = { type: '', address: '', sid: '', id: '1' };
      home.others()[gateway - 1]!.devices.push(new SimulatedDevice(about, { level: gateway }, () => ({})));
      return SystemData.addDevice({
        name: 'Zone',
        info: { sys: 'uxa', mod: 'alpha', id: '1', gateway },
      }) as DeviceRecord;
    });
    const levels = () => devices.map(({ index }) => CommandHandler.getCurrentState(`${index}:level`));
    CommandHandler.getStatesForDevices(devices);
    // A state that hasn't been read yet is "?", so this waits until both have arrived.
    await vi.waitFor(() => expect(levels()).not.toContain('?'));
    expect(levels()).toEqual([1, 2]);
  });

  it.each(['id', 'sid'])('knows the device of a generic command by its %s', async (name) => {
    const device = home.gateways.upstairs.devices[0]!;
    // The value is the device's sid in both runs, and only the name of the parameter changes.
    await ask(gatewayAt(2), 'SendGenericCmd', { [name]: device.about.sid, data: { cmd: 'on' } });
    expect(device.states.state).toBe('on');
  });

  it('sends nothing in demo mode, and still answers', async () => {
    const asked = vi.spyOn(home.gateways.home, 'answer');
    // The flag is shared by all tests of this file. Without the reset in "finally", a failing
    // expectation would leave the following tests sending nothing.
    MDemoHandler._isDemo = true;
    try {
      expect(await execute('Floor lamp', 'on')).toBeTruthy();
      expect((await ask(gatewayAt(1), '/info'))[0]).toBeTruthy();
      expect(asked).not.toHaveBeenCalled();
    } finally {
      MDemoHandler._isDemo = false;
    }
  });
});

it('has sticks that are plugged in by hand', async () => {
  const sticks = async () => (await ask(gatewayAt(1), 'GetUSBDevices'))[1];
  expect(await sticks()).toEqual([{ type: 'enocean' }]);
  const body = new TextEncoder().encode(JSON.stringify({ key: 'home', name: 'zigbee', value: true }));
  // Goes to the control page directly and past the app's modules, as a person at the simulator
  // would.
  await home.http({ method: 'POST', url: 'http://home.sim/gateway', headers: {}, body, allowRedirect: false });
  expect(await sticks()).toEqual([{ type: 'enocean' }, { type: 'zigbee' }]);
});

describe('gateway errors', () => {
  it('tells a locked, a protected, a silent and a missing gateway apart', async () => {
    home.gateways.home.isLocked = true;
    home.gateways.upstairs.password = 'secret-8';
    home.gateways.workshop.isSilent = true;
    const [locked, protectedOne, silent] = [gatewayAt(1), gatewayAt(2), gatewayAt(3)];

    // A locked gateway still says who it is, and that it is locked. Other requests get 01000C
    // until the right PIN has been given.
    expect((await ask(locked, '/info'))[1]).toMatchObject({ locked: true });
    expect((await ask(locked, 'setTZ', { data: '21' }))[0]!.code).toBe('01000C');
    expect((await ask(locked, '/unlock', { pin: '0000' }))[0]!.code).toBe('000003');
    expect((await ask(locked, '/unlock', { pin: '4861' }))[0]).toBeNull();

    const [error, reply] = await ask(protectedOne, '/info');
    expect([error!.code, reply!.code, reply!.error.code]).toEqual(['000007', '000007', '000007']);
    // The app keeps the hash, not the password. It is set on the object that was refused before,
    // and the same request then passes.
    protectedOne._at = UXAGatewayAdmin.K2.hash('secret-8');
    expect((await ask(protectedOne, '/info'))[0]).toBeNull();

    const start = Date.now();
    const [timeout, nothing] = await ask(silent, '/info', null, 100);
    expect([timeout!.code, nothing]).toEqual(['FFFFFF', undefined]);
    // The bound lies well above the 100 ms asked for, and shows that the timeout passed in is the
    // one that ends the wait.
    expect(Date.now() - start).toBeLessThan(1000);
    expect((await ask(resolveGateway({ sys: 'uxa', ip: '10.23.42.99' }), '/info'))[0]!.code).toBe('FFFFFF');
  });

  it('reaches a gateway through the cloud while it allows that', async () => {
    const gateway = gatewayAt(2);
    home.gateways.upstairs.password = 'secret-8';
    gateway._at = UXAGatewayAdmin.K2.hash('secret-8');
    gateway.setRemoteUrl('https://remote.cloud.sim/rapi/live/');
    gateway.executeCommandCravlon(null, { value: 'raOn' });
    expect((await ask(gateway, '/info'))[1]).toMatchObject({ name: 'Upstairs' });
    // The phone is still in the home's Wi-Fi and could reach the gateway directly. That the next
    // request fails shows that it went through the cloud.
    home.gateways.upstairs.hasCloudAccess = false;
    expect((await ask(gateway, '/info'))[0]).toBeTruthy();
  });
});

it('tells a registration that the cloud answers with a page as failed', async () => {
  home.addHost('broken.sim', () => html('<h1>Bad gateway</h1>'));
  UXAGatewayAdmin.K2.setCloudServerUrl('https://broken.sim');
  const error = await new Promise((resolve) => UXAGatewayAdmin.K2.registerAtCloudServer('key', resolve));
  expect(error).toMatchObject({ code: 'FFFFFF' });
});

describe('listeners', () => {
  it('open once, report a taken port, and drop what comes after a stop', async () => {
    // Holds the events port, so that one of the two listeners can't open while the other can.
    const taken = await home.bindDatagram(PORTS.events, 'ipv4', () => {});
    const heard = listen();
    listen();
    await vi.waitFor(() => expect(heard.opened).toHaveLength(2));
    // Either listener may settle first, hence the sorting.
    expect(heard.opened.sort()).toEqual([expect.stringContaining('1905'), 'open']);
    taken.close();

    await execute('Floor lamp', 'on');
    // Stops right after the command, when its state may still be on the way. The 20 ms give a late
    // message time to show up.
    EventListener.stopPort1901();
    await new Promise((resolve) => setTimeout(resolve, 20));
    expect(heard.messages).toEqual([]);
  });

  it('stopped while opening and started again: states arrive', async () => {
    listen();
    // Nothing is awaited since the start, so both sockets are still opening when they are stopped.
    EventListener.stop();
    EventListener.stopPort1901();
    const heard = listen();
    await vi.waitFor(() => expect(heard.opened).toEqual(['open', 'open']));
    await execute('Floor lamp', 'on');
    // Gateways may still answer the search of another test.
    await vi.waitFor(() => expect(heard.messages.filter(({ type }) => type === 'IT')).toHaveLength(1));
  });
});

describe('a new gateway', () => {
  it('is hidden from the home until it has joined its Wi-Fi, over a connection that nobody can read', async () => {
    // Empties the shared list first, so that no earlier find counts. Of the five gateways the new
    // one runs its own network and is out of reach, which leaves four to answer: just over the 3
    // asked for.
    const search = async () => {
      UXAGatewayAdmin.detectedGateways = {};
      UXAGatewayAdmin.detectGateways();
      await vi.waitFor(() => expect(Object.keys(UXAGatewayAdmin.detectedGateways).length).toBeGreaterThan(3));
      return Object.values(UXAGatewayAdmin.detectedGateways).find(({ HWV }) => HWV === 'C3');
    };
    expect(await search()).toBeUndefined();
    // The network of a new gateway is open, so the password isn't looked at.
    await home.joinWifi(home.gateways.new.accessPointName, '');
    const infos = await new Promise<Reply | undefined>((resolve) =>
      UXAGatewayAdmin.K2.getGatewayInfos('192.168.4.1', null, resolve),
    );
    expect(infos!.data).toMatchObject({ hwv: 'C3', gw: '192.168.4.1' });

    // Spied on only from here, so the bodies checked below are those of the secure connection.
    const http = vi.spyOn(home, 'http');
    const connection = new SecureConnection('192.168.4.1');
    const data = { ssid: HOME_WIFI.ssid, pwd: HOME_WIFI.password };
    const error = await new Promise((resolve) => connection.doRequest({ path: '/connect', data }, resolve));
    expect(error).toBeNull();
    expect(http.mock.calls.map(([{ body }]) => new TextDecoder().decode(body)).join()).not.toContain(
      HOME_WIFI.password,
    );
    // Once the gateway gives up its own network, the phone falls back into the home's Wi-Fi. Only
    // then can the search reach the gateways again, the new one now among them.
    await vi.waitFor(() => expect(home.gateways.new.isAccessPoint).toBe(false));
    expect(await search()).toMatchObject({ IP: '10.23.42.24' });
  });

  it('of the older kind has no secure interface and says so', async () => {
    const connection = new SecureConnection(home.gateways.cellar.ip);
    const error = await new Promise<Error>((resolve) =>
      connection.doRequest({ path: '/connect', data: {} }, (failure) => resolve(failure!)),
    );
    expect(error.message).toBe('{"code":"000001","msg":"invalid request"}');
  });
});

describe('records on the gateway', () => {
  it('keeps rules by kind, gives new ids, switches alarm rules only with the PIN and runs scenes', async () => {
    const gateway = gatewayAt(1);
    const rules = new Rules();
    // A null id asks for a new one, which comes back as the third element of the answer. A null
    // rule deletes the one with that id.
    const save = (id: string | null, rule: object | null) =>
      new Promise<Answer>((resolve) => rules.save(id, gateway, rule, (...answer) => resolve(answer)));
    expect((await save(null, { name: 'Evening', type: 'rule', active: 1 }))[2]).toBe('1');
    await save('9997', { name: 'Alarm', type: 'alarm', active: '0' });
    const read = (kind: string | null) =>
      new Promise<Reply>((resolve) => rules.getAll([gateway], kind, (errors, found) => resolve({ errors, found })));
    // What is found is grouped by the gateway's _mac and then by id. Null instead of a kind reads
    // all rules.
    expect(Object.keys((await read('alarm')).found[gateway._mac])).toEqual(['9997']);

    const arm = (pin: string) =>
      new Promise<GatewayError | null>((resolve) =>
        rules.executeRuleCommand(gateway, { rule: '9997', command: 'activate', pin }, resolve),
      );
    expect((await arm('1234'))?.code).toBe('000003');
    expect(await arm('4861')).toBeNull();
    const states = await new Promise<Reply>((resolve) =>
      rules.getRuleStatebyGw(gateway, { rules: [9997, 1] }, (_error, reply) => resolve(reply!)),
    );
    // The alarm rule was saved as inactive, so its "true" comes from arming it with the right PIN.
    // The other was active from the start.
    expect(states).toEqual({ 9997: { active: true }, 1: { active: true } });
    await save('1', null);
    expect(Object.keys((await read(null)).found[gateway._mac])).toEqual(['9997']);

    const actions = new Actions();
    const lamp = deviceNamed('Floor lamp').info;
    // An action stores whole requests as text. This is the one that switches the lamp on, built by
    // the app's own system for the device.
    const command = `/cmd?XC_FNC=SendSC&type=IT&data=${Systems.IT!._buildData(null, lamp, { value: 'on' })}&address=${lamp.address}`;
    const id = await new Promise<string>((resolve) =>
      actions.save(null, gateway, [{ command }], (_e, _r, key) => resolve(key!)),
    );
    actions.executeAction(id, gateway, () => {});
    // No listener is open here, so the simulated lamp itself is looked at instead of the app's
    // states.
    await vi.waitFor(() => expect(home.gateways.home.devices[0]!.states.switchState).toBe('on'));
  });

  it('teaches an IT device in with and without its remote control, and forgets it', async () => {
    const gateway = gatewayAt(1);
    const learned = await new Promise<Reply>((resolve) =>
      Systems.IT!.learn!(gateway, {}, (_error, reply) => resolve(reply!)),
    );
    expect(learned.address).toMatch(/^[0-9A-F]{4}008\.0$/);
    await ask(gateway, 'SendSC', { type: 'IT', data: '9B2B0090', mode: 'learn' });
    await ask(gateway, 'AddSensor', { type: 'IT', adr: '9B2B0080' });
    // The same digits as the sensor added above, written with a dot before the last one.
    const info = { sys: 'uxa', type: 'IT', data: 'switch', address: '9B2B008.0', gateway: 1 };
    const device = SystemData.addDevice({ name: 'Plug', room: 1, info }) as DeviceRecord;
    expect(await execute('Plug', 'on')).toBeUndefined();
    const error = await new Promise((resolve) =>
      SystemData.deleteDevices(({ index }) => index === device.index, false, true, false, resolve),
    );
    expect(error).toBeNull();
    // The record stays although the gateway has forgotten the device, so the command can still be
    // sent, and is refused with 010002.
    expect(SystemData.getDevice(device.index)).toBeDefined();
    expect(await execute('Plug', 'on')).toMatchObject({ code: '010002' });
  });
});

it('a phone hears of an update only in the network of the gateway, and at its address', async () => {
  const { upstairs } = home.gateways;
  const [usual, other] = upstairs.addresses;
  const events = { data: () => {}, error: () => {}, closed: () => {} };
  // A refused connection rejects, which here simply means that the phone would not hear of an
  // update.
  const hears = (ip: string): Promise<boolean> =>
    home.connectWebSocket(`ws://${ip}/`, events).then(
      () => true,
      () => false,
    );
  expect([await hears(usual), await hears(other)]).toEqual([true, false]);
  // From now on the gateway answers at its second address and no longer at its first.
  upstairs.hasMoved = true;
  expect([await hears(usual), await hears(other)]).toEqual([false, true]);
  home.phoneWifi = MOBILE_NETWORK;
  expect(await hears(other)).toBe(false);
});

it('drives the road over real HTTP and UDP', async () => {
  // Port 0 lets the system pick a free one. Its number is known only once the socket listens, and
  // the probe must be closed before others can use the port.
  const probe = createSocket('udp4').bind(0, '127.0.0.1');
  await once(probe, 'listening');
  const { port: free } = probe.address() as AddressInfo;
  await new Promise<void>((resolve) => probe.close(() => resolve()));
  const real = new RealNetwork();
  const network: VirtualNetwork = {
    owns: () => true,
    http: (request) => real.http(request),
    // The states port becomes the free one, which is also given to serveGateway, so both sides
    // agree on it. Any other port becomes 0, for the system to choose, so no fixed port has to be
    // free.
    bindDatagram: (port, family, receive) => real.bindDatagram(port === PORTS.states ? free : 0, family, receive),
    connectTcp: (to, timeout, events) => real.connectTcp(to, timeout, events),
    connectWebSocket: (url, events) => real.connectWebSocket(url, events),
  };
  host.close();
  host = installTestHost(network);
  const served = await serveGateway(home, home.gateways.home, free);
  try {
    // Must come before the command: gatewayAt builds its object from this record each time, and
    // would otherwise aim at the simulated address.
    SystemData.getGateways()[0]!.info.ip = served.address;
    const heard = listen();
    await vi.waitFor(() => expect(heard.opened).toEqual(['open', 'open']));
    expect(await execute('Floor lamp', 'on')).toBeUndefined();
    const key = `${deviceNamed('Floor lamp').index}:switchState`;
    await vi.waitFor(() => expect(CommandHandler.getCurrentState(key)).toBe('on'));
  } finally {
    await served.close();
  }
});
