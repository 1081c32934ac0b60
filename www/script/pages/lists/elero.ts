/** Elero drives tell nothing by themselves: each is asked by radio, which takes a while, before its gateway is read. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { GatewayObject } from '../../core/gateway';
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';
import { ask, MGateway } from '../../services/gateway';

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
    (gateway) => new Promise<void>((resolve) => CommandHandler.readGateway(gateway, null, () => resolve())),
  );
  await Promise.all(reads);
}
