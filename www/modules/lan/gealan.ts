/** The ventilation fan as the phone speaks to it, on the home's network or on the fan's own. It speaks HTTPS only. */
import { calledBack } from '../../script/core/async';
import {
  asAnything,
  asNumber,
  asText,
  asWord,
  listed,
  matching,
  optional,
  type Reader,
  recordOf,
} from '../../script/core/readers';
import { MValidator } from '../../script/core/validator';
import { asDone, LanPeer, type PeerCallback, partsOf, SECURE_PORT } from './peer';

const words = optional(asText);
const number = optional(asNumber);
const address = optional(matching(MValidator.validateIP));
/** The record of a fan is known by it. */
const mac = matching(/^([\da-f]{2}:?){5}[\da-f]{2}$/i);

/** What each read tells. Firmwares differ in what they leave out. */
const READS = {
  readName: asWord,
  readIpMac: partsOf({
    MAC: optional(mac),
    /** In the home's network. */
    STAIPAddress: address,
    STASubnetmask: words,
    STAGateway: words,
    APIPAddress: words,
    APSubnetmask: words,
    APGateway: words,
  }),
  readWlanScan: partsOf({ Net: listed(recordOf({ SSID: asWord })) }),
  readWifiSettings: partsOf({
    ConnectedAP: optional(recordOf({ ssid: words, rssi: words })),
    ConfigAP: optional(recordOf({ ssid: words })),
    CONFIGAP: optional(recordOf({ ssid: words })),
  }),
  readLED: partsOf({ Dimm: number, Timeout: number, ReverseDirection: words }),
  readCommon: partsOf({ ExtKey_Active: words }),
  /** In hundredths of a degree or of a percent. */
  readAmbientsA: partsOf({
    ...{ Temp1: number, Temp2: number, Temp3: number, Temp4: number },
    ...{ Humidity1: number, Humidity2: number },
  }),
  readStatus: partsOf({
    ...{ State: words, StateNr: number, Error: words, ErrorNr: number, NightSpeed: words },
    ...{ ReplaceFilter: words, SleepMode: words, StateNrInternal: words, StateOfHumidityNr: words },
    ...{ StateOfFreezeNr: words, UsageMode: words, NightModeState: words, LOGEntries: number },
  }),
  /** Some fans write "UPD" for "UDP". */
  readCounter: partsOf({
    ...{ Stage5RemainTime: words, NightModeRemainTime: words, UDPRemainTime: words, UPDRemainTime: words },
  }),
  readSoftware: partsOf({ SerialNr: words, SWMain: words, SWMainBoot: words, SWCom: words, SWComBoot: words }),
  readFilter2: partsOf({
    Filter: listed(
      recordOf({
        ...{ Name: words, InternalState: words, ErrorCode: words, ReplaceFilter: words },
        ...{ RemainingWarn0: words, RemainingWarn1: words, RemainingWarn5: words },
        ...{ RemainingErr0: words, RemainingErr1: words, RemainingErr5: words },
      }),
    ),
  }),
  readFan: partsOf({
    ...{ ActualRotationSpeedIN: words, TargetRotationSpeedIN: words },
    ...{ ActualRotationSpeedOUT: words, TargetRotationSpeedOUT: words },
    ...{ MinRotationSpeed: words, MaxRotationSpeed: words },
  }),
  /** Entries have no form in common. */
  readLog: asAnything,
};
const COMMANDS = [
  ...['selectSTA', 'resetWlan', 'setLedReverseDirection', 'setLedIntensity', 'setLedTimeout', 'setExtKeyActive'],
  ...['identify', 'changeName', 'setStandBy', 'setAutomatic', 'setNextLevel', 'setPreviousLevel'],
  ...['setLevel1', 'setLevel2', 'setLevel3', 'setLevel4', 'setLevel5', 'quitError', 'resetError', 'resetData'],
] as const;

type FanRead = keyof typeof READS;
export type FanOperation = FanRead | (typeof COMMANDS)[number];
/** What an operation answers: commands answer nothing. */
export type FanAnswer<O extends FanOperation> = O extends FanRead ? ReturnType<(typeof READS)[O]> : undefined;

class FanPeer {
  /** As the fan tells it. */
  _mac?: string;
  name?: string;

  constructor(
    public _ip: string,
    readonly _port?: number,
    readonly _username?: string,
    readonly _password?: string,
  ) {}

  run(operation: FanOperation, read: Reader<unknown>, values: unknown[], done: PeerCallback): void {
    const { _ip: ip, _port: port = SECURE_PORT, _username: user, _password: password } = this;
    calledBack(new LanPeer({ ip, port, user, password }).ask(operation, read, named(operation, values)), done);
  }
}
/** A password goes under its name, by which the log of requests knows what to mask. */
const named = (operation: FanOperation, values: unknown[]): unknown[] =>
  operation === 'selectSTA' ? [{ ssid: values[0], password: values[1] }] : values;

const readers: [FanOperation, Reader<unknown>][] = [
  ...(Object.entries(READS) as [FanRead, Reader<unknown>][]),
  ...COMMANDS.map((command): [FanOperation, Reader<unknown>] => [command, asDone]),
];
for (const [operation, read] of readers) {
  const operate = function (this: FanPeer, ...values: unknown[]): void {
    const done = values.pop() as PeerCallback;
    this.run(operation, read, values, done);
  };
  Object.defineProperty(FanPeer.prototype, operation, { value: operate });
}

/** Each operation is given its values, and last what takes the answer. */
export type Fan = FanPeer & {
  [O in FanOperation]: (...values: [...unknown[], PeerCallback<FanAnswer<O>>]) => void;
};
export const Fan = FanPeer as new (...address: ConstructorParameters<typeof FanPeer>) => Fan;
