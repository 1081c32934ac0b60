/** Reads the states of a list's devices anew: from their gateways, and from the clouds that some are behind. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { GatewayObject } from '../../core/gateway';
import { MDemoHandler } from '../../core/modes';
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { MCloudHandler } from '../../services/cloud';
import { ask, MGateway } from '../../services/gateway';
import { text } from '../../ui/markup';
import { MNoty } from '../../ui/noty';

const isCloudDevice = ({ info }: DeviceRecord): boolean => info.sys === 'cloudservice';
const isWinkhaus = ({ info }: DeviceRecord): boolean => info.sys === 'uxa' && info.mod === 'winkhaus';

/** Devices whose cloud is being asked, and those that it doesn't reach: their rows say so, also those drawn later. */
export type Marks = Map<number, 'asked' | 'lost'>;

export function showMark(marks: Marks, device: DeviceRecord): void {
  const mark = marks.get(device.index);
  if (mark === 'asked') CommandHandler.showSpinnerForSubscribers([device]);
  if (mark === 'lost') CommandHandler.showNoConnectionForSubscriber(device.index);
}

/** A refresh ends with its scope: answers that come later are dropped. */
export function refreshStates(devices: DeviceRecord[], scope: Scope, marks: Marks): void {
  const behindClouds = devices.filter(isCloudDevice);
  const others = devices.filter((device) => !isCloudDevice(device));
  if (!MDemoHandler.isDemo()) {
    const failed = scope.guard(() => MNoty.warning(text('t_error_getting_states')));
    CommandHandler.getStatesForDevices(others, failed);
  }
  CommandHandler.refreshSubscribers();
  CommandHandler.showSpinnerForSubscribers([...others.filter(isWinkhaus), ...behindClouds]);
  marks.clear();
  for (const { index } of behindClouds) marks.set(index, 'asked');
  if (behindClouds.length) void refreshClouds(behindClouds, scope, marks);
}

/** One cloud after another. */
async function refreshClouds(devices: DeviceRecord[], scope: Scope, marks: Marks): Promise<void> {
  for (const module of new Set(devices.map(({ info }) => info.module))) {
    const handler = new MCloudHandler(module);
    const answer = await new Promise<Parameters<typeof handler.takeStates>[1]>((resolve) =>
      handler.getModuleStates(module ?? '', (error, states) => resolve(error ? null : states)),
    );
    if (scope.ended) return;
    for (const device of devices.filter(({ info }) => info.module === module)) {
      marks.delete(device.index);
      if (handler.takeStates(device, answer)) continue;
      marks.set(device.index, 'lost');
      showMark(marks, device);
    }
  }
  CommandHandler.refreshSubscribers();
}

/** Elero drives tell nothing by themselves: each is asked by radio, which takes a while, before its gateway is read. */
export async function refreshElero(devices: DeviceRecord[], scope: Scope): Promise<void> {
  const asked = new Map<number, GatewayObject>();
  for (const { info } of devices) {
    const record = MGateway.getGatewayByIndex(info.gateway);
    const gateway = MGateway.getUXA(record);
    if (!record || !gateway) continue;
    await ask(gateway, 'refreshSC', { type: 'ER', adr: info.address });
    if (scope.ended) return;
    asked.set(record.index, gateway);
  }
  const reads = [...asked.values()].map(
    (gateway) => new Promise<void>((resolve) => gateway.getStates(CommandHandler, null, () => resolve())),
  );
  await Promise.all(reads);
}
