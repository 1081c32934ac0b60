/** What gateways hear when a device of a radio system without states reports: rules and tasks listen for these texts. */
import type { DeviceData } from './device';
import { mapOfDevice } from './family';

/** Telegrams begin with the sender: eight digits of its address, or the whole name that Homematic devices have. */
const SENDER = 8;
export const senderIn = ({ type, address }: DeviceData): string =>
  type === 'HM' && address.includes('-') ? address : address.replace('.', '').slice(0, SENDER);

/**
 * IT telegrams have no words: "on", "open" and "motion" are the sender's address with the next channel; a bell sends its
 * address alone. Rules have the three digits that are set by hand with a nought before each.
 */
function bareTelegram(about: DeviceData, isFirst: boolean): string {
  const sender = senderIn(about);
  const place = sender.length === 3 ? 2 : 6;
  const channel = (Number.parseInt(sender.charAt(place), 16) + Number(isFirst)).toString(16).toUpperCase();
  const telegram = sender.slice(0, place) + channel + sender.slice(place + 1);
  return telegram.length === 3 ? telegram.replace(/./g, '0$&') : telegram;
}

/** A lamp's level also says whether it is on. */
const wordsOf = (value: unknown): unknown[] => (typeof value === 'number' ? [value, value ? 'on' : 'off'] : [value]);

export function telegramsOf(about: DeviceData, name: string, value: unknown): string[] {
  const words = wordsOf(value);
  if (about.type !== 'IT') return words.map((word) => `${senderIn(about)}${name}=${word}`);
  const options = mapOfDevice(about).status?.find(({ ref }) => ref.value === name)?.ref.options ?? ['on', 'off'];
  return [bareTelegram(about, options.length > 1 && words.includes(options[0]))];
}
