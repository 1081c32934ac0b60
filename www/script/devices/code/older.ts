/** Older text keys may all have one name. Whoever opens the settings of such a remote control gets them told apart. */
import { codesOf, withOwnName } from '../../../modules/gateway/systems/code';
import type { DeviceRecord } from '../../core/records';
import { MCodeUxaDevHandler, renameKeys } from '../../services/small';
import { MEvents } from '../../ui/events';

/** Rules and scenes follow first: while they can't, all goes on under the older name. */
export async function nameOlderKeys(device: DeviceRecord): Promise<void> {
  const codes = codesOf(device.info);
  const older = codes.filter((entry) => withOwnName(entry) !== entry);
  if (!older.length) return;
  const names = new Map(older.map((entry) => [entry.key, withOwnName(entry).key]));
  if (!(await renameKeys(device, names))) return;
  const before = structuredClone(device);
  device.info.ircodes = { ...Object(device.info.ircodes), codes: codes.map(withOwnName) };
  await new MCodeUxaDevHandler().save(device, before);
  MEvents.trigger(MEvents.IR_CODE_EDITED);
  MEvents.trigger(MEvents.DEVICE_EDITED, device.index);
}
