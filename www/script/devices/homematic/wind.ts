/** Where the wind comes from. Stations tell it in degrees or in letters, of which the German "O" is the east. */
import { isKnown, type StateValue } from '../../core/records';
import { MUI } from '../../ui/mui';
import { numberIn } from '../state-control';

/** Clockwise from the north. */
const POINTS = ['n', 'no', 'o', 'so', 's', 'sw', 'w', 'nw'];
const SECTOR = 360 / POINTS.length;

function pointOf(direction: StateValue): string {
  const degrees = numberIn(direction);
  if (degrees === null || !isKnown(direction)) return String(direction).toLowerCase();
  const sector = Math.round(degrees / SECTOR) % POINTS.length;
  return POINTS[(sector + POINTS.length) % POINTS.length]!;
}

export const windText = (direction: StateValue): string =>
  isKnown(direction) ? MUI.text(`compass_direction_${pointOf(direction)}`) : '?';

export function windPicture(direction: StateValue): string {
  const sector = POINTS.indexOf(pointOf(direction));
  return `icons/wind/${sector < 0 ? 'wind_stateless' : `wind${sector * SECTOR}`}.png`;
}
