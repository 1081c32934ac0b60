/** Which devices guard the home, and what the alarm waits for. What their reports mean is in their tables of kinds. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { type Meaning, meaningOf } from '../../../modules/gateway/kit/meanings';
import { SystemData } from '../../../modules/systemdata';
import { type DeviceRecord, type GatewayRecord, isBehindCloud } from '../../core/records';
import { MDeviceGroupFactory } from '../../devices/classification/groups';
import { MKxAlarmHandler2 } from '../../services/alarm';
import type { GatewayIds } from '../../services/gateway-ids';
import { abilitiesOf } from './offers';
import { referenceTo } from './references';
import type { DeviceState, RuleEntry } from './rules';

/** A state that guards: what sets the alarm off, and what it must say before the alarm is armed. */
interface Guard {
  state: string;
  means: Meaning;
  noticed: string[];
  rest: string[];
}

function guardIn(state: Descriptor): Guard[] {
  const { value, options = [] } = state.ref;
  const noticed = options.filter((option) => meaningOf(state, option));
  const means = meaningOf(state, noticed[0]);
  if (!means) return [];
  // Who walks through the room doesn't keep the alarm from being armed.
  const rest = means === 'open' ? options.filter((option) => !noticed.includes(option)) : options;
  return [{ state: value, means, noticed, rest }];
}

/** Sirens, garages and window drives do what somebody tells them to. */
const isTold = ({ state, noticed }: Guard, commands: Descriptor[]): boolean =>
  commands
    .flatMap(({ sets = [] }) => sets)
    .some((set) => set.state === state && (set.to ?? noticed).some((value) => noticed.includes(value)));

/** The state part of an alarm trigger, still without its device; nothing for a device that doesn't guard. */
export function alarmTemplate(device: DeviceRecord, gateway: GatewayRecord): DeviceState | null {
  const { alarm, status = [], command = [] } = abilitiesOf(device.info, gateway);
  if (alarm) return (alarm as { state: DeviceState }).state;
  // A sliding door leads into the house, whether it has a motor or not.
  const isDoor = MDeviceGroupFactory.get(device) === 'door';
  const guards = status
    .flatMap(guardIn)
    .filter((guard) => (isDoor && guard.means === 'open') || !isTold(guard, command));
  if (!guards.length) return null;
  const openings = guards.filter(({ means }) => means === 'open');
  // Without a check, gateways take what sets the alarm off for an open window.
  const checked = openings.length ? openings : guards;
  return {
    devices: [],
    data: guards.map(({ state, noticed }) => ({ value: state, states: noticed })),
    check: checked.map(({ state, rest }) => ({ value: state, states: rest })),
  };
}

/** SmartGuards warn before the alarm. */
export const isSmartGuard = (device?: DeviceRecord): boolean =>
  !!device && MKxAlarmHandler2.preAlarmDevices.includes(String(device.info.data));

/** Devices of the primary's gateways that can give the alarm. */
export const MAlarmSensorElements = {
  getTriggerDevices: (ids: GatewayIds): DeviceRecord[] =>
    SystemData.getDevices(({ info }) => !isBehindCloud(info) && info.common_type !== 'grp').filter(
      (device) => referenceTo(device, ids) && alarmTemplate(device, ids.primary),
    ),
  getSmartGuardTriggerDevices: (ids: GatewayIds): DeviceRecord[] =>
    MAlarmSensorElements.getTriggerDevices(ids).filter(isSmartGuard),
};

export function newAlarmTrigger(device: DeviceRecord, ids: GatewayIds): RuleEntry | null {
  const template = alarmTemplate(device, ids.primary);
  const reference = referenceTo(device, ids);
  if (!template || !reference) return null;
  const { device: part } = reference;
  const isNamed = part && devicemanager.speechOf(device.info).isNamedInAlarm;
  const named = isNamed ? { device: { ...part, sys: device.info.type } } : reference;
  return { state: { ...template, devices: [...template.devices, named] } };
}
