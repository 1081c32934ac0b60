/** For tests: a device as the app has it, and as the gateway that drives it. */
import { SystemData } from '../www/modules/systemdata';
import type { TaskElement } from '../www/modules/taskmanager';
import type { DeviceInfo, DeviceRecord, GatewayRecord, StateMap } from '../www/script/core/records';
import { newDevice, type SimulatedDevice } from './gateway/device';
import type { SimulatedGateway } from './gateway/gateway';
import type { TaskRecord } from './gateway/task-elements';
import type { Home } from './home';

export interface Known {
  device: DeviceRecord;
  gateway: GatewayRecord;
  at: SimulatedGateway;
  /** The gateway's own; it has told nothing yet. */
  simulated: SimulatedDevice;
}

/** Of a group; it is told in its own words. */
const MEMBER = { type: 'ENOCEAN', data: 'eltako_dimmer', sid: 'member' };

/** Taught in at the first gateway, unless the record names another one. Gateways know every device by the same id. */
export function deviceAt(home: Home, info: Partial<DeviceInfo>, id: string): Known {
  const isGroup = info.common_type === 'grp';
  const hasId = !!info.mod || info.type === 'CODE' || isGroup;
  const name = info.sys === 'cloudservice' ? {} : hasId ? { id } : { sid: id };
  const about = { sys: 'uxa', gateway: SystemData.getGateways()[0]!.index, ...info, ...name };
  const device = SystemData.addDevice({ name: 'Thing', room: 1, info: about }) as DeviceRecord;
  const gateway = SystemData.getGateways(({ index }) => index === about.gateway)[0]!;
  const at = home.others().find((one) => one.about.mac === gateway.info.mac)!;
  if (isGroup) at.records.grp.set(id, { devices: [{ device: { id: MEMBER.sid } }] });
  const { hwv } = at.about;
  const simulated = newDevice({ type: '', address: '', sid: '', hwv, ...(isGroup ? MEMBER : device.info) });
  at.devices.push(simulated);
  return { device, gateway, at, simulated };
}

export function reportStates({ at, simulated }: Known, states: StateMap): void {
  simulated.set(states);
  at.report(simulated);
}

export const taskOf = (triggers: TaskElement[], actions: TaskElement[] = []): TaskRecord => ({
  id: '1',
  active: '1',
  // biome-ignore lint/suspicious/noThenProperty: so the record calls it.
  root: { if: triggers, then: [{ if: [], then: actions }] },
});
