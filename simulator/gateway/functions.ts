/** What gateways can be asked for, by path and by function name (in lower case). Device families have more of them. */
import { isAlarmRule } from '../../www/modules/gateway/records';
import { OWN_RADIO } from '../../www/modules/gateway/replies';
import { CODES, decodeCommand } from '../../www/modules/gateway/wire';
import { own } from '../../www/script/core/own';
import type { StateValue } from '../../www/script/core/records';
import { type DeviceData, isSameDevice, newDevice, type SimulatedDevice } from './device';
import { families, type Run } from './family';
import type { SimulatedGateway, Values } from './gateway';
import { randomHex } from './random';
import { fail } from './refusal';
import { addHomematicIp, restoreFunctions } from './restoring';
import { findDevice } from './standing';
import { sunOver } from './sun';
import { taskFunctions } from './tasks';
import { commandDevice, commandNamed } from './telling';
import { addressInHand, meetTrouble, teaching } from './trouble';
import { updateFirmware } from './updating';
import { timeOf } from './watching';
import { listener } from './words';

/**
 * Turns null and undefined into an empty string, so a parameter that was left out compares as
 * empty and `text(x) || fallback` moves on to the fallback.
 */
const text = (value: unknown): string => String(value ?? '');
const seconds = (): number => Math.floor(Date.now() / 1000);

const info: Run = (gateway) => {
  const { mac, hwv, name } = gateway.about;
  // `found()` is also the answer to the app's search, so both tell the same router: the gateway's
  // own address while it is an access point.
  const { GW: gw, DNS: dns, SN: sn, VID: vid } = gateway.found();
  return {
    name,
    ip: gateway.ip,
    mac,
    hwv,
    HWV: hwv,
    sn,
    vid,
    gw,
    dns,
    msv: gateway.firmware,
    sid: gateway.sid,
    server: 'remote.cloud.sim:80',
    cfg: gateway.cfg,
    rcs: gateway.settings.rcs === 1,
    mode: gateway.isInRecovery ? 0 : 1,
    time: seconds(),
    ENOCEAN: { remainingBaseAdrChanges: gateway.remainingBaseAdrChanges },
    ...(gateway.isLocked && { locked: true }),
    ...(gateway.wifi && { wifi: gateway.wifi }),
  };
};

/**
 * A wrong PIN ends the request through `fail`, so callers must check before they change anything.
 * A PIN that is missing counts as an empty one.
 */
const checkPin = (gateway: SimulatedGateway, pin: unknown): void => {
  if (text(pin) !== gateway.pin) fail(CODES.pin, 'wrong pin');
};
/**
 * Makes the answers for both "/lock" and "/unlock". The gateway lets both paths through while
 * locked, otherwise it could never be unlocked again.
 */
const lock =
  (locked: boolean): Run =>
  (gateway, { pin }) => {
    checkPin(gateway, pin);
    gateway.isLocked = locked;
    return {};
  };

/** Password, PIN and cloud access have a meaning of their own; the rest is kept as it comes. */
const configure: Run = (gateway, { pwd, utoken: _hash, apin, pin, cloud, sid, at: _at, loc, ...settings }) => {
  // A new PIN needs the old one. This stands first, so that a wrong PIN leaves the password and
  // all other settings of the same request untouched.
  if (apin !== undefined) {
    checkPin(gateway, pin);
    gateway.pin = text(apin);
  }
  // An empty password becomes null: requests then pass without an access hash, but `isAtCloud`
  // turns false as well.
  if (pwd !== undefined) gateway.password = text(pwd) || null;
  if (cloud !== undefined) gateway.hasCloudAccess = Number(cloud) === 1;
  if (sid) gateway.sid = text(sid);
  // The K2+ tells its place with two letters in front.
  Object.assign(gateway.settings, settings, loc ? { loc: `01${loc}` } : {});
  return {};
};

const connect: Run = (gateway, { ssid, pwd }) => {
  // The answer still goes out over the old network.
  setTimeout(() => void gateway.join(text(ssid), text(pwd)));
  return {};
};
/**
 * Serves "/restart" and "/reset" alike; records, settings and devices stay. Recovery mode ends at
 * once, then the gateway falls silent for the home's `patience`. The timer lets this request be
 * answered first.
 */
const restart: Run = (gateway) => {
  gateway.isInRecovery = false;
  setTimeout(() => void gateway.rest());
  return {};
};

/** LAN devices by id, with the time of their last state. */
const lanStates: Run = ({ devices }) =>
  Object.fromEntries(
    devices.filter(({ about }) => about.id).map(({ about, states, changed }) => [about.id, { ...states, _T: changed }]),
  );

/** A list begins with the first record that is kept in it. */
const all =
  (kind: keyof SimulatedGateway['records']): Run =>
  ({ records, begun }) => {
    // Notes the kind even if its records came into the map without a request. Once it is noted, a
    // list whose last record was deleted answers `{}`, while one never begun is refused with
    // `noFile`.
    if (records[kind].size) begun.add(kind);
    return begun.has(kind) ? Object.fromEntries(records[kind]) : fail(CODES.noFile, 'failed to open file');
  };

/**
 * Keys must be in lower case, because the gateway lowers the path before it looks here. Paths
 * below "/data/", "/file/" and "/secure/" are handled before and don't reach this table.
 */
const paths: Record<string, Run> = {
  '/info': info,
  '/config': configure,
  '/pwd': (gateway, { pin }) => {
    checkPin(gateway, pin);
    return {};
  },
  '/lock': lock(true),
  '/unlock': lock(false),
  '/restart': restart,
  '/reset': restart,
  '/custom/resetst': () => ({}),
  '/scan': ({ home }) => home.networks(),
  '/connect': connect,
  '/api/devices': all('dev'),
  '/api/gateways': all('gtw'),
  '/api/rules': all('rle'),
  '/api/groups': all('grp'),
  '/api/actions': all('act'),
  '/api/states': lanStates,
  '/update': updateFirmware,
};

const getSystem: Run = (gateway) => {
  // The settings are spread first in the answer, so a stored setting can't hide a live value of
  // the same name such as `SID` or `TIME`.
  const { about, radio, radios, firmware, settings, sid, started } = gateway;
  const today = new Date();
  return {
    ...settings,
    ...radios,
    HWV: about.hwv,
    FWV: firmware,
    RFM: radio,
    SID: sid,
    TIME: today.toLocaleTimeString('de-DE'),
    ststart: new Date(started).toLocaleString('de-DE'),
    astro: Object.fromEntries(Object.entries(sunOver(gateway, today)).map(([name, time]) => [name, timeOf(time)])),
  };
};

const sendRadio: Run = (gateway, { type, address, data, mode }) => {
  // The number of the gateway's own light stands before the colour: "0103".
  if (type === 'RGB') gateway.light = text(data).slice(2);
  // A receiver that learns an address answers nothing.
  if (type === 'RGB' || mode === 'learn' || type === 'SGROUP') return {};
  const command = decodeCommand(text(data));
  // Several entries may share one type and address, so the command's value decides which of them
  // is meant. With none left, the request is refused as unanswered.
  const named = gateway.devices.filter(({ about }) => about.type === type && about.address === address);
  const device = listener(named, command.value) ?? fail(CODES.noAnswer, 'device does not answer');
  return commandDevice(gateway, device, command);
};

/** Either name of the device's gateway id will do. */
const sendGeneric: Run = (gateway, { id, sid = id, data }) => {
  // Three forms end up the same: "on" becomes { cmd: "on" }, { cmd: "dim", value: 40 } is taken as
  // it is, and { cmd: { cmd: "dim", value: 40 } } loses its outer layer.
  const whole = (data as Values | undefined)?.cmd ?? data;
  // Rules wrap the command once more when they are new.
  const said = typeof whole === 'object' ? whole : typeof data === 'object' ? data : { cmd: data };
  const { cmd, value } = said as { cmd: string; value?: StateValue };
  const device = gateway.deviceBy(({ about }) => about.sid === text(sid));
  // With a value of its own, even 0, the command is passed on as name and value. Without one the
  // text still holds both and has to be decoded.
  return commandDevice(gateway, device, value === undefined ? decodeCommand(text(cmd)) : { value: cmd, ext: value });
};

/**
 * A group wins over an id. The answer waits for the command, so a refusal on the way reaches
 * whoever asked.
 */
const commandLan: Run = async (gateway, { id, group, value, ext }) => {
  await commandNamed(gateway, group === undefined ? { id } : { group }, { value: text(value), ext: ext as StateValue });
  return {};
};

/** Learning hears a device that was not there before; what it is, the app's user has said. */
const learn = teaching((gateway, values) => {
  // A family without `learn` adds no fields, and the device consists of what the request says. A
  // list makes one device per element and is answered by a list, even for a single channel.
  const learned = families.of(values.type)?.learn?.(values, gateway) ?? {};
  const replies = [learned].flat().map((fields) => takeIn(gateway, values, fields));
  return Array.isArray(learned) ? replies : replies[0];
});

/**
 * Adds one taught-in device, or renews the one that is known. The family's fields are spread last
 * and so win over type, address, data and vendor from the request.
 */
function takeIn(gateway: SimulatedGateway, { type, data, vendor, sid, address }: Values, fields: Values): Values {
  const about = {
    type: text(type),
    address: text(address) || addressInHand(gateway, type),
    ...(data ? { data: text(data) } : {}),
    ...(vendor ? { vendor: text(vendor) } : {}),
    ...fields,
  } as DeviceData;
  // Taught in again it is still the same device, and whoever names its number means it.
  const known = gateway.devices.find((device) => isSameDevice(device.about, about));
  // The family's number comes first, then the request's, then the known device's. `nextSid` stands
  // last because each call uses up a number.
  about.sid ||= text(sid) || known?.about.sid || gateway.nextSid();
  // With the same data a known device only gets its description renewed and keeps its states; with
  // other data it has to `become` another kind.
  if (!known) gateway.add(newDevice(about));
  else if (known.about.data === about.data) Object.assign(known.about, about);
  else known.become(about);
  return { ...about, virtual: false, op: 0, senderID: null };
}

const addSensor: Run = (gateway, { type, adr, sid, ...entry }) => {
  if (type === 'HmIP') return addHomematicIp(gateway, { sid, ...entry });
  meetTrouble(gateway, { type, ...entry });
  // Compares in the form in which the address is listed, so a device added in another notation is
  // still found to exist already.
  const address = families.of(type)?.listedAddress?.(text(adr)) ?? text(adr);
  const known = gateway.devices.find(({ about }) => about.type === type && about.address === address);
  if (known) return fail(CODES.invalid, `address ${address} already exists, delete it first`);
  // The gateway chooses the address by which it speaks to the device.
  const sender = entry.senderID === 'FFFFFFFF' && { senderID: `FF${randomHex(4)}80` };
  // `sender` follows `entry` to replace the placeholder address; if it is false, spreading it adds
  // nothing.
  const about = { ...entry, ...sender, type: text(type), address, sid: text(sid) || gateway.nextSid() };
  gateway.add(findDevice(gateway, about));
  return about;
};

const deleteSensor: Run = ({ devices }, { type, adr }) => {
  const alike = devices.filter(({ about }) => about.type === type);
  const deleted = alike.find(({ about }) => about.address === adr) ?? fail(CODES.invalid, 'no such device');
  // Only entries of the deleted one's type are asked, so a family can't take along devices of
  // another type.
  const goes = (device: SimulatedDevice): boolean =>
    device === deleted || !!families.of(type)?.goesWith?.(device.about, deleted.about);
  // Removes in place, since the gateway's array itself must stay the same. `alike` is a copy, and
  // each index is looked up anew because every removal shifts the rest.
  for (const device of alike.filter(goes)) devices.splice(devices.indexOf(device), 1);
  return {};
};

/** Only the alarm is switched with the PIN. */
const ruleCommand: Run = (gateway, { rule: id, command, pin }) => {
  const rule = gateway.records.rle.get(text(id)) as Values | undefined;
  // Either sign of an alarm is enough, its record or its id, so the PIN is asked for even if no
  // such record exists.
  if (rule?.type === 'alarm' || isAlarmRule(id)) checkPin(gateway, pin);
  return command === 'execute'
    ? gateway.automation.runRule(text(id))
    : gateway.automation.switchRule(text(id), command === 'activate');
};
const runAction: Run = (gateway, { action }) => {
  const scene = gateway.records.act.get(text(action)) ?? fail(CODES.invalid, 'no such action');
  // Not awaited: the answer goes out while the scene may still be running.
  void gateway.automation.perform(scene as [], `Scene ${action}`);
  return {};
};

/**
 * Writers and readers of a setting must build the key here: type "X" with address "12" gives "X
 * 12", without an address just "X".
 */
const settingKey = (type: unknown, adr: unknown): string => (adr ? `${type} ${adr}` : text(type));
/**
 * Takes 1 as number or text. A rule that doesn't exist counts as inactive.
 */
const isActive = (rule: unknown): boolean => Number((rule as Values | undefined)?.active) === 1;

const functions: Record<string, Run> = {
  ...taskFunctions,
  ...restoreFunctions,
  getsi: getSystem,
  // Remote controls are no entries: their codes come with each request.
  getstates: ({ devices }, { config, adr }) => [
    ...(adr ? [] : [{ type: 'HM', adr: OWN_RADIO, state: {} }]),
    ...devices
      .filter(({ about }) => about.type !== 'CODE' && !about.mod && (!adr || about.address === adr))
      .map((device) => device.entry(!!config)),
  ],
  getusbdevices: ({ sticks }) => [...sticks].map((type) => ({ type })),
  getpublickey: ({ about }) => ({ key: about.mac }),
  sendsc: sendRadio,
  sendgenericcmd: sendGeneric,
  refreshsc: () => ({}),
  command: commandLan,
  readstates: (gateway, { id }) => gateway.deviceBy(({ about }) => about.id === text(id)).states,
  learnsc: learn,
  addsensor: addSensor,
  delsensor: deleteSensor,
  // The setting comes in a list, with an empty object if it was never set; the Homematic IP key
  // comes bare.
  getconfig: ({ settings, homematicKey }, { type, adr, sys }) =>
    sys === 'HmIP' ? homematicKey : [settings[settingKey(type, adr)] ?? {}],
  setconfig: (gateway, { type, adr, sys, ...values }) => {
    if (sys === 'HmIP') gateway.homematicKey = values;
    else if (type === 'ER') gateway.radios.ER = { ADR: adr };
    else {
      const key = settingKey(type, adr);
      // Merges, so fields that the request doesn't name keep their values. The Homematic IP key
      // above is replaced as a whole.
      gateway.settings[key] = { ...(gateway.settings[key] as Values), ...values };
    }
    return {};
  },
  hmblindcal: (gateway, { adr, data }) => {
    // Called only for its refusal: an address without a device must not leave a calibration
    // behind.
    gateway.deviceBy(({ about }) => about.address === adr);
    gateway.settings[settingKey('hmblindcal', adr)] = { data };
    return {};
  },
  settz: ({ settings }, { data }) => {
    settings.TZ = data;
    return {};
  },
  setlocation: ({ settings }, { lat, long }) => {
    Object.assign(settings, { LAT: lat, LONG: long });
    return {};
  },
  setrfm: (gateway, { data, type }) => {
    const is433 = Number(type) === 433;
    // The first two characters and the rest are set apart. With "0099" and data "11", type 433
    // gives "0011" and any other type "1199".
    gateway.radio = is433 ? `${gateway.radio.slice(0, 2)}${data}` : `${data}${gateway.radio.slice(2)}`;
    return {};
  },
  // Reserves nothing: asked twice before a rule is posted, it names the same id.
  nextruleid: (gateway) => ({ id: gateway.nextId('rle') }),
  rulecommand: ruleCommand,
  rulestates: ({ records }, { rules }) =>
    Object.fromEntries((rules as unknown[]).map((id) => [text(id), { active: isActive(records.rle.get(text(id))) }])),
  runaction: runAction,
  disablealarmtask: () => ({}),
};

/**
 * Built-in functions win over a family's of the same name. The automation looks up its functions
 * here too, without the password and lock checks that requests pass.
 */
export const functionNamed = (name: string): Run | undefined => own(functions, name) ?? families.function(name);
/**
 * Families keep paths and function names in one record; the leading slash tells them apart. If
 * nothing is found, the gateway refuses the request as invalid.
 */
export const pathNamed = (path: string): Run | undefined => own(paths, path) ?? families.function(path);
