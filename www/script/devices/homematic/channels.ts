/** What both teach-ins make of the channels that a gateway has taught in. */
import { own } from '../../core/own';

/** Addresses of single channels end with a colon and the channel's number. */
export function channelOf(address: unknown): string | undefined {
  const text = String(address ?? '');
  const at = text.indexOf(':');
  return at < 0 ? undefined : text.slice(at + 1);
}

const CONTACTS = ['window', 'door', 'contact'];
const SWITCHES = ['switch', 'light', 'siren', 'bell', 'button'];
/** Kinds that are shown as what the user has chosen, and what that may be; blinds have many pictures. */
const SHOWN_AS: Record<string, readonly string[] | null> = {
  contact: CONTACTS,
  ip_contact: CONTACTS,
  switch: SWITCHES,
  ip_switch: SWITCHES,
  blind: null,
};

/** A contact that was found among the sensors has no picture of a "sensor". */
export function targetOf(kind: string, chosen: string): string | undefined {
  const known = own(SHOWN_AS, kind);
  return chosen && known !== undefined && (!known || known.includes(chosen)) ? chosen : undefined;
}
