/** When a program of this project has to end. */
import { isRunning } from './data/folders';

/** A signal that comes twice within this time was sent to npm and to this program, and both pass it on. */
const ECHO = 1000;

/** Lasts until somebody ends the program, or npm that started it: not every shell between them passes a signal on. */
export function interrupted(): Promise<void> {
  const starter = process.ppid;
  return new Promise((resolve) => {
    let since = 0;
    const end = (): void => {
      if (since && Date.now() - since > ECHO) process.exit(1);
      since ||= Date.now();
      resolve();
    };
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.on(signal, end);
    const hasEnded = (): boolean => process.ppid !== starter || !isRunning(starter);
    if (process.env.npm_lifecycle_event) setInterval(() => hasEnded() && resolve(), 500).unref();
  });
}
