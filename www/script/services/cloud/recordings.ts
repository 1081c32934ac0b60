/** A camera's recordings: its cloud tells when something began and ceased to move, and which pieces of video it has. */

export interface CameraEvent {
  type: string;
  /** Seconds since 1970. */
  time: number;
}
export interface Motion {
  time: number;
  duration: number;
}
/** Milliseconds. */
export interface VideoPiece {
  start_time: number;
  duration: number;
}

const byTime = (one: { time: number }, other: { time: number }): number => one.time - other.time;

const isEvent = (event: CameraEvent | null): boolean =>
  typeof event?.type === 'string' && typeof event.time === 'number';

/** Each start lasts until the next end; one without an end lasts until now. */
export function motionsIn(told: CameraEvent[], now = Date.now() / 1000): Motion[] {
  const events = told.filter(isEvent);
  const ends = events.filter(({ type }) => type.includes('motion/finished')).sort(byTime);
  return events
    .filter(({ type }) => type.includes('motion/started'))
    .sort(byTime)
    .map(({ time }) => ({ time, duration: (ends.find((end) => end.time > time)?.time ?? now) - time }));
}

/** The pieces that begin after each motion; motions without any are left out. */
export function piecesOf(motions: Motion[], pieces: VideoPiece[]): VideoPiece[][] {
  return motions
    .map(({ time }) => pieces.filter((piece) => piece.start_time > time * 1000))
    .filter((found) => found.length > 0);
}
