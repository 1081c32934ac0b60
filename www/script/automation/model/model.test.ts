/*
 * Checks how the editors turn devices into stored entries and back again, without any gateway that
 * answers: each test adds devices to `SystemData`, writes or reads an entry, and compares it with
 * its stored form. Stored forms name a device by id, address or telegram, and a gateway by the
 * primary's number for it, which `ids` translates. Many tests go both ways, since an entry that is
 * read and saved again must neither change nor lose anything. The devices of a test often share
 * ids, addresses or codes on purpose, so that only the right distinction finds the wanted one.
 * Every test begins with two gateways and no devices.
 */
import { beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { homeConfig } from '../../../../simulator/config';
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import { GatewayIds } from '../../services/gateway-ids';
import { loadTexts } from '../../texts';
import { normalizeAddress } from './addresses';
import { type ActionItem, MDeviceCommandHelper } from './device-commands';
import { devicesFor, MSensorElements } from './elements';
import { type Offer, offersOf } from './offers';
import { type DeviceReference, deviceOf, memberOf, referenceTo, sameDevice, targetOf } from './references';
import { ActionHelper, getDefaultCommandData, getDeviceFromData, readAction, writeAction } from './rule-commands';
import { getDefaultTriggerData, getDeviceFromTrigger, hasLostGateway, readWatch, writeWatch } from './rule-triggers';
import { type DeviceState, MRulesSkeletons, type RuleEntry } from './rules';
import { MTaskSkeletons, toShown, toStored } from './tasks';
import { MRulesSensorTexts, MSensorTexts, pressName } from './texts';
import { getCommandExt, rangeOf } from './values';

/**
 * The phone's own numbers for the two gateways, in the order in which `beforeEach` saves them.
 * They stand in a device's `info.gateway`, but must not get into a stored reference.
 */
const HOME = 1;
const UPSTAIRS = 2;
/**
 * The gateway called "home" is the primary in all tests: rules and tasks are kept there.
 */
let gateway: GatewayRecord;
/** The primary knows the other gateway as 7: this phone's number for it is 2. */
let ids: GatewayIds;

beforeAll(() => loadTexts('en'));
beforeEach(() => {
  // The configuration's own devices are left out. Lookups by id or by the beginning of a code
  // would otherwise find devices that no test has added.
  SystemData.save({ ...homeConfig(['home', 'upstairs']), devices: [] });
  const [home, upstairs] = SystemData.getGateways() as [GatewayRecord, GatewayRecord];
  gateway = home;
  // Built by hand instead of being asked from a gateway. It ties the primary's "7" to the MAC
  // address of the second gateway; any other gateway is unknown to the primary.
  ids = new GatewayIds(home, [{ id: '7', mac: String(upstairs.info.mac), type: 'uxa' }]);
});

/**
 * Adds a device to the first gateway unless `info` names another, and returns the record as it was
 * stored, which later lookups are compared with.
 */
function device(info: Partial<DeviceInfo>, name = 'Device'): DeviceRecord {
  const record = { name, room: 1, info: { sys: 'uxa', gateway: HOME, ...info } };
  return SystemData.addDevice(record, true, true) as DeviceRecord;
}
/**
 * The address contains the gateway's number and the id: `dimmer()` has 0189F112,
 * `dimmer(UPSTAIRS)` has 0189F212. Both have the id 12, so a lookup by id alone cannot tell them
 * apart.
 */
const dimmer = (at = HOME, sid = '12') =>
  device({ type: 'ENOCEAN', data: 'eltako_dimmer', address: `0189F${at}${sid}`, sid, gateway: at });

describe('a reference', () => {
  // Shared by a row of the table and by one of the other devices, which differs from it in the
  // module only.
  const HUE = { sys: 'cloudservice', module: 'hue', id: '5', commands: { on: {} } };
  // The form depends on the kind of device: radio devices stand under `device`, LAN devices have a
  // bare id, groups stand under `group`, and a cloud device has its id in `data`. The gateway is
  // named only when it is not the primary, and then as "7", not as 2. A learned code goes without
  // it even there.
  it.each<[string, Partial<DeviceInfo>, DeviceReference]>([
    ['a radio device', { type: 'IT', address: 'AA', sid: '5' }, { device: { id: '5' } }],
    [
      'one on another gateway',
      { type: 'IT', address: 'AB', sid: '5', gateway: UPSTAIRS },
      { device: { id: '5', gateway: '7' } },
    ],
    ['one without an id', { type: 'IT', address: 'AC' }, { device: { sys: 'IT', address: 'AC' } }],
    ['a device on the LAN', { mod: 'hautau', type: 'fan', id: '5' }, { id: '5' }],
    [
      'a LAN device of another gateway',
      { mod: 'hautau', type: 'fan', id: '5', gateway: UPSTAIRS },
      { id: '5', gateway: '7' },
    ],
    ['a learned code', { type: 'CODE', id: '5', gateway: UPSTAIRS }, { id: '5' }],
    ['a group', { common_type: 'grp', type: 'switch', id: '5' }, { group: '5' }],
    ['a cloud device', HUE, { device: { mod: 'cloud', sys: 'hue', data: { device: '5' } } }],
  ])('names %s, and finds it among others with its id', (_what, info, reference) => {
    // All of these have the id 5 too, and differ from the wanted device in gateway, module or
    // kind.
    const others: Partial<DeviceInfo>[] = [
      { type: 'IT', address: 'X1', sid: '5' },
      { type: 'IT', address: 'X2', sid: '5', gateway: UPSTAIRS },
      { mod: 'fritz', type: 'switch', id: '5' },
      { mod: 'fritz', type: 'switch', id: '5', gateway: UPSTAIRS },
      { common_type: 'grp', type: 'dimmer', id: '5' },
      { ...HUE, module: 'nuki' },
    ];
    // Added before the others, because a reference need not be unique: the radio device X1 has the
    // same id on the same gateway as the first row's. The first match counts, here and in
    // `found[0]`.
    const wanted = device(info);
    expect(referenceTo(wanted, ids)).toEqual(reference);
    for (const other of others) device(other);
    expect(deviceOf(reference, ids)).toEqual(wanted);
    const found = SystemData.getDevices((one) => sameDevice(referenceTo(one, ids)!, reference, ids));
    expect(found[0]).toEqual(wanted);
  });

  it('is none where the primary does not know the gateway, and says when one was lost', () => {
    // Number 9 is not among the gateways that the primary knows, so there is nothing to write into
    // a reference. Null keeps it from looking like a device of the primary.
    const away = dimmer(9);
    expect(referenceTo(away, ids)).toBeNull();
    expect(getDefaultCommandData(away, ids)).toBeNull();
    // The primary has no gateway "3" any more. No device is found, as with a deleted one, and
    // `hasLostGateway` is what tells the two cases apart.
    const entry = { state: { devices: [{ device: { id: '12', gateway: '3' } }], data: [{ value: 'state' }] } };
    expect(getDeviceFromTrigger(entry, ids)).toBeUndefined();
    expect(hasLostGateway(entry, ids)).toBe(true);
  });

  it('has its own words in groups and links', () => {
    const lamp = dimmer(UPSTAIRS);
    const { address } = lamp.info;
    // A member of a group carries its type and the radio system in `sys`; the target of a link,
    // below, carries its id, and "uxa" as `sys`. Both name the address and the primary's number
    // for the gateway.
    expect(memberOf(lamp, 'dimmer', ids)).toEqual({
      device: { type: 'dimmer', sys: 'ENOCEAN', address, gateway: '7' },
    });
    expect(targetOf(lamp, ids)).toEqual({ device: { id: '12', sys: 'uxa', address, gateway: '7' } });
    // The same plug once on each gateway: the two targets may differ in `gateway` alone, and the
    // one on the primary has no such field.
    const plug = (gateway: number) => device({ mod: 'fritz', type: 'switch', id: '5', address: '11630', gateway });
    const target = { id: '5', sys: 'uxa', address: '11630' };
    expect([HOME, UPSTAIRS].map((at) => targetOf(plug(at), ids))).toEqual([target, { ...target, gateway: '7' }]);
  });
});

describe('values', () => {
  // A number whose range is text such as "1-16", the form in which tables of devices hold it;
  // `more` adds to the descriptor or replaces parts of it.
  const offer = (extMeta: string, more: object = {}): Descriptor => ({
    type: 'int',
    name: 'n',
    ref: { value: 'n', extMeta },
    ...more,
  });
  // The start is the mean of both ends, rounded half up: 1 and 16 give 8.5 and so 9, -40 and 65
  // give 12.5 and so 13, -20 and -5 give -12.5 and so -12. With `isExact` the 2.5 stays.
  it.each([
    [offer('-20-40'), 10],
    [offer('1-16'), 9],
    [offer('-40-65'), 13],
    [offer('0-5', { isExact: true }), 2.5],
    [offer('-20--5'), -12],
  ])('begin in the middle', (descriptor, expected) => expect(getCommandExt(descriptor)).toBe(expected));

  // The choice here begins with a word, so no middle can be taken of it.
  it('of a coloured light begin with "off"', () => {
    const button = device({ type: 'HM', _ver: 'k2+', data: 'ip_bsl', address: '1', sid: '1' });
    const offers = offersOf(button, 'action', { for: 'rule', gateway });
    expect(getCommandExt(offers.find(({ ref }) => ref.value === 'led1colorTo')!)).toBe('off');
  });

  it('know a range from other texts', () => {
    // In "-20--5" the first and the last minus are signs, and only the one between them parts the
    // two ends. Texts that are no range, a missing one and a list give null instead of an error.
    expect(rangeOf('-20--5')).toEqual({ min: -20, max: -5 });
    expect([rangeOf('%d'), rangeOf(undefined), rangeOf(['1-2'])]).toEqual([null, null, null]);
  });

  it('of a meter go back untouched as they were loaded, and the hysteresis in the same unit', () => {
    const meter = { type: 'ENOCEAN', data: 'eltako_fsdg14' };
    const stored = { type: 'device.status', device: meter, status: 'energy', value: '1234' };
    // 1234 is shown divided by 1000 with one decimal. Turned back, "1.2" would give 1200, so
    // `toStored` also gets the stored trigger and keeps its value when the shown one was not
    // changed. The new value 2 is converted, to "2000.0".
    expect(toShown(stored).value).toBe('1.2');
    expect(toStored({ ...toShown(stored), name: 'x' }, stored).value).toBe('1234');
    expect(toStored({ ...toShown(stored), value: 2 }, stored).value).toBe('2000.0');
    const window = {
      type: 'device.status',
      device: { type: 'ENOCEAN', data: 'd2-06-20' },
      status: 'remaining_time',
      value: 90,
    };
    // Here the factor is 60: 90 is shown as 1.5, and the hysteresis of 360 as 6. A hysteresis left
    // in the stored unit would be compared with a value of another size. Nothing is lost by
    // rounding, so the way back needs no original.
    const timed = { ...window, hysteresis: { type: '>', state: 'remaining_time', value: 360 } };
    expect(toShown(timed)).toMatchObject({ value: 1.5, hysteresis: { value: 6 } });
    expect(toStored(toShown(timed))).toEqual(timed);
  });
});

describe('what a device offers', () => {
  const names = (offers: Offer[]): string[] => offers.map(({ ref }) => ref.value);

  it('to tasks of a Kx gateway is one event for telegrams, and states only where it tells them', () => {
    // This device and the dimmer stand for the two sorts: the first only sends telegrams, while
    // the second also has states that can be asked for, and is thus the only one offered as a
    // condition.
    device({ type: 'IT', data: 'switch', address: '1A2B008.0', sid: '1' }, 'Lamp');
    dimmer();
    const [lamp, office] = MSensorElements.getTriggerDevices(gateway);
    expect(lamp!.events).toMatchObject([{ type: 'enum', ref: { value: 'state', options: ['on', 'off'] } }]);
    expect(office!.events.length).toBeGreaterThan(0);
    // `every` is also true of an empty list, which is why the length is checked before it.
    expect(office!.events.every(({ proEvent }) => proEvent)).toBe(true);
    expect(MSensorElements.getConditionDevices(gateway).map(({ name }) => name)).toEqual(['Device']);
  });

  it('is the same for the next device of its kind, whatever an editor did with it', () => {
    const meter = { type: 'ENOCEAN', data: 'eltako_fsdg14' };
    const small = device({ ...meter, address: '1', sid: '1', deviceText: 'FSR61VA-10A' });
    const large = device({ ...meter, address: '2', sid: '2', deviceText: 'fwz14-65a' });
    // The range of `power` depends on the device's text, in capitals or not, although both devices
    // share one table of their kind.
    const power = (of: DeviceRecord): unknown =>
      offersOf(of, 'trigger', { for: 'task', gateway }).find(({ ref }) => ref.value === 'power')?.ref.extMeta;
    // The small one is asked again after the large one. If the range were written into the shared
    // table, the third answer would be 0-15000.
    expect([power(small), power(large), power(small)]).toEqual(['0-3000', '0-15000', '0-3000']);
  });

  it('differs between the editors of tasks, rules and the alarm', () => {
    const commands = Object.fromEntries(['light_on', 'view_live', 'ring_bell'].map((name) => [name, {}]));
    const bell = device({ sys: 'cloudservice', module: 'doorbird', id: '1', commands });
    // For rules, `doorbird` in the exclusions leaves out only the three views, so `light_on` and
    // `ring_bell` remain. For tasks and the alarm it allows only `light_on` and `open_relay`, and
    // this device does not have the latter.
    const offered = (['task', 'rule', 'alarm'] as const).map((editor) =>
      names(offersOf(bell, 'action', { for: editor, gateway })),
    );
    expect(offered).toEqual([['light_on'], ['light_on', 'ring_bell'], ['light_on']]);
  });

  // The last column says, in the order task, rule, alarm, whether the command is offered. Rows
  // come in pairs that differ in one property, `data` or `_pre`, so the result hangs on that one
  // alone.
  it.each<[string, Partial<DeviceInfo>, string, boolean[]]>([
    ['the steps of an Elero shutter', { type: 'ER', data: 'shutter', address: '02' }, 'pulseUp', [false, false, true]],
    ['the steps of an Elero blind', { type: 'ER', data: 'blind', address: '02' }, 'pulseUp', [true, true, true]],
    ['no favourite of a plain motor', { type: 'NY', data: 'shutter', address: '1' }, 'pos', [false, false, false]],
    [
      'the favourite of a PRE motor',
      { type: 'NY', data: 'shutter', address: '1', _pre: true },
      'pos',
      [true, true, true],
    ],
  ])('has %s where its family says so', (_what, info, command, expected) => {
    const drive = device(info);
    const editors = ['task', 'rule', 'alarm'] as const;
    const offered = editors.map((editor) =>
      names(offersOf(drive, 'action', { for: editor, gateway })).includes(command),
    );
    expect(offered).toEqual(expected);
  });

  it('begins a cloud trigger with a whole number', () => {
    const states = { temperature: { type: 'float', min: -40, max: 65 }, colour: { type: 'RGB' } };
    // The mean of -40 and 65 is 12.5, and the threshold begins at 13 although the state is a
    // float. The colour has no value to compare with, and is not offered as a trigger.
    const station = device({ sys: 'cloudservice', module: 'netatmo', connection: '1', id: '1', states });
    expect(getDefaultTriggerData(station, ids)?.state).toMatchObject({ comp: { operator: '>=', value: 13 } });
    expect(names(offersOf(station, 'trigger', { for: 'rule', gateway }))).toEqual(['temperature']);
  });

  it('counts watering in minutes', () => {
    // The cloud tells the range in seconds. Divided by 60 it is 1 to 60, whose middle, 30.5, is
    // rounded to 31.
    const run = { value: { type: 'int', min: 60, max: 3600 } };
    const valve = device({ sys: 'cloudservice', module: 'gardena', id: '1', commands: { run } });
    const [offer] = offersOf(valve, 'action', { for: 'task', gateway });
    expect([offer!.ref.extMeta, getCommandExt(offer!)]).toEqual(['1-60', 31]);
    const item: ActionItem = { command: { ref: { value: 'run', ext: 90 } }, cloud: true };
    // The shown value is written into the item itself. 90 seconds are 1.5 minutes and show as 2,
    // while the stored 90 stays in the item's command.
    MDeviceCommandHelper.parseCommand(gateway, item, valve);
    expect(item.value).toBe(2);
    // The item goes along with the new value, so that an untouched 2 can give back the stored 90
    // instead of 120. A changed value is converted: 5 becomes 300.
    const stored = (value: unknown) =>
      MDeviceCommandHelper.createCommand(gateway, valve, offer, { ...item, value }).command?.ref?.ext;
    expect([stored(2), stored(5)]).toEqual([90, 300]);
  });

  it('leaves out groups, and devices that the primary does not reach', () => {
    // Gateway 9 is unknown to the primary. The dimmer upstairs is known as "7", so rules may use
    // it.
    dimmer(9);
    device({ common_type: 'grp', type: 'switch', id: '3' }, 'Group');
    const lamp = dimmer(UPSTAIRS);
    expect(devicesFor('trigger', ids)).toEqual([lamp]);
    // Tasks of the first gateway get none of the three: they are a group and devices of other
    // gateways.
    expect(MSensorElements.getActionDevices(gateway)).toEqual([]);
  });
});

describe('an entry of a rule', () => {
  it('names the gateway of a device on a secondary, in the trigger and in the action', () => {
    // Both have the id 12, so only the gateway's number separates them. A trigger carries it
    // within its device, an action beside the command, and for the device on the primary it is
    // left out of both.
    const [far, near] = [dimmer(UPSTAIRS), dimmer()];
    expect(getDefaultTriggerData(far, ids)?.state).toMatchObject({ devices: [{ device: { id: '12', gateway: '7' } }] });
    expect(getDefaultCommandData(far, ids)).toMatchObject({ gateway: '7' });
    expect(getDefaultTriggerData(near, ids)?.state?.devices).toEqual([{ device: { id: '12' } }]);
    expect(getDefaultCommandData(near, ids)).not.toHaveProperty('gateway');
    // Without regard for the number, the near dimmer would fit as well.
    expect(getDeviceFromData(getDefaultCommandData(far, ids)!, ids)).toEqual(far);
  });

  it('keeps what another phone wrote into it', () => {
    const lamp = dimmer();
    const before = { ...writeWatch(lamp, { event: 'level', operator: '>=', value: 20, hyst: 2 }, ids), note: 'x' };
    // Another app may write the id as a number and add fields. It still means the same device, so
    // its reference is kept instead of being written anew as text.
    (before.state!.devices as object[])[0] = { device: { id: 12, extra: 1 } };
    // The old entry is given as the last argument and only the watch in it is replaced. The old
    // hysteresis of 2 does not survive, because the new watch has none; the foreign `note` does.
    const after = writeWatch(lamp, { event: 'level', operator: '<=', value: 30 }, ids, before);
    expect(after).toMatchObject({ note: 'x', state: { devices: [{ device: { id: 12, extra: 1 } }] } });
    expect(readWatch(after!, lamp, ids)).toEqual({ event: 'level', operator: '<=', value: 30 });
  });

  it('holds a meter’s threshold in Wh, which only triggers show otherwise', () => {
    const meter = device({ type: 'ENOCEAN', data: 'eltako_fsdg14', address: '1', sid: '1' });
    // The editor's 2 is stored as "2000.0". A trigger is shown divided by 1000 again, while a
    // condition is shown as it was stored.
    const entry = writeWatch(meter, { event: 'energy', operator: '>=', value: 2 }, ids)!;
    expect(entry.state).toMatchObject({ data: [{ comp: { value: '2000.0' } }] });
    expect(readWatch(entry, meter, ids)?.value).toBe('2.0');
    expect(readWatch(entry, meter, ids, 'condition')?.value).toBe('2000.0');
    // A stored zero is a value like any other: it must come back as 0, and not count as missing.
    (entry.state as DeviceState).data[0]!.comp!.value = 0;
    expect(readWatch(entry, meter, ids)?.value).toBe(0);
  });

  // A telegram begins with the address, with nothing between it and what follows. 12, 12AB and the
  // empty address all begin "12ABstate=on", and the longest wins. In the second row only the empty
  // one is there, which must not fit everything; place -1 gives undefined.
  it.each([
    ['the longest address', [['12'], ['12AB'], ['']], '12ABstate=on', 1],
    ['no device without an address', [['']], '12ABstate=on', -1],
  ] as const)('finds the device of a telegram by %s', (_by, addresses, data, place) => {
    const known = addresses.map(([address]) => device({ type: 'FS20', data: 'switch', address }));
    const entry = { event: { sys: 'vantrel', data: { type: 'FS20', data } } } as const;
    expect(getDeviceFromTrigger(entry, ids)).toEqual(known[place]);
  });

  // The form in which a rule stores a telegram: its type, and its text with the address in front.
  const event = (type: string, data: string): RuleEntry => ({ event: { sys: 'vantrel', data: { type, data } } });

  it('finds a node by the beginning of its code, in which others may stand too', () => {
    const info = { type: 'ZWAVE2', instance: '0', genericType: 16, dpts: { 37: { type: 'SwitchBinary' } } };
    // The telegram is the address 3 followed directly by the event 3.0.37. Node 37 stands in the
    // text too, but not at its beginning. Node 33 does begin it, but would leave ".0.37", which is
    // no event of its.
    const [, node] = ['37', '3', '33'].map((address) => device({ ...info, address })) as DeviceRecord[];
    expect(getDeviceFromTrigger(event('ZWAVE2', '33.0.37=on'), ids)).toEqual(node);
    expect(readWatch(event('ZWAVE2', '33.0.37=on'), node!, ids)).toEqual({
      event: '3.0.37',
      operator: '=',
      value: 'on',
    });
  });

  it('of an older version names no device, where several have its code', () => {
    // The telegram has the front of this address without its dashes, and not the part that sets
    // one device apart from the next. It names no device, even though only one is here.
    device({ type: 'HM', data: 'contact', address: 'HM-Sec-SC.BidCos-RF.KEQ0012345' });
    expect(getDeviceFromTrigger(event('HM', 'HMSecSCstate=open'), ids)).toBeUndefined();
    const awning = { type: 'ER', data: 'awning', address: '02' };
    // While one awning alone has the address 02, the telegram means it.
    const near = device(awning);
    const stored = event('ER', '02mode=auto');
    expect(getDeviceFromTrigger(stored, ids)).toEqual(near);
    expect(readWatch(stored, near, ids)).toEqual({ event: 'mode', operator: '=', value: 'auto' });
    // Now a second one on the other gateway has the same address. The telegram does not say which,
    // so neither is taken, rather than the first.
    device({ ...awning, gateway: UPSTAIRS });
    expect(getDeviceFromTrigger(stored, ids)).toBeUndefined();
  });

  it('means the receiver that hears the command, of two on one remote control', () => {
    // Both receivers have the same address and the same code, and only the layer differs. The
    // command must carry it, and the way back must compare it, or both would lead to the first
    // receiver.
    const codes = ['1', '2'].map((layer) => ({ key: 'on', address: '0A1B', layer, code: '05' }));
    const receivers = codes.map((code) => device({ type: 'FX3', address: '0A1B', functions: { codes: [code] } }));
    for (const receiver of receivers)
      expect(getDeviceFromData(getDefaultCommandData(receiver, ids)!, ids)).toEqual(receiver);
  });

  it('widens the short codes of devices that were set by hand', () => {
    const lamp = device({ type: 'IT', data: 'switch', address: 'ABC', sid: '1' });
    const entry = writeWatch(lamp, { event: 'state', operator: '=', value: 'off' }, ids)!;
    // Each character of the short code becomes two: A, B, C give 0A, 0B, 0C. The address within
    // the telegram is thus not the one in the record, and the lookup must widen that one as well.
    // For "off" the code stands alone, without a word for the state.
    expect(entry).toEqual({ event: { sys: 'vantrel', data: { type: 'IT', data: '0A0B0C' } } });
    expect(readWatch(entry, lamp, ids)).toEqual({ event: 'state', operator: '=', value: 'off' });
    const on = writeWatch(lamp, { event: 'state', operator: '=', value: 'on' }, ids)!;
    expect([entry, on].map((one) => getDeviceFromTrigger(one, ids))).toEqual([lamp, lamp]);
  });

  it('reads back a command with any characters, and leaves the usual ones as they are', () => {
    // These characters have a meaning of their own in a query: unescaped, the "&" and "=" in a
    // value would make further fields, and "+" or "%41" would be read as other characters.
    const odd = { XC_FNC: 'SendSC', type: 'RS', data: 'a&b=c+d %41#', address: 'Ü&type=X' };
    const { command } = ActionHelper.cmdToGetObject(odd);
    expect(ActionHelper.getUrlQueryString(String(command))).toEqual(odd);
    // An ordinary command must come out letter for letter as shown, not escaped where that is not
    // needed.
    const led = ActionHelper.getDispatchObject(MRulesSkeletons.actions.led().data);
    expect(led).toEqual({ command: '/cmd?XC_FNC=SendSC&type=RGB&data=0103' });
  });

  it('gives a siren the numbers of its choices', () => {
    const siren = device({ type: 'HM', _ver: 'k2+', data: 'ip_siren', address: 'AB12', sid: '4' });
    // Four numbers follow the name of the command, one for each choice. Read, 12 becomes
    // INTERNALLY_ARMED and the last 0 becomes S, while the 3 stays a number. Written again they
    // must give the same text.
    const command = '/cmd?XC_FNC=SendSC&type=HM&data=triggerAlarm12,0,3,0&address=AB12';
    const chosen = readAction({ command }, siren)!;
    expect(chosen).toMatchObject({
      value: 'triggerAlarm',
      ext: [{ ext: 'INTERNALLY_ARMED' }, {}, { ext: 3 }, { ext: 'S' }],
    });
    expect(writeAction(siren, chosen, ids)).toEqual({ command });
  });
});

describe('a task', () => {
  it('stores a dimmer’s command by name and value, without the gateway’s secrets', () => {
    const lamp = dimmer();
    // Put into the gateway's record on purpose, to see that none of them is copied into what a
    // task stores.
    Object.assign(gateway.info, { password: 'p', at: 'a', _token: 't' });
    const offer = offersOf(lamp, 'action', { for: 'task', gateway }).find(({ ref }) => ref.value === 'dimTo')!;
    const element = MDeviceCommandHelper.createCommand(gateway, lamp, offer, { value: 40 });
    expect(element.command).toEqual({ ref: { value: 'dimTo', ext: 40 } });
    expect(Object.keys(element.gateway!)).not.toEqual(expect.arrayContaining(['password']));
    // The quotes in the pattern make it look for whole keys; a bare "at" would also be found
    // within "data".
    expect(JSON.stringify([element, MTaskSkeletons.trigger(gateway.info)])).not.toMatch(/"(password|at|_token)"/);
  });

  it('finds its device on a phone that has other numbers for the gateways', () => {
    const lamp = dimmer();
    // Older records may have the MAC address in small letters.
    const mac = gateway.info.mac!.toLowerCase();
    // The numbers 5 come from another phone and mean nothing on this one. The MAC address names
    // the gateway instead, compared without regard to capitals. The dimmer upstairs has the same
    // id and must not fit.
    const item = { device: { ...lamp.info, gateway: 5 }, gateway: { mac, __ovuIndex: 5 } };
    expect([dimmer(UPSTAIRS), lamp].filter(MDeviceCommandHelper.getDeviceFilter(item))).toEqual([lamp]);
  });

  it('means the television at the chosen output, of two of one model', () => {
    // Both televisions have the same codes, so the address, which is the output, has to decide
    // between them.
    const ircodes = { codes: [{ key: 'mute', code: '26005C00' }] };
    const [first, second] = ['IR:01', 'IR:02'].map((address, index) =>
      device({ type: 'CODE', address, id: String(index), ircodes }),
    ) as [DeviceRecord, DeviceRecord];
    for (const television of [first, second]) {
      const isMeant = MDeviceCommandHelper.getDeviceFilter({ device: television.info });
      expect([first, second].filter(isMeant)).toEqual([television]);
    }
    // Neither television is at this output. One with the same codes is then taken, the first in
    // the list, instead of none.
    const moved = { device: { ...second.info, address: 'IR:03' } };
    expect([first, second].find(MDeviceCommandHelper.getDeviceFilter(moved))).toEqual(first);
  });

  // The second argument is what the editor takes the device for: as a button, a Homematic address
  // ends in 01, as a switch it stays. Each type cuts in its own way: eleven digits of WR lose two
  // in front and one behind, RT and BK lose the leading 00, and MIP keeps the same text whole.
  // Numbers become text.
  it.each<[string, Partial<DeviceInfo>, string | undefined, string]>([
    ['WR', { type: 'WR', address: '12345678901' }, undefined, '34567890'],
    ['a short WR', { type: 'WR', address: '1234' }, undefined, '1234'],
    ['a Homematic key', { type: 'HM', address: '1234567A' }, 'button', '12345601'],
    ['a Homematic switch', { type: 'HM', address: '1234567A' }, 'switch', '1234567A'],
    ['an IT sensor', { type: 'IT', address: '1A2B0080E9' }, undefined, '1A2B008.0'],
    ['a shade of IN', { type: 'IN', address: '0a1b2c' }, undefined, '0a'],
    ['a switch of R2', { type: 'R2', address: '16A0E201' }, undefined, '16A0E2'],
    ['an RT shade', { type: 'RT', address: '0012AB01' }, undefined, '12AB01'],
    ['a BK shade', { type: 'BK', address: '0012AB0199' }, undefined, '12AB0199'],
    ['a drive of ER', { type: 'ER', address: '0212AB01' }, undefined, '02'],
    ['a sensor of MIP', { type: 'MIP', address: '0012AB0199' }, undefined, '0012AB0199'],
    ['a number', { type: 'SL', address: 1234 as unknown as string }, undefined, '1234'],
  ])('names the address of %s as the gateway does', (_what, info, candidate, expected) => {
    expect(normalizeAddress(info, candidate)).toBe(expected);
  });

  it('names the address of a device at a K2+ as that one does, whatever the first gateway is', () => {
    // The added gateway is not the first one, and the device names it by its index. The eleven
    // digits are then cut to the first eight, where the first gateway's way would give 34567890.
    const { index } = SystemData.addGateway('Workshop', { sys: 'uxa', hwv: 'EA' });
    expect(normalizeAddress({ type: 'WR', address: '12345678901', gateway: index })).toBe('12345678');
  });
});

describe('texts', () => {
  // The name is the key unless another one is given. Rows that do give one check which of the two
  // the text is made of.
  const offer = (value: string, ref: object = {}, name = value): Offer => ({
    type: 'enum',
    name,
    ref: { value, ...ref },
  });
  const [T, R] = [MSensorTexts, MRulesSensorTexts];
  // Each row holds a function instead of a text, because the table is built before `beforeAll` has
  // loaded the texts. Results are compared without regard to capitals. Some rows show rules that
  // are easily missed: `btn1pressLong` is the second button, since keys count from 0; "Lamp
  // (2.0.37)" loses its bracket; and `moveUp` of a socket reads "On", as there it switches instead
  // of moving.
  it.each<[string, () => string, string]>([
    ['a number with its unit', () => T.event(offer('temperature'), 21.5), '21.5 °C'],
    ['numeric text', () => T.event(offer('power'), '12'), '12 W'],
    ['motion', () => T.event(offer('state'), 'off', { type: 'ENOCEAN', data: 'eltako_motion' }), 'No motion'],
    [
      'the unit that a cloud tells',
      () => T.event({ ...offer('wind_speed', { unit: 'km/h' }), cloud: true }, 9),
      '9 km/h',
    ],
    ['the wanted temperature', () => R.channel(offer('state'), true, { type: 'HM', data: 'ip_heater' }), 'Set value'],
    ['percent, where nothing is said of a unit', () => T.event(offer('x', { extMeta: '0-255' }), 7), '7 %'],
    ['no unit, where there is none', () => T.event(offer('errorNr', { extMeta: '0-255', unit: '' }), 7), '7'],
    ['a state by its key, whatever it is called', () => T.channel(offer('contact', {}, 'Door 1'), true), 'contact'],
    ['what moves', () => R.event(offer('state'), 'motion', { type: 'ENOCEAN', data: 'eltako_motion' }), 'Motion'],
    ['keys that do not work', () => R.event(offer('keys'), 'false', { mod: 'hautau', type: 'fan' }), 'Activated'],
    ['no unit for a list of a rule', () => R.unit(offer('x', { extMeta: ['a'] })), ''],
    ['no unit for a number to choose', () => T.event(offer('locked', { options: ['0', '1'] }), '1'), '1'],
    ['a position', () => T.action(offer('moveTo', { extMeta: '0-100' }), 40).replace(/\D+/, ''), '40'],
    ['the word of a trigger', () => T.connector('on', '=', true), 'is'],
    ['a comparison', () => R.connector(20, '>=', true), 'greater than/equals'],
    ['a lock', () => R.action(offer('lock'), undefined, { type: 'ENOCEAN', data: 'eltako_switch' }), 'Priority On'],
    ['a level', () => T.action(offer('level'), 3, { mod: 'hautau', type: 'fan' }), 'Fanlevel 3'],
    ['the lowest level', () => T.action(offer('setLevel'), 0, { sys: 'gealan', type: 'fan' }), 'Set level Standby'],
    [
      'a key by its print',
      () => pressName('btn1pressLong', { type: 'HM', address: 'HmIP-KRC4' }),
      'Button 2 long press',
    ],
    ['a colour in any case', () => R.action(offer('color'), 'BLUE'), 'Color Blue'],
    ['a Z-Wave channel', () => T.channel(offer('5.0.37', {}, 'Lamp (2.0.37)'), true), 'Lamp'],
    ['a Z-Wave command', () => T.action(offer('toggle@5.0.3', {}, 'toggle')), 'Toggle'],
    ['a socket', () => T.action(offer('moveUp', {}, 'on'), undefined, { type: 'BK', data: 'switch' }), 'On'],
    ['a lamp', () => T.action(offer('moveDown', {}, 'off'), undefined, { type: 'RT', data: 'light' }), 'Off'],
    ['a heater that is switched off', () => T.action(offer('stop'), undefined, { type: 'ER', data: 'heater' }), 'Off'],
    [
      'whether a heater works by itself',
      () => R.action(offer('toggle'), undefined, { type: 'ER', data: 'heater' }),
      'Auto On/ Off',
    ],
    ['a press that comes as a telegram', () => R.event(offer('state'), 'btn2pressLong=true'), 'Button 2 long press'],
    ['what is over', () => R.event(offer('state'), 'lowbat=false'), 'Low Battery: Deactivated'],
    ['the plain state only when asked', () => T.channel(offer('switchState')), ''],
  ])('say %s', (_what, say, expected) => expect(say().toLowerCase()).toBe(expected.toLowerCase()));
});
