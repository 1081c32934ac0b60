/**
 * The simulated ventilation fans: one that the home gateway drives, and a new one with a network of its own, which the
 * setup brings into the home's.
 */
import { CODES } from '../../www/modules/gateway/wire';
import { buildSettings } from '../../www/script/core/settings';
import type { Family } from '../gateway/family';
import type { Reaction } from '../gateway/reactions';
import { fail } from '../gateway/refusal';
import type { Home } from '../home';
import { HOME_WIFI } from '../household';
import { addToLan, lanHost } from '../lan';

interface FanData {
  /** As its owner calls it; `name` is what it has in the network. */
  title: string;
  /**
   * Ties the parts together: the key in `running`, part of the names under which state is kept,
   * and the address by which a gateway's device is matched to its fan.
   */
  ip: string;
  mac: string;
  serial: string;
  name: string;
  /** How it was sold: in no network but its own. */
  isNew?: boolean;
}

/**
 * The order matters: the gateway's "Ventilation" device takes its address from the first entry.
 */
const FANS: FanData[] = [
  { title: 'Bedroom fan', ip: '10.23.42.48', mac: '5a:10:4c:0f:00:01', serial: '64000017', name: 'fan-bedroom' },
  {
    title: 'New GEALAN fan',
    ip: '10.23.42.39',
    mac: '5a:10:4c:0f:00:02',
    serial: '64000018',
    name: 'fan-new',
    isNew: true,
  },
];
const PORT = 443;
const NOWHERE = '0.0.0.0';
const ACCESS_POINT = '192.168.4.1';
/**
 * Counts standby too, so levels run from 0 to 5.
 */
const LEVELS = 6;

const yesOrNo = (is: boolean): string => (is ? 'yes' : 'no');

const FILTERS = ['IN', 'OUT'].map((Name, index) => ({
  Name,
  InternalState: 'OK',
  ErrorCode: 0,
  ReplaceFilter: index ? 'SHOULD' : 'NO',
  RemainingWarn0: 2900,
  RemainingWarn1: 2100,
  RemainingWarn5: 1300,
  RemainingErr0: 4300,
  RemainingErr1: 3100,
  RemainingErr5: 1900,
}));
const LOG = ['started', 'level 2', 'filter checked'];

/** What the fan runs at, whoever has told it to. */
class Running {
  level = 2;
  mode = 'MANUAL';

  /**
   * Levels wrap round. Adding LEVELS first keeps the remainder from going negative: one below 0 is
   * (-1 + 6) % 6 = 5, and one above 5 is 12 % 6 = 0, which means standby.
   */
  turn(level: number): void {
    this.level = (level + LEVELS) % LEVELS;
    this.mode = this.level ? 'MANUAL' : 'STANDBY';
  }
  /**
   * A fan in standby starts at level 1, while a running one keeps its level, so automatic mode is
   * never entered at level 0.
   */
  runByItself(): void {
    this.level ||= 1;
    this.mode = 'AUTOMATIC';
  }
}

/** By address, so that gateway and phone speak to the same fan. */
const running = new Map<string, { run: Running; isAway(): boolean }>();

/**
 * STANDBY has no entry and reaches the gateway's states in lower case, as "standby".
 */
const MODES: Record<string, string> = { MANUAL: 'manu', AUTOMATIC: 'auto' };

/**
 * The fan is looked up at each command, not when the reaction is made, so it may be placed later.
 * Until one is placed at this address, commands act on `own`, which belongs to this reaction
 * alone.
 */
function reactionAt(address: string): Reaction {
  const own = new Running();
  return ({ value, ext }) => {
    const { run: fan = own, isAway } = running.get(address) ?? {};
    // Refusing comes before any change, so a fan that is away keeps its level and mode.
    if (isAway?.()) fail(CODES.noAnswer, 'device does not answer');
    // "level" takes its number from `ext`. Whatever is neither "mode", "level" nor "up" counts as
    // one step down.
    if (value === 'mode') fan.runByItself();
    else if (value === 'level') fan.turn(Number(ext));
    else fan.turn(fan.level + (value === 'up' ? 1 : -1));
    return { state: fan.level, mode: MODES[fan.mode] ?? fan.mode.toLowerCase() };
  };
}

/** Error texts of fans name no part; that is what the number is for. */
const FAULT = 'FAULT';
const FAN_UNIT = 110;

/** What it measures, and what is wrong with it, as it stands at the gateway that drives it. */
function conditionOf(home: Home, { ip }: FanData) {
  const devices = home.others().flatMap((gateway) => gateway.devices);
  const device = devices.find(({ about }) => about.mod === 'gealan' && about.address === ip);
  // A fan that no gateway drives gets these defaults and so has no fault. An error number wins
  // over the mode; mode "error" with number 0 is reported as FAN_UNIT. Measurements are told in
  // hundredths: 21.5 becomes 2150.
  const { errorNr = 0, mode, filterReplace, temperature2 = 21.5, humidity = 46, humidity2 = 71 } = device?.states ?? {};
  return {
    error: Number(errorNr) || (mode === 'error' ? FAN_UNIT : 0),
    isFilterFull: filterReplace === true,
    air: { Temp3: Number(temperature2) * 100, Humidity1: Number(humidity2) * 100, Humidity2: Number(humidity) * 100 },
    // Only a mode of "error" is put back to "manu"; spreading `false` adds nothing, so another
    // mode survives. Without a device at a gateway this does nothing.
    repair: () => device?.set({ errorNr: 0, ...(mode === 'error' && { mode: 'manu' }) }),
  };
}

/** Its operations, as the phone asks for them. */
function operationsOf(home: Home, fan: FanData, run: Running) {
  // An empty network name is what marks a fan as away, so a new one is unreachable in the home
  // until it has joined.
  const ssid = fan.isNew ? '' : HOME_WIFI.ssid;
  const now = home.keep(`fan ${fan.ip}`, { name: fan.name, ssid, isReversed: false, hasKey: false });
  const led = home.keep(`fan ${fan.ip} LED`, { Dimm: 15, Timeout: 30 });
  // A function, so that each answer reads the gateway's states as they are at that moment.
  const condition = () => conditionOf(home, fan);
  const speed = (): number => run.level * 450;
  const done = (): void => {};
  // The fan drops out of its network at once and is away while it tries. After `home.patience` it
  // takes the new name only if the home accepts network and password; otherwise it stays in none.
  // The timer is unreferenced where that is possible, so it doesn't keep Node running.
  const join = ({ ssid, password }: { ssid: string; password: string }): void => {
    now.ssid = '';
    setTimeout(() => {
      if (home.canJoin(ssid, password)) now.ssid = ssid;
    }, home.patience).unref?.();
  };
  const leave = (): void => void Object.assign(now, { ssid: '' });
  // Builds `setLevel1` to `setLevel5`, each bound to its own number; level 0 is reached through
  // `setStandBy`.
  const operations = {
    ...Object.fromEntries([1, 2, 3, 4, 5].map((level) => [`setLevel${level}`, () => run.turn(level)])),
    ...Object.fromEntries(['identify', 'quitError'].map((name) => [name, done])),
    resetError: () => void condition().repair(),
    setStandBy: () => run.turn(0),
    setAutomatic: () => run.runByItself(),
    // From level 5 this leads to standby, and `setPreviousLevel` leads from standby to level 5,
    // because `turn` wraps.
    setNextLevel: () => run.turn(run.level + 1),
    setPreviousLevel: () => run.turn(run.level - 1),
    readName: () => `${now.name}.lan`,
    changeName: (name: string) => void Object.assign(now, { name }),
    selectSTA: join,
    resetWlan: leave,
    resetData: leave,
    readIpMac: () => ({
      MAC: fan.mac,
      STAIPAddress: now.ssid ? fan.ip : NOWHERE,
      STASubnetmask: '255.255.255.0',
      STAGateway: '10.23.42.1',
      APIPAddress: ACCESS_POINT,
      APSubnetmask: '255.255.255.0',
      APGateway: ACCESS_POINT,
    }),
    readWlanScan: () => ({ Net: home.networks().map(({ ssid }) => ({ SSID: ssid })) }),
    readWifiSettings: () => ({ ConnectedAP: { ssid: now.ssid, rssi: -58 }, ConfigAP: { ssid: accessPointOf(fan) } }),
    readLED: () => ({ ...led, ReverseDirection: yesOrNo(now.isReversed) }),
    setLedReverseDirection: (isReversed: boolean) => void Object.assign(now, { isReversed }),
    setLedIntensity: (Dimm: number) => void Object.assign(led, { Dimm }),
    setLedTimeout: (Timeout: number) => void Object.assign(led, { Timeout }),
    readCommon: () => ({ ExtKey_Active: yesOrNo(now.hasKey) }),
    setExtKeyActive: (hasKey: boolean) => void Object.assign(now, { hasKey }),
    // `air` brings Temp3 and both humidities from the gateway's device; the other temperatures are
    // fixed.
    readAmbientsA: () => ({ Temp1: 850, Temp2: 1930, Temp4: 620, ...condition().air }),
    readCounter: () => ({ Stage5RemainTime: 0, NightModeRemainTime: 0, UDPRemainTime: 540 }),
    readSoftware: () => ({ SerialNr: fan.serial, SWMain: '1.8', SWMainBoot: '1.1', SWCom: '2.4', SWComBoot: '1.0' }),
    // The actual speeds lie slightly beside the target: level 2 gives 900, with 888 in and 909
    // out. `Math.sign` drops the difference at level 0, so a standing fan reads 0 throughout.
    readFan: () => ({
      ActualRotationSpeedIN: speed() - Math.sign(speed()) * 12,
      TargetRotationSpeedIN: speed(),
      ActualRotationSpeedOUT: speed() + Math.sign(speed()) * 9,
      TargetRotationSpeedOUT: speed(),
      MinRotationSpeed: 450,
      MaxRotationSpeed: 2250,
    }),
    readFilter2: () => ({ Filter: FILTERS }),
    // A fault hides the running mode in `State`, but the level is still told as it is.
    readStatus() {
      const { error, isFilterFull } = condition();
      return {
        State: error ? 'ERROR' : run.mode,
        StateNr: run.level,
        Error: error ? FAULT : 'NO',
        ErrorNr: error,
        NightSpeed: 1,
        ReplaceFilter: yesOrNo(isFilterFull),
        SleepMode: 'no',
        StateNrInternal: run.level,
        StateOfHumidityNr: 0,
        StateOfFreezeNr: 0,
        UsageMode: 'NORMAL',
        NightModeState: 'OFF',
        LOGEntries: LOG.length,
      };
    },
    readLog: (number: number) => ({ number, text: LOG[number] }),
  };
  return { operations, isAway: () => !now.ssid };
}

/**
 * Uses the last six digits of the MAC address: "5a:10:4c:0f:00:02" gives "GEALAN_AP_0F0002".
 */
const accessPointOf = ({ mac }: FanData): string => `GEALAN_AP_${mac.replaceAll(':', '').slice(-6).toUpperCase()}`;

/**
 * One `Running` goes both to the operations and into `running`, which is how a level set by the
 * phone shows at the gateway and the other way round.
 */
function place(home: Home, fan: FanData): void {
  const run = home.keep(`fan ${fan.ip} runs`, new Running());
  if (fan.isNew) run.turn(0);
  const { operations, isAway } = operationsOf(home, fan, run);
  running.set(fan.ip, { run, isAway });
  addToLan(home, 'gealan', { name: fan.title, ip: fan.ip, port: PORT, operations, isAway });
  // The serial number is filled up to ten digits, "64000018" to "0064000018". The result opens the
  // fan's own network and also serves as its login there, with an empty user name.
  const password = `${buildSettings.fan.passwordPrefix}${fan.serial.padStart(10, '0')}`;
  home.accessPoints.push({
    ssid: accessPointOf(fan),
    password,
    about: [
      { label: `${fan.title}: network`, text: accessPointOf(fan) },
      { label: `${fan.title}: serial number`, text: fan.serial },
    ],
    answer: lanHost('gealan', { port: PORT, operations, login: `:${password}` }),
  });
}

export default {
  type: 'gealan',
  devices: [
    {
      name: 'Ventilation',
      room: 'bedroom',
      info: { mod: 'gealan', type: 'fan', id: 'fan1', address: FANS[0]!.ip, mac: '5A104C0F0001', common_type: 'dev' },
      states: { state: 2, mode: 'manu', temperature2: 21.5, humidity: 46, humidity2: 71 },
    },
  ],
  reaction: ({ address }) => reactionAt(address),
  furnish: (home) => {
    for (const fan of FANS) place(home, fan);
  },
} satisfies Family;
