/** What the alarm's keys are, and the presses that each has. */
import { SystemData } from '../../../../modules/systemdata';
import { own } from '../../../core/own';
import type { DeviceRecord, GatewayRecord } from '../../../core/records';
import { MKxAlarmHandler2 } from '../../../services/alarm';
import type { GatewayIds } from '../../../services/gateway-ids';
import { abilitiesOf } from '../../model/offers';
import { referenceTo } from '../../model/references';
import type { Key, Press } from './pair';

/**
 * Reports that come without a press, kept out of the choice of presses.
 */
const TROUBLES = ['timeout', 'lowbat'];

/**
 * The second condition lets getTriggerSkeleton count on a reference for these devices.
 */
export const keyDevices = (ids: GatewayIds): DeviceRecord[] =>
  SystemData.getDevices(
    (device) =>
      MKxAlarmHandler2.supportedAlarmKeys.includes(String(device.info.data)) && referenceTo(device, ids) !== null,
  );

export function pressesOf({ info }: DeviceRecord, gateway: GatewayRecord): Press[] {
  const { ipevt, status = [] } = abilitiesOf(info, gateway);
  // An `ipevt` list wins over `status` even when it is empty. A press without options gets the
  // value "true".
  return (ipevt ?? status)
    .filter(({ ref }) => !TROUBLES.includes(ref.value))
    .map(({ ref }) => ({ status: ref.value, value: String(ref.options?.[0] ?? 'true') }));
}

/** The upper key of a pair arms. A button of four has it in the second place. */
const FIRST: Record<string, [arming: string, disarming: string]> = {
  ip_button4: ['btn2pressShort', 'btn1pressShort'],
};
const USUAL = ['btn1pressShort', 'btn2pressShort'];

/**
 * Proposes a key for a device. A press is sought by its name and otherwise taken by its place:
 * with the presses "up" and "down", "up" arms and "down" disarms. A device with a single press
 * that has neither name gets no disarming press.
 */
export function getTriggerSkeleton(device: DeviceRecord, ids: GatewayIds): Key {
  const presses = pressesOf(device, ids.primary);
  const [arming, disarming] = own(FIRST, device.info.data) ?? USUAL;
  const find = (status: string | undefined, place: number): Press | undefined =>
    presses.find((press) => press.status === status) ?? presses[place];
  return { device: referenceTo(device, ids)!, arming: find(arming, 0), disarming: find(disarming, 1) };
}
