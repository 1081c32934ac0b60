/** IT: sockets, dimmers, shutter switches, bells and sensors of the Intertechno family. */
import { own } from '../../../script/core/own';
import type { DeviceInfo } from '../../../script/core/records';
import { type Kinds, onOff } from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { decodeStates } from '../wire';

const kinds: Kinds = {
  switch: { command: onOff('switchState'), status: 'switchState=on|off' },
  dimmer: {
    command: 'on>dimmerState=100, off>dimmerState=0, dimTo:0-100%>dimmerState',
    status: 'dimmerState:0-100%',
    event: 'on, off',
  },
  shutter: { command: onOff(), status: 'state=on|off' },
  heater: { command: 'on, off' },
  door: { status: 'doorState=open|closed' },
  window: { status: 'windowState=open|closed' },
  motion: { status: 'motionState=motion|ok' },
  bell: { status: 'state=ring' },
  button: { status: 'state=on|off' },
};

/** A telegram without words has its meaning in the address: the channel's digit is one higher for "on" or "open". */
const CHANNEL = 6;
const BARE_LENGTH = 8;
/** Devices whose address is set by hand have three digits: house, unit and channel. */
const BY_HAND = 3;
const placeIn = ({ length }: string): number => (length === BY_HAND ? BY_HAND - 1 : CHANNEL);
const digitIn = (telegram: string): number => Number.parseInt(telegram.charAt(placeIn(telegram)), 16);
const withDigit = (address: string, digit: number): string => {
  const place = placeIn(address);
  return `${address.slice(0, place)}${digit.toString(16).toUpperCase()}${address.slice(place + 1)}`;
};

/** 1A2B0080 is stored as 1A2B008.0; of three digits, the channel is even. */
const storedAddress = (data: string): string =>
  data.length === BY_HAND
    ? withDigit(data, digitIn(data) - (digitIn(data) % 2))
    : `${data.slice(0, -1)}.${data.slice(-1)}`;

const valuesOf = ({ data = '' }: DeviceInfo): [state: string, first: string, second?: string] => {
  const [state = 'state', options = 'on|off'] = own(kinds, data)?.status?.split('=') ?? [];
  return [state, ...(options.split('|') as [string, string?])];
};

function telegramOf(value: string, info: DeviceInfo): string {
  const address = (info.address ?? '').replace('.', '');
  const [, first, second] = valuesOf(info);
  // A bell has nothing else to say than that it rings: its address is all of it.
  return withDigit(address, digitIn(address) + (second && value === first ? 1 : 0));
}

/** Rules store "ABC" as "0A0B0C", and leave out a ninth digit. */
function storedTelegram(telegram: string): string {
  if (telegram.length === BY_HAND) return telegram.replace(/./g, '0$&');
  return telegram.length === BARE_LENGTH + 1 ? telegram.slice(0, BARE_LENGTH) : telegram;
}
function isFrom(info: DeviceInfo, stored: string): boolean {
  const [, ...values] = valuesOf(info);
  return values.some((value = '') => storedTelegram(telegramOf(value, info)) === storedTelegram(stored));
}

export const IT = radioSystem('IT', {
  kinds,
  speech: {
    storedAddress: (address) => storedAddress(address.replaceAll('.', '').slice(0, BARE_LENGTH)),
    telegramsInRules: { stored: storedTelegram, isFrom },
  },
  resolveAddress: storedAddress,
  telegrams: {
    write: telegramOf,
    read(telegram, info) {
      if (telegram.length > BARE_LENGTH) return decodeStates(telegram.slice(BARE_LENGTH));
      const [state, first, second = first] = valuesOf(info);
      return { [state]: digitIn(telegram) > digitIn(info.address ?? '') ? first : second };
    },
  },
});
