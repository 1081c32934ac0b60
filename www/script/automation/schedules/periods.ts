/** The five periods of a day. Each begins where the one before it ends; the last one ends at midnight. */
import { pad } from '../../core/format';

export interface Period {
  /** "08:00" */
  start: string;
  command: 'temperature';
  /** Degrees, such as "20.5". */
  value: string;
}

export const DAY = 24 * 60;
const SHORTEST = 45;
const STEP = 5;

const LOWEST = 5;
export const HIGHEST = 30;

const minutesOf = (time: string): number => {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
};
export const timeOf = (minutes: number): string => `${pad(Math.floor(minutes / 60))}:${pad(minutes % 60)}`;

/** In minutes. The first period begins at midnight, whatever is stored. */
export const beginOf = (periods: readonly Period[], index: number): number =>
  index === 0 ? 0 : index < periods.length ? minutesOf(periods[index]!.start) : DAY;

/** Moves the end of a period, as far as it and the next one keep their shortest time. */
export function moveEnd(periods: Period[], index: number, minutes: number): void {
  const next = periods[index + 1];
  if (!next) return;
  const start = Math.round(beginOf(periods, index) / STEP) * STEP;
  const earliest = start + SHORTEST;
  const latest = Math.floor((beginOf(periods, index + 2) - SHORTEST) / STEP) * STEP;
  const end = Math.max(earliest, Math.min(latest, Math.round(minutes / STEP) * STEP));
  periods[index]!.start = timeOf(start);
  next.start = timeOf(end);
}

export function setTemperature(period: Period, degrees: number): void {
  const half = Math.round(degrees * 2) / 2;
  period.value = Math.max(LOWEST, Math.min(HIGHEST, half)).toFixed(1);
}
