/** Commands that are stored otherwise than people choose them, whatever the record. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import type { Descriptor } from '../../../modules/gateway/kit/kinds';
import { coloured } from '../../../modules/gateway/systems/chromoflex';
import type { DeviceInfo } from '../../core/records';
import { isWatering, mapOf } from './offers';
import { isTurned } from './positions';
import { MINUTES } from './units';
import { isNumber, isSet, optionsOf, type Part, partsOf } from './values';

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
  mapOf(info).command?.find(({ ref }) => ref.value === name);

/** The state that becomes what is chosen; the parts of a command are named like theirs, and so are an outside cloud's. */
const stateSetBy = (info: DeviceInfo, name: string): string =>
  commandIn(info, name)?.sets?.find(({ to, by }) => !to && by === undefined)?.state ?? name;

/** Positions from the other end: people read how far a shade is closed. The same on its way in either direction. */
function turned(info: DeviceInfo, chosen: Chosen): Chosen {
  const turn = (name: string, value: unknown): unknown =>
    isNumber(value) && isTurned(info, name) ? 100 - Number(value) : value;
  const { value, ext } = chosen;
  if (!isSet(ext)) return chosen;
  if (!Array.isArray(ext)) return { ...chosen, ext: turn(stateSetBy(info, value), ext) };
  return { ...chosen, ext: ext.map((part) => (part?.value ? { ...part, ext: turn(part.value, part.ext) } : part)) };
}

/** A step of an app scene as people read it, and back. */
export const sceneCommand = (info: DeviceInfo, step: Chosen): Chosen =>
  devicemanager.kindOf(info).hasShownSteps ? step : turned(info, step);

const withValue = (chosen: Chosen, convert: (value: number) => number | string): Chosen =>
  isSet(chosen.ext) ? { ...chosen, ext: convert(Number(chosen.ext)) } : chosen;

export function storedCommand(info: DeviceInfo, chosen: Chosen): Chosen {
  if (isWatering(info, chosen.value)) return withValue(chosen, MINUTES.toStored);
  if (chosen.value === 'rgb' && isSet(chosen.ext)) return { ...chosen, ext: coloured(info, String(chosen.ext)) };
  const told = turned(info, chosen);
  const { ext, ...command } = told;
  const parts = told.value === SIREN && Array.isArray(ext) ? partsOf(commandIn(info, SIREN) ?? NONE) : [];
  return parts.length ? { ...command, value: sirenText(parts, ext as unknown[]) } : told;
}
const NONE: Descriptor = { type: '', name: '', ref: { value: '' } };

/** Gives back what `storedCommand` was given. */
export function chosenCommand(info: DeviceInfo, stored: Chosen): Chosen {
  const { value, ext } = stored;
  if (isWatering(info, value)) return withValue(stored, (seconds) => Math.round(Number(MINUTES.toShown(seconds))));
  if (value === 'rgb' && isSet(ext)) return { ...stored, ext: String(ext).slice(0, 6) };
  const isSiren = value.startsWith(SIREN) && value !== SIREN;
  const command = commandIn(info, isSiren ? SIREN : value);
  if (!command) return turned(info, stored);
  const parts = partsOf(command);
  if (isSiren && parts.length) return { value: SIREN, ext: sirenValues(parts, value) };
  if (ext === undefined) return stored;
  return turned(info, { ...stored, ext: Array.isArray(ext) ? withNames(parts, ext) : asOption(command, ext) });
}

/** Radios don't tell "1" from 1: the value as the list has it. */
const asOption = (command: Descriptor, value: unknown): unknown =>
  optionsOf(command)?.find((option) => String(option) === String(value)) ?? value;

/** Older records hold the values of several parts without their names. */
const withNames = (parts: readonly Descriptor[], values: readonly unknown[]): Part[] =>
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
