/** EnOcean: devices of many makers. Each table of kinds is a file of its own, so that they can grow side by side. */
import { own } from '../../../script/core/own';
import type { DeviceInfo, GatewayInfo } from '../../../script/core/records';
import { firstEight } from '../kit/addresses';
import { type CommandStatusMap, commandMapOf } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { ELTAKO_ACTUATORS } from './enocean/eltako-actuators';
import { ELTAKO_SENSORS, K2PLUS_BUTTON4 } from './enocean/eltako-sensors';
import { operations } from './enocean/operations';
import { OTHER_MAKERS } from './enocean/others';

/** The address of these ends with the channel: "0180AB12:2". */
const hasChannels = ({ data = '' }: Partial<DeviceInfo>, address: string): boolean =>
  ['eltako_relay2', 'eltako_fms61'].includes(data) || (data === 'opus_bridge_switch2k' && address.includes(':'));

/** Meters of one kind are built for different loads: up to so many watts, by the product's name. */
const METERS: Record<string, string> = { 'FWZ14-65A': '0-15000', 'FWZ12-65A': '0-15000', 'FSR61VA-10A': '0-3000' };

const system = radioSystem('ENOCEAN', {
  kinds: { ...ELTAKO_ACTUATORS, ...ELTAKO_SENSORS, ...OTHER_MAKERS },
  kindBy: ['data', 'vendor'],
  speech: {
    takesRecords: true,
    testsStates: true,
    tellsStates: true,
    storedAddress: (address, { info }) => (hasChannels(info, address) ? address : firstEight(address)),
    rangeOf: (state, { deviceText }) =>
      state === 'power' ? own(METERS, String(deviceText ?? '').toUpperCase()) : undefined,
  },
  learn: { timeout: 20_000 },
});

function getCommandStatusMap(info: DeviceInfo, gateway?: Partial<GatewayInfo>): CommandStatusMap {
  const isAtK2Plus = gateway?.hwv === 'EA';
  return isAtK2Plus && info.data === 'eltako_button4'
    ? commandMapOf(K2PLUS_BUTTON4)
    : system.DM.getCommandStatusMap(info);
}

export const ENOCEAN = { ...system, DM: { ...system.DM, getCommandStatusMap }, ...operations };
