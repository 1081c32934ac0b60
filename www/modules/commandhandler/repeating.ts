/** Whether a failed command may be sent again on another way. "On" may; "toggle" would switch the light back. */
import { NO_ANSWER } from '../../script/core/gateway';
import type { DeviceCommand, DeviceInfo } from '../../script/core/records';
import { devicemanager } from '../gateway/devicemanager';

/** Commands of devices that no table knows: "lightToggle", "StepUp", "stepDown". */
const RELATIVE = /toggle|step/i;

function isRelative(info: DeviceInfo, { value }: DeviceCommand): boolean {
  const map = devicemanager.getSystem(info)?.DM?.getCommandStatusMap(info) ?? {};
  const known = map.command?.find((command: { ref: { value: string } }) => command.ref.value === value);
  return !!known?.isRelative || RELATIVE.test(value);
}

/** What hosts say when a request never left or found nobody. After a mere time-out, it may have been carried out. */
const UNSENT =
  /refused|unreach|not ?found|no address|no connection|nobody|\bE(CONNREFUSED|HOSTDOWN|NETDOWN|AI_AGAIN)\b/i;

export function mayRepeat(info: DeviceInfo, command: DeviceCommand, error: unknown): boolean {
  if (!isRelative(info, command)) return true;
  const { code, message = '' } = Object(error) as { code?: string; message?: string };
  return code === NO_ANSWER && UNSENT.test(message);
}
