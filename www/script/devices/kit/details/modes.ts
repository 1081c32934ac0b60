/** Modes as data: a row of picture buttons of which one is chosen. */
import type { StateValue } from '../../../core/records';
import type { TextKey } from '../../../texts/keys';
import type { ModeLine } from '../buttons';

export interface ModeRow<Mode extends StateValue = StateValue> {
  name?: TextKey;
  /** The state that reads the chosen mode, or several of which `chosen` makes it. */
  state: string | readonly string[];
  lines: readonly ModeLine<Mode>[];
  /** Carries the mode as its argument. Without it the mode is the command itself. */
  command?: string;
  chosen?(...values: StateValue[]): StateValue;
  /** What a tap on a mode does, where that isn't its command. */
  choose?(mode: Mode): void;
}
