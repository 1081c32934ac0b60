/** What remote controls are made of: the outputs of a gateway, and the pictures of devices and keys to choose from. */
import { TEXT_KEY } from '../../../modules/gateway/systems/code';
import type { TextKey } from '../../texts/keys';
import type { Choice } from '../../ui/forms';
import { join, type Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { keyIcon } from './keys';

/** Outputs by their codes: the number of a line, or that of an extender with one of its lines. */
const INFRARED: Record<string, number | null> = { 'IR:01': null, 'IR:02': 1, 'IR:04': 2 };
const RADIO: Record<string, [extender: number, line?: number]> = {
  'RF:02': [1],
  'RF:12': [1, 1],
  'RF:22': [1, 2],
  'RF:32': [1, 3],
  'RF:03': [2],
};
export const FIRST_OUTPUT = 'IR:01';

const DEVICES: Record<string, TextKey> = {
  shutter: 'shading',
  dvd: 'ir_dvd',
  hifi: 'ir_hifi',
  ac: 'ir_klima',
  heater: 'ir_heater',
  fan: 'ir_air',
  light: 'light',
  receiver: 'ir_stream',
  switch: 'switch',
  gameconsole: 'ir_videogame',
  tv: 'tv',
  siren: 'siren',
  bell: 'bell',
  garage: 'garage',
  shading: 'shading',
  entertainment: 'entertainment',
  other: 'other',
};
/** These look as they do where devices are added. */
const GENERAL = ['siren', 'bell', 'garage', 'shading', 'entertainment'];

const KEYS = {
  [TEXT_KEY]: 'ir_no_icon',
  blue: 'blue',
  green: 'green',
  red: 'red',
  yellow: 'yellow',
  up: 'ir_up',
  down: 'ir_down',
  left: 'ir_left',
  right: 'ir_right',
  mute: 'mute',
  sound: 'ir_sound',
  volume_up: 'vol_plus',
  volume_down: 'vol_minus',
  play: 'play',
  pause: 'pause',
  stop: 'stop',
  record: 'rec',
  previous: 'ir_previous',
  next: 'ir_next',
  toggle: 'ir_on_off',
  ok: 'ok',
  on: 'on',
  off: 'off',
  back: 'ir_return',
  info: 'info',
  teletext: 'teletext',
  input: 'input',
  plus: 'plus',
  minus: 'minus',
} satisfies Record<string, TextKey>;
const DIGITS = [...'0123456789'];

const line = (number: number): Markup => join(text('ir_line'), ` ${number}`);

export const MIrCodeLists = {
  getIrOutList: (): Choice[] =>
    Object.entries(INFRARED).map(([value, number]) => ({ value, text: number ? line(number) : text('ir_int') })),

  getRfOutList: (): Choice[] =>
    Object.entries(RADIO).map(([value, [extender, number]]) => {
      const name = join(text('ir_ext'), ` ${extender}`);
      return { value, text: number ? join(name, ' (', line(number), ')') : name };
    }),

  getTargetList: (): Choice[] =>
    Object.entries(DEVICES).map(([value, key]) => ({
      value,
      text: text(key),
      icon: MUI.icon(GENERAL.includes(value) ? `icons/devicetypes/${value}.png` : keyIcon(value)),
    })),

  getCodeTypeList: (): Choice[] => [
    ...Object.entries(KEYS).map(([value, key]) => ({
      value,
      text: text(key),
      icon: MUI.icon(value === TEXT_KEY ? 'icons/edit.png' : keyIcon(value)),
    })),
    ...DIGITS.map((value) => ({ value, text: value, icon: MUI.icon(keyIcon(value)) })),
  ],
};

/** What a key is called in the list of those that a device has. Templates have a few that nothing else offers. */
export const keyName = (key: string): string => MUI.text(`ir_${key}`, MUI.text(key, key.replaceAll('_', ' ')));
