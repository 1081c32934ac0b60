/** What a command does, by the table of its device's kind: whether it stops a movement, and may be sent twice. */
import { NO_ANSWER } from '../../script/core/gateway';
import type { DeviceCommand, DeviceInfo } from '../../script/core/records';
import { devicemanager } from '../gateway/devicemanager';
import type { CommandStatusMap, Descriptor } from '../gateway/kit/kinds';

function describe(info: DeviceInfo, { value }: DeviceCommand): Descriptor | undefined {
  const map = devicemanager.getSystem(info)?.DM?.getCommandStatusMap(info) as CommandStatusMap | undefined;
  return map?.command?.find(({ ref }) => ref.value === value);
}

/** Some systems have another word for it, such as the "off" of Z-Wave's shutters: their tables name it "stop". */
export const isStop = (info: DeviceInfo, command: DeviceCommand): boolean =>
  /^stop(@|$)/i.test(command.value) || describe(info, command)?.name === 'stop';

/** Commands of devices that no table knows: "lightToggle", "StepUp", "stepDown". */
const RELATIVE = /toggle|step/i;

const isRelative = (info: DeviceInfo, command: DeviceCommand): boolean =>
  !!describe(info, command)?.isRelative || RELATIVE.test(command.value);

/** What hosts say when a request never left or found nobody. After a mere time-out, it may have been carried out. */
const UNSENT =
  /refused|unreach|not ?found|no address|no connection|nobody|\bE(CONNREFUSED|HOSTDOWN|NETDOWN|AI_AGAIN)\b/i;

/** Whether a failed command may be sent again on another way. "On" may; "toggle" would switch the light back. */
export function mayRepeat(info: DeviceInfo, command: DeviceCommand, error: unknown): boolean {
  if (!isRelative(info, command)) return true;
  const { code, message = '' } = Object(error) as { code?: string; message?: string };
  return code === NO_ANSWER && UNSENT.test(message);
}
