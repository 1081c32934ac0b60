/** What a command or a state may hold, and where an editor begins. */
import type { Descriptor } from '../../../modules/gateway/kit/kinds';

export interface Range {
  min: number;
  max: number;
}

/** "0-100", or "-40-65". */
const RANGE = /^(-?[\d.]+)-(-?[\d.]+)$/;

export function rangeOf(text: unknown): Range | null {
  const [, min, max] = (typeof text === 'string' && RANGE.exec(text)) || [];
  return min === undefined || max === undefined ? null : { min: Number(min), max: Number(max) };
}
/** What is stored is shown, whatever an editor offers. */
export const including = ({ min, max }: Range, value: unknown): Range =>
  isNumber(value) ? { min: Math.min(min, Number(value)), max: Math.max(max, Number(value)) } : { min, max };

/** A half goes up. */
const middleOf = ({ min, max }: Range): number => Math.round((min + max) / 2);

/** The values to choose from; nothing when there are none. */
export function optionsOf({ ref: { options, ext, extMeta } }: Descriptor): readonly unknown[] | null {
  if (options) return options;
  return ext === '%e' && Array.isArray(extMeta) ? extMeta : null;
}
/** The values that a command takes at once. */
export const commandParts = ({ type, ref: { extMeta } }: Descriptor): Descriptor[] =>
  type === 'multi' && Array.isArray(extMeta) ? (extMeta as Descriptor[]) : [];

export const stepOf = ({ type, name, ref: { scale } }: Descriptor): number =>
  scale ? Number(scale) : type === 'float' && name === 'voltage' ? 0.1 : 1;

/** One of several values, as commands carry them. */
export interface Part {
  value: string;
  ext?: unknown;
}

/** A siren's lists begin with no tone and no light. Who adds one wants to hear and see it. */
const SILENT = /^DISABLE_/;

/** The value with which an editor begins after another command was chosen; nothing for a command without one. */
export function getCommandExt(descriptor: Descriptor & { isExact?: boolean }): unknown {
  const parts = commandParts(descriptor);
  if (parts.length) return parts.map(startPart);
  const { type, isExact } = descriptor;
  if (isExact && type === 'RGB') return WHITE;
  const { value, options: named, extMeta } = descriptor.ref;
  const options = coloursOf(value, named)?.colours ?? optionsOf(descriptor) ?? extMeta;
  if (Array.isArray(options)) return options.find((option) => !SILENT.test(option)) ?? options[0];
  const range = rangeOf(options);
  if (!range) return undefined;
  return isExact ? (range.min + range.max) / 2 : middleOf(range);
}

function startPart(part: Descriptor): Part {
  const ext = getCommandExt(part);
  return { value: part.ref.value, ...(ext !== undefined && { ext }) };
}

export const isSet = (value: unknown): boolean => value !== undefined && value !== null && value !== '';

/** Whether a value is a number for people: "12" is, true and nothing are not. */
export const isNumber = (value: unknown): boolean =>
  typeof value !== 'boolean' &&
  value !== null &&
  value !== undefined &&
  String(value).trim() !== '' &&
  !Number.isNaN(Number(value));

const PALETTE =
  'ff0000 ff8000 ffff00 b6ff6d 00ff00 00d169 00ffff 0080ff 0000ff 7f00ff ff00ff ff007f ff7abc ffffff'.split(' ');
const WHITE = 'ffffff';
const LED_COLOURS = 'off blue green torqoise red purple yellow white'.split(' ');

/** Commands that take a colour. */
export const isColour = (name: unknown): boolean => ['color', 'setRGB', 'rgb'].includes(String(name));

/** The colours of a command, as they are stored: digits without "#", or names. Nothing for what is no colour. */
export function coloursOf(
  name: string,
  named?: readonly string[],
): { colours: readonly string[]; isHex: boolean } | null {
  if (name === 'led1colorTo' || name === 'led2colorTo') return { colours: LED_COLOURS, isHex: false };
  if (!isColour(name)) return null;
  return named?.length ? { colours: named, isHex: false } : { colours: PALETTE, isHex: true };
}

/** What may stand behind "#" in a style: stored colours come from elsewhere. */
export const hexColour = (value: unknown): string | null => (/^[\da-f]{6}$/i.test(String(value)) ? `#${value}` : null);
