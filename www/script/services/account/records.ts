/** What the account service tells of an account, and what it keeps for it. */
import { asId, asSwitch, asText, asWord, listOf, openRecordOf, optional, recordOf } from '../../core/readers';
import { reading } from './client';

const words = optional(asText);

const accountRecord = recordOf({
  /** The mail address. */
  account: words,
  name: words,
  surname: words,
  privacy: optional(asSwitch),
});
export type AccountRecord = ReturnType<typeof accountRecord>;

/** A phone that gets push messages. */
const pushDevice = openRecordOf({
  name: asWord,
  /** In the older service only. */
  id: optional(asId),
  uuid: words,
  pushid: words,
});
export type PushDevice = ReturnType<typeof pushDevice>;

/** A backup of a gateway, in the older service only; the newer one has files. */
const backup = openRecordOf({ id: asId, name: asWord });

export const account = reading(accountRecord);
export const names = reading(listOf(asWord));
export const pushDevices = reading(listOf(pushDevice));
export const backups = reading(listOf(backup));
