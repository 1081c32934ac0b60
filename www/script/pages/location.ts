/** Where the phone stands, as its system finds out. */
import { inTime } from '../core/async';
import { type HostReply, XC } from '../core/host';

/** A phone that finds no satellite may never answer. */
const LOCATING = 20_000;

/** Without coordinates when it can't be told. */
export const ownLocation = (): Promise<HostReply> =>
  inTime(XC.ask('locationservice', 'getCurrentLocation'), LOCATING).catch(() => ({}));
