/** What all cards with devices do before one of them is taken. */
import { codesOf } from '../../../../modules/gateway/systems/code';
import type { DeviceRecord } from '../../../core/records';
import { MCodeUxaDevHandler } from '../../../services/small';
import type { TextKey } from '../../../texts/keys';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { askDevice, askDevices } from '../../editor/devices';
import { kindOf } from '../../model/references';
import type { RulesHome } from '../home';

function offered(devices: DeviceRecord[], missing: TextKey): DeviceRecord[] | null {
  if (devices.length) return devices;
  MNoty.warning(text(missing));
  return null;
}

/** Devices for new entries. Where there are none to choose from, the user is told. */
export async function chooseDevices(devices: DeviceRecord[], missing: TextKey): Promise<DeviceRecord[]> {
  return (offered(devices, missing) && (await askDevices(devices))) || [];
}

/** Another device for an entry. */
export async function changeDevice(
  devices: DeviceRecord[],
  current: DeviceRecord | undefined,
  title: TextKey,
  missing: TextKey,
): Promise<DeviceRecord | undefined> {
  return offered(devices, missing) ? askDevice(devices, { title: text(title), current }) : undefined;
}

/**
 * Whether the primary can use the device. It gets a remote control's codes only now, when something refers to them; the
 * user is told why it can't have them.
 */
export async function isKnownThere(device: DeviceRecord): Promise<boolean> {
  const { info } = device;
  if (kindOf(info) !== 'code') return true;
  const hasCodes = codesOf(info).length > 0;
  if (hasCodes && (await new MCodeUxaDevHandler().refer(device)) && info.id) return true;
  MNoty.warning(text(hasCodes ? 't_error_back_ir' : 't_info_no_supported_code'));
  return false;
}

/** Without access to the cloud the gateway can't reach such a device. */
export function warnOfCloud({ info }: DeviceRecord, { primary }: RulesHome): void {
  const isReached = primary.info._cloudAccessActive && primary.info._token;
  if (kindOf(info) === 'cloud' && !isReached) MNoty.warning(text('cloud_access_missing'));
}

/** The gateway of an entry's device may have been taken from the primary. */
export const warnOfLost = (isLost: boolean): void => {
  if (isLost) MNoty.info(text('t_task_extender_connection_needed'), 12_000);
};
