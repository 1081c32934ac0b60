/** Errors that nobody caught: each is shown, and kept for the support form. */
import { APP } from './app';
import { storage } from './storage';

interface ErrorEntry {
  url: string;
  message: string;
  trace: string[];
  function: string[];
  error: string;
  date: number;
}

const KEY = 'errorLog';
const MAX_ENTRIES = 20;
/** "    at name (file:line:column)" or "    at file:line:column". */
const FRAME = /^\s*at (?:(.*?) \()?(.*?):(\d+):(\d+)\)?$/;

export const readErrorLog = (): ErrorEntry[] => {
  const log = storage.getJson<ErrorEntry[]>(KEY);
  return Array.isArray(log) ? log : [];
};

/** Nothing more can be kept until the user has made room. */
export const isStorageFull = (error: unknown): boolean => (error as Error | null)?.name === 'QuotaExceededError';

/** `show` gets a message in development only; users are told in their own words. */
export function handleErrors(show: (message: string | undefined, error: unknown) => void): void {
  const handle = (message: string, url: string, line: number, error: unknown): void => {
    show(APP.mode === 'development' ? `Fehler: ${message} ${url.split('/').pop()}:${line}` : undefined, error);
    if (!isStorageFull(error)) log(message, url, error);
  };
  window.addEventListener('error', ({ message, filename, lineno, error }) => {
    // Older web views tell so of lists that they lay out bit by bit: nothing has failed.
    if (!message.startsWith('ResizeObserver loop')) handle(message, filename, lineno, error);
  });
  window.addEventListener('unhandledrejection', ({ reason }) =>
    handle(String(reason?.message ?? reason), '', 0, reason),
  );
}

function log(message: string, url: string, error: unknown): void {
  const entries = readErrorLog().slice(-(MAX_ENTRIES - 1));
  const frames = error instanceof Error ? (error.stack ?? '').split('\n').map((line) => FRAME.exec(line)) : [];
  const found = frames.filter((frame) => frame !== null);
  if (found.length) {
    entries.push({
      url,
      message,
      trace: found.map(([, , file, line, column]) => `${file}: ${line}:${column}`),
      function: found.map(([, name]) => name ?? ''),
      error: String(error),
      date: Date.now(),
    });
  }
  storage.setJson(KEY, entries);
}
