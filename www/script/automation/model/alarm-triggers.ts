/** Which devices guard the home, and what they tell when something is wrong. */
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { SystemData } from '../../../modules/systemdata';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import type { GatewayIds } from '../../services/gateway-ids';
import { mapOf } from './offers';
import { referenceTo } from './references';
import type { DeviceState, RuleEntry } from './rules';

/** States that only tell of trouble, and the values by which others do. */
const TROUBLES = ['alarm', 'smoke', 'water', 'motion', 'leakage', 'glassbreak', 'co', 'gas'];
const ALARMING = ['open', 'tilt', 'tilted', 'motion', 'alarm', 'wet', 'smoke', 'water', 'detected'];
const DOORS = ['open', 'tilt', 'tilted'];

const alarmingIn = ({ ref: { value, options = [] } }: Descriptor): string[] =>
  options.filter((option) => ALARMING.includes(option) || (option === 'true' && TROUBLES.includes(value)));

/** The state part of an alarm trigger, still without its device; nothing for a device that doesn't guard. */
export function alarmTemplate({ info }: DeviceRecord, gateway: GatewayRecord): DeviceState | null {
  const { alarm, status = [], command = [] } = mapOf(info, gateway);
  if (alarm) return (alarm as { state: DeviceState }).state;
  const sets = command.flatMap((one) => one.sets ?? []);
  for (const state of status) {
    const { value, options = [] } = state.ref;
    const states = alarmingIn(state);
    // What a command opens isn't opened by a burglar.
    const isCommanded = sets.some((set) => set.state === value && (set.to ?? states).some((to) => states.includes(to)));
    if (!states.length || isCommanded) continue;
    // A door that stands open keeps the alarm from being armed. Who walks through the room doesn't.
    const rest = { value, states: options.filter((option) => !states.includes(option)) };
    const isDoor = states.some((option) => DOORS.includes(option));
    return { devices: [], data: [{ value, states }], ...(isDoor && { check: [rest] }) };
  }
  return null;
}

/** Sensors of the primary's gateways that can give the alarm. */
export const guards = (ids: GatewayIds): DeviceRecord[] =>
  SystemData.getDevices(({ info }) => info.sys !== 'cloudservice' && info.common_type !== 'grp').filter(
    (device) => referenceTo(device, ids) && alarmTemplate(device, ids.primary),
  );

export function newAlarmTrigger(device: DeviceRecord, ids: GatewayIds): RuleEntry | null {
  const template = alarmTemplate(device, ids.primary);
  const reference = referenceTo(device, ids);
  if (!template || !reference) return null;
  const { device: part } = reference;
  const named = part && device.info.type === 'IW' ? { device: { ...part, sys: 'IW' } } : reference;
  return { state: { ...template, devices: [...template.devices, named] } };
}
