/**
 * Entries of a stored list that are no records, such as null. Another writer has left them there: whoever goes through
 * the list finds a record in their place, and the gateway gets them back as they were.
 */
import type { Reply } from '../../script/core/gateway';
import { isRecord } from '../../script/core/readers';

const HELD = '_held';

export const held = (entry: unknown): Reply => (isRecord(entry) ? entry : { [HELD]: entry });

const release = (_name: string, value: unknown): unknown => (isRecord(value) && HELD in value ? value[HELD] : value);
/** The record as it is to be stored. */
export const released = <T>(record: T): T => JSON.parse(JSON.stringify(record, release));
