/** Finds the help page of a device by its vendor and model. */
import { own } from '../core/own';
import { helptexts } from '../texts/helptexts';
import { getCurrentLangKey } from './utils';

/** Device kinds for which the help has another name. */
const ALIASES: Record<string, string> = { temp: 'temperature', heater: 'heating', shutter: 'blind' };

export const MHelpKeyHandler = {
  /** Nothing for devices without help; their screens then show no help button. */
  resolveDeviceKey(vendor?: string | null, model?: string | null): string | undefined {
    if (!vendor || !model) return undefined;
    const key = own(ALIASES, model) ?? model;
    const language = getCurrentLangKey('de') === 'de' ? 'de' : 'en';
    const pages = own(helptexts.devices, vendor)?.[language] ?? {};
    const found = [key, key.toLowerCase(), key.toUpperCase()].find((form) => own(pages, form));
    return found && own(pages, found)?.length ? `devices/${vendor}/${language}/${found}` : undefined;
  },
};
