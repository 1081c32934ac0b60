/** What the fan's row and its detail screen have in common. */
import { modeLines } from '../kit/buttons';

/** A fan's levels, each a picture of its number. */
export const FAN_LEVELS = modeLines('icons/zahlen', ['level1', 'level2', 'level3'], {
  pictures: { level1: '1', level2: '2', level3: '3' },
  ending: '-active',
});
