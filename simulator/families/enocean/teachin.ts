/** How simulated gateways get to know EnOcean devices. */
import { CODES } from '../../../www/modules/gateway/wire';
import { type DeviceData, newDevice } from '../../gateway/device';
import type { Family, Run } from '../../gateway/family';
import type { SimulatedGateway, Values } from '../../gateway/gateway';
import { randomHex } from '../../gateway/random';
import { fail } from '../../gateway/refusal';
import { addressInHand, teaching } from '../../gateway/trouble';

const text = (value: unknown): string => String(value ?? '');
const withoutChannel = (address: string): string => address.split(':')[0] ?? '';

/** Some devices are taught in by two steps: the second takes the entry of the first out, and enters it whole. */
function takeOut({ devices }: SimulatedGateway, { sid, address }: Values): DeviceData | undefined {
  const index = devices.findIndex(({ about }) => (sid ? about.sid === text(sid) : about.address === address));
  return index < 0 ? undefined : devices.splice(index, 1)[0]?.about;
}

/** An address that was scanned or typed may be known; a device that is heard has its own. */
function addressOf(gateway: SimulatedGateway, { adr, address = adr }: Values): string {
  if (!address) return addressInHand(gateway, 'ENOCEAN');
  const isKnown = gateway.devices.some(({ about }) => withoutChannel(about.address) === address);
  return isKnown ? fail(CODES.invalid, `address ${address} already exists, delete it first`) : text(address);
}

function enter(gateway: SimulatedGateway, { data, vendor }: Values, fields: Partial<DeviceData>): Values {
  const about: DeviceData = {
    type: 'ENOCEAN',
    address: '',
    sid: gateway.nextSid(),
    data: text(data),
    ...(vendor ? { vendor: text(vendor) } : {}),
    ...fields,
  };
  gateway.devices.push(newDevice(about));
  return { ...about, virtual: false, op: 0, senderID: `FF${randomHex(4)}80` };
}

/** Two channels are two entries, in their order. */
const enterBoth = (gateway: SimulatedGateway, values: Values, address: string): Values[] =>
  [0, 1].map((channel) => enter(gateway, values, { address: `${address}:${channel}` }));

/** The gateway teaches itself into an actuator. */
const teachin: Run = (gateway, values) => {
  const begun = values.sid ? takeOut(gateway, values) : undefined;
  if (begun) return enter(gateway, values, { address: begun.address, sid: begun.sid });
  const address = addressOf(gateway, values);
  return values.data === 'eltako_fms61' ? enterBoth(gateway, values, address) : enter(gateway, values, { address });
};

const commission: Run = (gateway, values) => {
  if (values.function === 'CodeChange') return { code: values.code };
  const address = addressOf(gateway, values);
  return values.data === 'opus_bridge_switch2k'
    ? enterBoth(gateway, values, address)
    : enter(gateway, values, { address });
};

/** A sender without a device: itself, and one sender for each channel of a relay. */
const add: Run = (gateway, values) => {
  const address = addressOf(gateway, values);
  return [enter(gateway, values, { address }), ...enterBoth(gateway, values, address)];
};

export const functions: Family['functions'] = {
  teachinenocean: teaching(teachin, 'ENOCEAN'),
  remotecommissioningenocean: teaching(commission, 'ENOCEAN'),
  addenocean: teaching(add, 'ENOCEAN'),
};

/** "LearnSC" hears the device's own telegram, or completes an entry. */
export const learn: Family['learn'] = (values, gateway) => {
  const begun = takeOut(gateway, values);
  const device = begun ? { address: begun.address, sid: begun.sid } : { address: addressOf(gateway, values) };
  if (values.data === 'eltako_relay2') return [{ ...device, address: `${device.address}:1` }];
  // By it the device's table knows how a gateway of this kind calls the states.
  const { hwv } = gateway.about;
  return { ...device, deviceProtocol: 'ERP1', hopCount: 0, hwv };
};
