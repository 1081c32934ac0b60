/** The simulated ventilation fan, already on the home's Wi-Fi. */
import type { Family } from '../gateway/family';
import { addToLan } from '../lan';

const IP = '10.23.42.48';
const yesOrNo = (is: boolean): string => (is ? 'yes' : 'no');

/** What it tells of itself whatever happens. */
const FACTS = {
  readIpMac: {
    MAC: '5a:10:4c:0f:00:01',
    STAIPAddress: IP,
    STASubnetmask: '255.255.255.0',
    STAGateway: '10.23.42.1',
    APIPAddress: '192.168.4.1',
    APSubnetmask: '255.255.255.0',
    APGateway: '192.168.4.1',
  },
  readWlanScan: { Net: [{ SSID: 'Home' }, { SSID: 'Neighbour & Sons' }, { SSID: 'Home' }] },
  readWifiSettings: { ConnectedAP: { ssid: 'Home', rssi: -58 }, ConfigAP: { ssid: 'Home' } },
  readAmbientsA: { Temp1: 850, Temp2: 2130, Temp3: 2080, Temp4: 1120, Humidity1: 7100, Humidity2: 4600 },
  readCounter: { Stage5RemainTime: 0, NightModeRemainTime: 0, UDPRemainTime: 540 },
  readSoftware: { SerialNr: '64000017', SWMain: '1.8', SWMainBoot: '1.1', SWCom: '2.4', SWComBoot: '1.0' },
  readFan: {
    ActualRotationSpeedIN: 1180,
    TargetRotationSpeedIN: 1200,
    ActualRotationSpeedOUT: 1210,
    TargetRotationSpeedOUT: 1200,
    MinRotationSpeed: 600,
    MaxRotationSpeed: 3000,
  },
  readFilter2: {
    Filter: ['IN', 'OUT'].map((Name) => ({
      Name,
      InternalState: 'OK',
      ErrorCode: 0,
      ReplaceFilter: 'NO',
      RemainingWarn0: 2900,
      RemainingWarn1: 2100,
      RemainingWarn5: 1300,
      RemainingErr0: 4300,
      RemainingErr1: 3100,
      RemainingErr5: 1900,
    })),
  },
};

function fan() {
  const now = { name: 'Fan.local', level: 2, State: 'MANUAL', Dimm: 15, Timeout: 30, isReversed: false, hasKey: false };
  const turn = (level: number, State = level ? 'MANUAL' : 'STANDBY') => void Object.assign(now, { level, State });
  const step = (by: number) => turn(Math.min(5, Math.max(0, now.level + by)));
  const done = (): void => {};
  return {
    ...Object.fromEntries(Object.entries(FACTS).map(([name, facts]) => [name, () => facts])),
    ...Object.fromEntries([1, 2, 3, 4, 5].map((level) => [`setLevel${level}`, () => turn(level)])),
    ...Object.fromEntries(
      ['selectSTA', 'resetWlan', 'identify', 'quitError', 'resetError', 'resetData'].map((name) => [name, done]),
    ),
    setStandBy: () => turn(0),
    setAutomatic: () => turn(now.level, 'AUTOMATIC'),
    setNextLevel: () => step(1),
    setPreviousLevel: () => step(-1),
    readName: () => now.name,
    changeName: (name: string) => void Object.assign(now, { name }),
    readLED: () => ({ Dimm: now.Dimm, Timeout: now.Timeout, ReverseDirection: yesOrNo(now.isReversed) }),
    setLedReverseDirection: (isReversed: boolean) => void Object.assign(now, { isReversed }),
    setLedIntensity: (Dimm: number) => void Object.assign(now, { Dimm }),
    setLedTimeout: (Timeout: number) => void Object.assign(now, { Timeout }),
    readCommon: () => ({ ExtKey_Active: yesOrNo(now.hasKey) }),
    setExtKeyActive: (hasKey: boolean) => void Object.assign(now, { hasKey }),
    readStatus: () => ({
      State: now.State,
      StateNr: now.level,
      Error: 'NO',
      ErrorNr: 0,
      NightSpeed: 1,
      ReplaceFilter: 'NO',
      SleepMode: 'no',
      StateNrInternal: now.level,
      StateOfHumidityNr: 0,
      StateOfFreezeNr: 0,
      UsageMode: 'NORMAL',
      NightModeState: 'OFF',
      LOGEntries: 1,
    }),
    readLog: (number: number) => ({ number, text: 'started' }),
  };
}

export default {
  type: 'gealan',
  furnish: (home) => addToLan(home, 'gealan', { ip: IP, operations: fan() }),
} satisfies Family;
