/** What a teach-in can run into. It is set for a gateway's next one, by a test or on the control page. */
import { CODES } from '../../www/modules/gateway/wire';
import { type DeviceData, isSameDevice, newDevice, type SimulatedDevice } from './device';
import type { Run } from './family';
import type { SimulatedGateway, Values } from './gateway';
import { randomHex } from './random';
import { fail, pause } from './refusal';

const TROUBLES = {
  'no device answers': [CODES.noAnswer, 'device does not answer'],
  'the device is known': [CODES.invalid, ''],
  'the device’s memory is full': ['01000D', 'device memory full'],
  'the gateway is full': ['010007', 'maximum number of devices reached'],
  'another teach-in runs': [CODES.learning, 'learning process running'],
} as const;
type Trouble = keyof typeof TROUBLES;
export const troubles = Object.keys(TROUBLES) as Trouble[];

const KNOWN: Trouble = 'the device is known';

const coming = new WeakMap<SimulatedGateway, Trouble>();
/** The known device that the user tries to teach in. */
const inHand = new WeakMap<SimulatedGateway, DeviceData>();

export const comingTrouble = (gateway: SimulatedGateway): Trouble | undefined => coming.get(gateway);
export function prepareTrouble(gateway: SimulatedGateway, trouble: string | null): void {
  inHand.delete(gateway);
  if (trouble && Object.hasOwn(TROUBLES, trouble)) coming.set(gateway, trouble as Trouble);
  else coming.delete(gateway);
}

/** To be called where something is taught in. The next one goes well again; a known device only once it is deleted. */
export function meetTrouble(gateway: SimulatedGateway, values: Values): void {
  const trouble = coming.get(gateway);
  if (!trouble) return;
  const held = inHand.get(gateway);
  const isDeleted = !!held && !gateway.devices.some(({ about }) => isSameDevice(about, held));
  if (isDeleted || trouble !== KNOWN) coming.delete(gateway);
  if (isDeleted) return;
  const [code, message] = TROUBLES[trouble];
  fail(code, message || refuseKnown(gateway, values));
}

/** A function that listens for a device, which takes a while. The type is for requests that don't name theirs. */
export const teaching =
  (run: Run, type?: string): Run =>
  async (gateway, values) => {
    await pause(gateway.home.patience / 4);
    meetTrouble(gateway, { type, ...values });
    return run(gateway, values);
  };

/** The user holds a device that the gateway knows. Once its entry is deleted, the same device is heard again. */
function refuseKnown(gateway: SimulatedGateway, { type: asked, data }: Values): string {
  const { devices } = gateway;
  // Homematic IP is a way to teach in; the entries are Homematic devices, of whose kind no request tells.
  const type = asked === 'HmIP' ? 'HM' : String(asked);
  const isAlike = ({ about }: SimulatedDevice): boolean =>
    about.type === type && (type === 'HM' || (about.data ?? '') === (data ?? ''));
  if (!devices.some(isAlike)) {
    const about = { type, data: String(data ?? ''), address: randomHex(8), sid: gateway.nextSid() };
    devices.push(newDevice(about));
  }
  const { about } = devices.findLast(isAlike)!;
  inHand.set(gateway, about);
  return `address ${about.address} already exists, delete it first`;
}

/** The address of the device that the user holds. */
export function addressInHand(gateway: SimulatedGateway, type: unknown): string {
  const held = inHand.get(gateway);
  if (held?.type !== type) return randomHex(8);
  inHand.delete(gateway);
  return held!.address;
}
