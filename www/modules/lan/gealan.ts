/** The ventilation fan as the phone speaks to it, on the home's network or on the fan's own. */
import { type Answer, LanPeer, tell } from './peer';

const OPERATIONS = [
  ...['readName', 'readIpMac', 'readWlanScan', 'readWifiSettings', 'readLED', 'readCommon', 'readAmbientsA'],
  ...['readStatus', 'readCounter', 'readSoftware', 'readFilter2', 'readFan', 'readLog'],
  ...['selectSTA', 'resetWlan', 'setLedReverseDirection', 'setLedIntensity', 'setLedTimeout', 'setExtKeyActive'],
  ...['identify', 'changeName', 'setStandBy', 'setAutomatic', 'setNextLevel', 'setPreviousLevel'],
  ...['setLevel1', 'setLevel2', 'setLevel3', 'setLevel4', 'setLevel5', 'quitError', 'resetError', 'resetData'],
] as const;
export type FanOperation = (typeof OPERATIONS)[number];

/** Given the operation's values, and last what takes the answer. */
// biome-ignore lint/suspicious/noExplicitAny: each operation has a result of its own, which its caller checks.
type Operate = (...values: [...unknown[], Answer<any>]) => void;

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

  run(operation: FanOperation, values: unknown[], done: Answer): void {
    const { _ip: ip, _port: port, _username: user, _password: password } = this;
    tell(new LanPeer({ ip, port, user, password }).ask(operation, named(operation, values)), done);
  }
}
/** A password goes under its name, by which the log of requests knows what to mask. */
const named = (operation: FanOperation, values: unknown[]): unknown[] =>
  operation === 'selectSTA' ? [{ ssid: values[0], password: values[1] }] : values;

for (const operation of OPERATIONS) {
  const operate = function (this: FanPeer, ...values: unknown[]): void {
    const done = values.pop() as Answer;
    this.run(operation, values, done);
  };
  Object.defineProperty(FanPeer.prototype, operation, { value: operate });
}

export type Fan = FanPeer & Record<FanOperation, Operate>;
export const Fan = FanPeer as new (...address: ConstructorParameters<typeof FanPeer>) => Fan;
