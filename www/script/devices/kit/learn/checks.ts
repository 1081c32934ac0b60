/** What a gateway needs before it can teach a device in, or hear from it afterwards. */
import type { GatewayObject } from '../../../core/gateway';
import type { GatewayRecord } from '../../../core/records';
import { ask, MGateway } from '../../../services/gateway';
import { MRfmHandler } from '../../../services/small';
import { text } from '../../../ui/markup';
import { MNoty } from '../../../ui/noty';
import { LearnFailure } from './request';

/** A code of the 868 MHz radio's modes, or of the 433 MHz radio's. */
export type RadioMode = { mode868: string } | { mode433: string };

/** A device can be taught in all the same; only its states don't come. The notice stays until it is tapped. */
export function warnOfRadioMode(gateway: GatewayObject, radio: RadioMode): void {
  const is433 = 'mode433' in radio;
  const warn = (fits: boolean | null): void => {
    if (!fits) MNoty.warning(text('warning_add_device_incompatible_rfm'), false);
  };
  new MRfmHandler().checkRfmCompatibility(gateway, is433 ? radio.mode433 : radio.mode868, warn, is433);
}

export type Stick = 'zigbee' | 'zwave' | 'enocean';

/** All gateways but the K2+ have the EnOcean radio built in. */
export const needsStick = (gateway: GatewayRecord, stick: Stick): boolean =>
  stick !== 'enocean' || !MGateway.isKx(gateway);

export async function requireStick(gateway: GatewayObject, stick: Stick): Promise<void> {
  const [error, devices] = await ask(gateway, 'GetUSBDevices');
  if (error || !Array.isArray(devices)) throw new LearnFailure('request_error', error);
  if (!devices.some(({ type }) => type === stick)) throw new LearnFailure(`missing_stick_${stick}`);
}
