/**
 * What the page's host script and the shell tell each other over their one web socket, as JSON texts. What the page has
 * done in one go comes as one list, so that it is saved together.
 */

/** A reply to the page. `close: 1` marks the last one of a call. */
export type Reply = Record<string, unknown>;

export type Hook = 'applicationPause' | 'applicationResume' | 'applicationWillExit';

export type PageMessage =
  /** `call` numbers the calls of one page; without it nobody waits for a reply. */
  | { call?: number; target: string; func: string; args: Record<string, unknown> }
  /** The hook that was called under this number has completed. */
  | { completed: number }
  /** Changes in the page's lasting storage; null removes an entry. `whole` replaces all that was known. */
  | { stored: Record<string, string | null>; whole?: boolean };

export type ShellMessage = { call: number; result: Reply } | { hook: Hook; number: number } | { end: Ending };

/** Why a page is given up: the program ends, the app alone does, or it was opened in another window. */
export type Ending = 'program' | 'app' | 'window';

/** What the host script must know before the shell can answer its first call. */
export interface StartData {
  osVersion: string;
  documents: string;
  /** The lasting storage as the last run left it; null when there was none. */
  storage: Record<string, string> | null;
  /** The page that was connected last: it alone may know its storage better than the shell. */
  lastPage?: string;
  /** The home around the page is simulated. */
  isSimulated?: boolean;
}
