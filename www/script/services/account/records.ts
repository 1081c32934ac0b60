/** What the account service tells of an account, and what it keeps for it. */
import { asText, asWord, listOf, oneOf, openRecordOf, optional, recordOf } from '../../core/readers';
import { reading } from './client';

const words = optional(asText);

const accountRecord = recordOf({
  /** The mail address. */
  account: asWord,
  name: words,
  surname: words,
  privacy: optional(oneOf(true, false)),
});
export type AccountRecord = ReturnType<typeof accountRecord>;

/** A phone that gets push messages. */
const pushDevice = openRecordOf({
  name: asWord,
  /** In the older service only. */
  id: words,
  uuid: words,
  pushid: words,
});
export type PushDevice = ReturnType<typeof pushDevice>;

/** A backup of a gateway, in the older service only; the newer one has files. */
const backup = openRecordOf({ id: asWord, name: asWord });

export const account = reading(accountRecord);
export const names = reading(listOf(asWord));
export const pushDevices = reading(listOf(pushDevice));
export const backups = reading(listOf(backup));
