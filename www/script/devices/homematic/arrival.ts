/** Drives behind the cloud report nothing. They are asked soon after a command, and once when they should have arrived. */
import { type ReadPlan, WHOLE_WAY } from '../reads';

export const SOON: ReadPlan = { waits: [1500] };
const WAYS = ['up', 'down', 'open', 'close', 'position'];
const isOnItsWay = (command: string): boolean => WAYS.includes(command);

/** A row's picture shows nothing of the way, so one reading at its end is enough. */
export const readsOfRow = (command: string): ReadPlan => (isOnItsWay(command) ? { waits: [WHOLE_WAY] } : SOON);
export const readsOfScreen = (command: string): ReadPlan =>
  isOnItsWay(command) ? { waits: [...SOON.waits, WHOLE_WAY] } : SOON;
