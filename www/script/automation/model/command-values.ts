/** Commands that are stored otherwise than people choose them, whatever the record. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { coloured } from '../../../modules/gateway/systems/chromoflex';
import type { DeviceInfo } from '../../core/records';
import { abilitiesOf, isWatering } from './offers';
import { MINUTES } from './units';
import { commandParts, isSet, optionsOf, type Part } from './values';

/** A command of a device as editors know it. */
export interface Chosen {
  value: string;
  /** A number, a word, a colour without "#", or several parts with their names. */
  ext?: unknown;
  /** Some shutters obey a command in spite of their lock. */
  priority?: boolean;
}

const SIREN = 'triggerAlarm';
const commandIn = (info: DeviceInfo, name: string): Descriptor | undefined =>
  abilitiesOf(info).command?.find(({ ref }) => ref.value === name);

/** The position counts from the other end. The same on its way in either direction. */
const isTurned = (info: DeviceInfo, command: string): boolean =>
  command === 'moveTo' && !!devicemanager.kindOf(info).isShownClosed;
const fromOtherEnd = (position: number): number => 100 - position;

const withValue = (chosen: Chosen, convert: (value: number) => number | string): Chosen =>
  isSet(chosen.ext) ? { ...chosen, ext: convert(Number(chosen.ext)) } : chosen;

export function storedCommand(info: DeviceInfo, chosen: Chosen): Chosen {
  if (isWatering(info, chosen.value)) return withValue(chosen, MINUTES.toStored);
  if (chosen.value === 'rgb' && isSet(chosen.ext)) return { ...chosen, ext: coloured(info, String(chosen.ext)) };
  if (isTurned(info, chosen.value)) return withValue(chosen, fromOtherEnd);
  const { ext, ...command } = chosen;
  if (!Array.isArray(ext)) return chosen;
  const parts = commandParts(commandIn(info, chosen.value) ?? NONE);
  if (!parts.length) return chosen;
  if (chosen.value === SIREN) return { ...command, value: sirenText(parts, ext) };
  // Scenes hold the values without their names, which drives want to hear.
  return { ...command, ext: withNames(parts, ext) };
}
const NONE: Descriptor = { type: '', name: '', ref: { value: '' } };

/** Gives back what `storedCommand` was given. */
export function chosenCommand(info: DeviceInfo, stored: Chosen): Chosen {
  const { value, ext } = stored;
  if (isWatering(info, value)) return withValue(stored, (seconds) => Math.round(Number(MINUTES.toShown(seconds))));
  if (value === 'rgb' && isSet(ext)) return { ...stored, ext: String(ext).slice(0, 6) };
  if (isTurned(info, value)) return withValue(stored, fromOtherEnd);
  const isSiren = value.startsWith(SIREN) && value !== SIREN;
  const command = commandIn(info, isSiren ? SIREN : value);
  if (!command) return stored;
  const parts = commandParts(command);
  if (isSiren && parts.length) return { value: SIREN, ext: sirenValues(parts, value) };
  if (ext === undefined) return stored;
  return { ...stored, ext: Array.isArray(ext) ? withNames(parts, ext) : asOption(command, ext) };
}

/** Radios don't tell "1" from 1: the value as the list has it. */
const asOption = (command: Descriptor, value: unknown): unknown =>
  optionsOf(command)?.find((option) => String(option) === String(value)) ?? value;

/** Older records hold the values of several parts without their names. */
export const withNames = (parts: readonly Descriptor[], values: readonly unknown[]): Part[] =>
  values.map((value, index) =>
    typeof value === 'object' ? (value as Part) : { value: parts[index]?.ref.value ?? '', ext: value },
  );

/** A siren's command ends with the numbers of its choices: "triggerAlarm12,0,3,0". The duration stands as it is. */
export const sirenText = (parts: readonly Descriptor[], values: readonly unknown[]): string =>
  SIREN + parts.map((part, index) => numberOf(part, Object(values[index]).ext ?? values[index])).join(',');

function numberOf(part: Descriptor, chosen: unknown): unknown {
  const place = optionsOf(part)?.findIndex((option) => String(option) === String(chosen));
  return place === undefined ? chosen : Math.max(0, place);
}
function sirenValues(parts: readonly Descriptor[], text: string): Part[] {
  const fields = text.slice(SIREN.length).split(',').map(Number);
  return parts.map((part, index) => {
    const number = fields[index] ?? 0;
    return { value: part.ref.value, ext: optionsOf(part)?.[number] ?? number };
  });
}
