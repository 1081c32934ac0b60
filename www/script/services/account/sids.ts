/** The gateway ids that this app has registered with the cloud for the account that is signed in. */
import { storage } from '../../core/storage';
import type { AccountOperation } from './client';

const KEY = 'registered_sids';

export const registeredSids = {
  list(): string[] {
    const stored = storage.getJson<string[]>(KEY);
    return Array.isArray(stored) ? stored : [];
  },
  add(sid: string): void {
    storage.setJson(KEY, [...new Set([...registeredSids.list(), sid])]);
  },
  /** Another account has to register them anew: for logout, reset and change of account. */
  clear(): void {
    storage.removeItem(KEY);
  },
};

/** The operation that registers one; both forms of the service have it, each at an address of its own. */
export const registration =
  (path: string, isAccepted: (answer: unknown) => boolean = () => true) =>
  (sid: string): AccountOperation => ({
    path,
    query: { sid },
    follow: (answer) => {
      if (!isAccepted(answer)) return Promise.reject();
      registeredSids.add(sid);
      return answer;
    },
    fails: [],
  });
