/** What a device is told by a scene's step. */
import { own } from '../../core/own';
import type { DeviceCommand, DeviceInfo } from '../../core/records';
import { inFifths, isDirect } from '../../devices/alpha/states';
import { storedCommand } from '../model/command-values';
import type { CommandStep } from './records';

/** A heating zone that the phone drives itself is told a single word, or its temperature as a mere number. */
const ZONE_WORDS: Record<string, (chosen: unknown) => string> = {
  temperature: (degrees) => String(inFifths(Number(degrees))),
  mode: String,
  weekday: (program) => `w_p${program}`,
  weekend: (program) => `we_p${program}`,
};

/** Scenes hold most values as people read them; devices want some of them otherwise. */
export function commandFor(info: DeviceInfo, { value, ext }: CommandStep['action']): DeviceCommand {
  if (ext === undefined || ext === null) return { value };
  const word = isDirect(info) && own(ZONE_WORDS, value);
  if (word) return { value: word(ext) };
  const command = storedCommand(info, { value, ext }) as DeviceCommand;
  return info.mod ? { ...command, id: info.id } : command;
}
