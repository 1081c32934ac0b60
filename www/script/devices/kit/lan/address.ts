/** Addresses of hubs and devices on the LAN: typed by the user, or told by whoever answered a search. */
import { MValidator } from '../../../core/validator';
import { type Markup, text } from '../../../ui/markup';

export function addressErrors(address: string): Markup[] {
  if (!address) return [text('validation_error_ip_required')];
  return MValidator.validateIP(address) ? [] : [text('validation_error_ip_invalid')];
}

/** Anybody in the network may answer a search, and the answer becomes part of the addresses that are asked. */
export const withAddress = <T extends { ip?: string }>(found: readonly T[]): T[] =>
  found.filter(({ ip }) => MValidator.validateIP(ip ?? ''));
