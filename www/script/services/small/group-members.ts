/** Which of the app's devices belong to a device group, or could: groups name their members as the gateway knows them. */
import { Systems } from '../../../modules/gateway';
import { codesOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import { homeOf } from '../../../modules/systemdata/identity';
import { type DeviceReference, isMeant, kindOf } from '../../../modules/systemdata/identity/references';
import { format } from '../../core/format';
import type { Reply } from '../../core/gateway';
import { own } from '../../core/own';
import type { DeviceRecord, GatewayRecord } from '../../core/records';
import { MUI } from '../../ui/mui';
import { MGateway, secondariesIn } from '../gateway';
import { GatewayIds } from '../gateway-ids';

/** A member as the gateway's group record holds it. */
export type GroupMember = DeviceReference;
export interface MemberRow {
  text: string;
  /** The device's index, or a name for a member that the app has no device for. */
  value: number | string;
  groupDev?: GroupMember | null;
  /** The device is not of the group's type. */
  otherType: boolean;
  gwId?: string;
}
/** The names under which groups know what the app classifies otherwise. */
const GROUP_TYPES: Record<string, string> = { light: 'dimmer', shading: 'shutter' };

export class MDeviceGroupHandler {
  /** `classOf` is the classification of devices, which lies above the services. */
  constructor(
    private readonly store: { getState(): { devices?: GroupMember[] } | null },
    private readonly group: DeviceRecord,
    private readonly gateway: GatewayRecord,
    private readonly classOf: (device: DeviceRecord) => string | undefined,
  ) {}

  /** The rows to choose from, members without a device last, and the values of all members. */
  getDeviceList(
    connected: Record<string, Reply>,
    done: (rows: MemberRow[], members: MemberRow['value'][]) => void,
  ): void {
    const members = this.store.getState()?.devices ?? [];
    const ids = new GatewayIds(this.gateway, secondariesIn(connected));
    const found = new Set<GroupMember>();
    const rows: MemberRow[] = [];
    for (const device of this._getDevices()) {
      const place = this.placeOf(device, ids);
      if (!place) continue;
      const groupDev = members.find((member) => isMeant(member, device, ids));
      if (groupDev) found.add(groupDev);
      const otherType = !this._filterDeviceByType(device);
      rows.push({ text: this._getDeviceText(device), value: device.index, groupDev, otherType, gwId: place.gwId });
    }
    for (const groupDev of members) {
      if (found.has(groupDev)) continue;
      rows.push({ text: MUI.text('unknown_device'), value: `unknown_${rows.length}`, groupDev, otherType: false });
    }
    done(
      rows,
      rows.filter((row) => row.groupDev).map(({ value }) => value),
    );
  }

  /** Devices of the group's gateway, and of those connected to it under an id. */
  private placeOf({ info }: DeviceRecord, ids: GatewayIds): { gwId?: string } | null {
    const gateway = MGateway.getGatewayByIndex(homeOf(info));
    if (!gateway?.info.mac) return {};
    const id = ids.idOf(gateway.index);
    // Members on the LAN have no field that names another gateway, where the number may be another device's.
    return id === null || (id && info.mod) ? null : { gwId: id || undefined };
  }

  _getDevices = (): DeviceRecord[] => SystemData.getDevices(({ info }) => info.common_type !== 'grp');
  _getDeviceText({ name, room }: DeviceRecord): string {
    return format('{0} ({1})', name, SystemData.getRooms(({ index }) => index === room)[0]?.name ?? '');
  }

  getGroupTypeCommands(): string[] {
    const map = Systems.DeviceGroup?.DM.getCommandStatusMap(this.group.info, this.gateway.info);
    return (map?.command ?? []).map(({ ref }: { ref: { value: string } }) => ref.value);
  }
  getDeviceType(device: DeviceRecord): string | undefined {
    const type = this.classOf(device);
    return type && (own(GROUP_TYPES, type) ?? type);
  }
  _includesRequiredEntries = (required: string[], offered: string[]): boolean =>
    required.every((name) => offered.includes(name));

  /** Groups of switches take dimmers too. */
  _filterDeviceByType(device: DeviceRecord): boolean {
    if (kindOf(device.info) === 'code') {
      const keys = codesOf(device.info).map(({ key }) => key);
      return this._includesRequiredEntries(this.getGroupTypeCommands(), keys);
    }
    const type = this.getDeviceType(device);
    return type === this.group.info.type || (type === 'dimmer' && this.group.info.type === 'switch');
  }
}
