/**
 * A device that is taught in again, on this phone or another, has a new id at its gateway, and by the old one nobody
 * reaches it. It may have become another model, too.
 */
import { SystemData } from '../../../modules/systemdata';
import { devicesMeant, isSame } from '../../../modules/systemdata/identity';
import type { DeviceInfo, DeviceRecord, GatewayRecord } from '../../core/records';
import { MEvents } from '../../ui/events';
import { deviceRecordOf, type GatewayDevice } from './records';

/** Of several addresses only the device's own belongs to its id. */
const ownersOf = (type: unknown, address: unknown, gateway: unknown): DeviceRecord[] =>
  devicesMeant({ type: String(type), adr: String(address ?? '') }, [{ index: Number(gateway) }]).filter(({ info }) =>
    isSame(info.address, address),
  );

/** The star and its place: the user's own, whatever the device turns out to be. */
export const marksOf = ({ _isFav, _favOrder }: DeviceInfo): Partial<DeviceInfo> => ({
  ...(_isFav !== undefined && { _isFav }),
  ...(_favOrder !== undefined && { _favOrder }),
});

function renew(record: DeviceRecord, { sid, senderID }: Partial<DeviceInfo>, model?: DeviceInfo | null): void {
  const info = model ? { ...model, ...marksOf(record.info) } : record.info;
  SystemData.saveDevice({ ...record, info: { ...info, sid, ...(senderID ? { senderID } : {}) } });
  if (model) SystemData.dropStates?.(record.index);
  MEvents.trigger(MEvents.DEVICE_EDITED, record.index);
}

/** Whether a record now stands for another model, so that its row is another one. */
export function renewFromList(entries: GatewayDevice[], { index }: GatewayRecord): boolean {
  const nameOf = (adr: unknown, sid: unknown): string => `${adr} ${sid}`.toLowerCase();
  const listed = new Set(entries.map(({ adr, sid }) => nameOf(adr, sid)));
  let isOther = false;
  for (const entry of entries) {
    const { type, adr, sid, data, senderID } = entry;
    if (!sid) continue;
    for (const record of ownersOf(type, adr, index).filter(({ info }) => !listed.has(nameOf(adr, info.sid)))) {
      const model = data && !isSame(data, record.info.data) ? deviceRecordOf(entry, index)?.info : null;
      renew(record, { sid, senderID }, model);
      isOther ||= !!model;
    }
  }
  return isOther;
}

/** For a teach-in that finds the device among those of the app. */
export function renewFromTeachIn(taught: DeviceInfo): void {
  const { type, address, gateway, sid, data } = taught;
  if (!sid) return;
  for (const record of ownersOf(type, address, gateway).filter(({ info }) => !isSame(info.sid, sid)))
    renew(record, taught, isSame(data, record.info.data) ? null : taught);
}
