/** The way back to the factory state, and what only a restore writes. */
import { CODES } from '../../www/modules/gateway/wire';
import type { Run } from './family';
import type { SimulatedGateway, Values } from './gateway';
import { randomHex } from './random';
import { fail, pause } from './refusal';
import { findDevice, forgetDevices } from './standing';

/** The addresses under which devices know the gateway's radios, as the system information has them. */
export const newRadios = (): Record<string, Values> => ({
  HM: { ADR: randomHex(6) },
  WIR: { ADR: randomHex(8) },
  ENOCEAN: { baseAdr: `FF${randomHex(4)}80` },
});
export const newHomematicKey = (): Values => ({ key: randomHex(32) });

export function forgetAll(gateway: SimulatedGateway): void {
  forgetDevices(gateway);
  gateway.tasks = [];
  gateway.alarm = {};
  gateway.files.clear();
  for (const records of Object.values(gateway.records)) records.clear();
  gateway.begun.clear();
  gateway.settings = {};
  gateway.radios = newRadios();
  gateway.homematicKey = newHomematicKey();
}

/** Before it begins: the answer goes out first. */
const RESET_DELAY = 3_000;
const reset: Run = (gateway) => {
  void pause(Math.min(gateway.home.patience, RESET_DELAY)).then(() => {
    forgetAll(gateway);
    return gateway.rest();
  });
  return {};
};

/** Homematic IP devices in the form in which a gateway takes them back. The K2+ speaks in their way with classic ones too. */
const homematicIp: Run = ({ devices }) =>
  devices
    .filter(({ about }) => about.isIp && about.address.includes('HmIP'))
    .map(({ about: { address, sid, data } }) => ({ type: 'HmIP', device: address, sid, data }));

export function addHomematicIp(gateway: SimulatedGateway, { device, sid, data }: Values): unknown {
  if (gateway.devices.some(({ about }) => about.isIp && about.address === device))
    return fail(CODES.invalid, `address ${device} already exists, delete it first`);
  const about = {
    type: 'HM',
    address: String(device),
    sid: String(sid),
    data: String(data ?? ''),
    isIp: true,
    _ver: 'k2+',
  };
  gateway.add(findDevice(gateway, about));
  return about;
}

export const restoreFunctions: Record<string, Run> = {
  feepreset: reset,
  getsys: (gateway, values) =>
    values.sys === 'HmIP' ? homematicIp(gateway, values) : { not_configurable: { firmware: '02.01.07-r3' } },
  restoreadr: (gateway, { type, adr }) => {
    const { radios } = gateway;
    if (type === 'ENOCEAN') gateway.remainingBaseAdrChanges--;
    const name = type === 'WR' ? 'WIR' : String(type);
    radios[name] = name === 'ENOCEAN' ? { baseAdr: adr } : { ADR: adr };
    return {};
  },
  restoresid: (gateway, { sid }) => {
    gateway.sid = String(sid);
    return {};
  },
};
