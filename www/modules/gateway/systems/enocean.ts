/** EnOcean: devices of many makers. Each table of kinds is a file of its own, so that they can grow side by side. */
import type { DeviceInfo, GatewayInfo } from '../../../script/core/records';
import { type CommandStatusMap, mapOf } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { ELTAKO_ACTUATORS } from './enocean/eltako-actuators';
import { ELTAKO_SENSORS, K2PLUS_BUTTON4 } from './enocean/eltako-sensors';
import { operations } from './enocean/operations';
import { OTHER_MAKERS } from './enocean/others';

const system = radioSystem('ENOCEAN', {
  kinds: { ...ELTAKO_ACTUATORS, ...ELTAKO_SENSORS, ...OTHER_MAKERS },
  kindBy: ['data', 'vendor'],
  speech: { takesRecords: true, testsStates: true, tellsStates: true },
  learn: { timeout: 20_000 },
});

function getCommandStatusMap(info: DeviceInfo, gateway?: Partial<GatewayInfo>): CommandStatusMap {
  const isAtK2Plus = gateway?.hwv === 'EA';
  return isAtK2Plus && info.data === 'eltako_button4' ? mapOf(K2PLUS_BUTTON4) : system.DM.getCommandStatusMap(info);
}

export const ENOCEAN = { ...system, DM: { ...system.DM, getCommandStatusMap }, ...operations };
