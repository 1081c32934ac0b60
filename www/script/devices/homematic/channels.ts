/** What both teach-ins make of the channels that a gateway has taught in. */
import type { Reply } from '../../core/gateway';
import { own } from '../../core/own';
import type { DeviceInfo, GatewayRecord } from '../../core/records';
import { homematicVersion } from '../../services/sync/homematic';

/** Addresses of single channels end with a colon and the channel's number. */
export function channelNumber(address: unknown): string | undefined {
  const text = String(address ?? '');
  const at = text.indexOf(':');
  return at < 0 ? undefined : text.slice(at + 1);
}

const CONTACTS = ['window', 'door', 'contact'];
const SWITCHES = ['switch', 'light', 'siren', 'bell', 'button', 'heater'];
/** Kinds that are shown as what the user has chosen, and what that may be; blinds have many pictures. */
const SHOWN_AS: Record<string, readonly string[] | null> = {
  contact: CONTACTS,
  ip_contact: CONTACTS,
  switch: SWITCHES,
  ip_switch: SWITCHES,
  blind: null,
};

/** A contact that was found among the sensors has no picture of a "sensor". */
export function chosenTargetOf(kind: string, chosen: string): string | undefined {
  const known = own(SHOWN_AS, kind);
  return chosen && known !== undefined && (!known || known.includes(chosen)) ? chosen : undefined;
}

/** Gateways tell it when they teach a device in, but not in their lists. */
export function versionOf({ _ver, data, isListed }: Reply, { index }: GatewayRecord): Pick<DeviceInfo, '_ver'> {
  if (isListed) return homematicVersion({ data, gateway: index });
  return _ver ? { _ver } : {};
}
