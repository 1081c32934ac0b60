/** A camera's recordings: its cloud tells when something began and ceased to move, and which pieces of video it has. */
import { asId, asNumber, asWord, listOf, optional, recordOf } from '../../core/readers';

const cameraEvent = recordOf({
  type: asWord,
  /** Seconds since 1970. */
  time: asNumber,
});
type CameraEvent = ReturnType<typeof cameraEvent>;
/** Without a marker there are no older ones. */
export const eventPage = recordOf({ items: listOf(cameraEvent), next_page: optional(asId) });
export type PageMarker = string | number;

interface Motion {
  time: number;
  duration: number;
}
/** Milliseconds. */
const videoPiece = recordOf({ start_time: asNumber, duration: asNumber });
export type VideoPiece = ReturnType<typeof videoPiece>;
export const videoPieces = listOf(videoPiece);

const byTime = (one: { time: number }, other: { time: number }): number => one.time - other.time;

/** Each start lasts until the next end; one without an end lasts until now. */
export function motionsIn(events: CameraEvent[], now = Date.now() / 1000): Motion[] {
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
