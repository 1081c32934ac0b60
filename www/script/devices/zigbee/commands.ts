/** What a lamp can do, as the gateway knows it. */
import { Systems } from '../../../modules/gateway';
import type { CommandStatusMap } from '../../../modules/gateway/kit/kinds';
import type { DeviceInfo } from '../../core/records';

export function commandsOf(info: DeviceInfo): Set<string> {
  const map = Systems.ZIGBEE?.DM.getCommandStatusMap(info) as CommandStatusMap | undefined;
  return new Set(map?.command?.map(({ ref }) => ref.value));
}
