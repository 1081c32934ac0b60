/** The run times of Homematic blinds, which the user types as "up,down" in seconds. */
import type { Markup } from '../../ui/markup';
import { text } from '../../ui/markup';

const SECONDS = /^\d+(\.\d)?$/;
const LONGEST = 180;
/** The pauses at both ends, which the app leaves as they are. */
const PAUSE = '0505';

const parts = (typed: string): string[] => typed.split(',').map((part) => part.trim());

export function blindTimeErrors(typed: string): Markup[] {
  const times = parts(typed);
  if (times.length < 2) return [text('t_blindtime_seperate_err')];
  if (times.length > 2) return [text('t_blindtime_to_many_characters')];
  return times.flatMap((time) => {
    if (!SECONDS.test(time)) return [text('t_blindtime_numbers_only')];
    return Math.floor(Number(time)) > LONGEST ? [text('blindtime_max_value')] : [];
  });
}

/** As the record keeps them: "50.0,50" becomes "50,50". */
export const storedBlindTimes = (typed: string): string => parts(typed).map(Number).join(',');

/** As the gateway takes them: tenths of a second in four hexadecimal digits, the way down first. */
export function codedBlindTimes(typed: string): string {
  const [up, down] = parts(typed).map((time) =>
    Math.round(Number(time) * 10)
      .toString(16)
      .toUpperCase()
      .padStart(4, '0'),
  );
  return `${down}${up}${PAUSE}`;
}
