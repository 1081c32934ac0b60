/** Strikes at the beginning of each minute. */
export const MINUTE = 60_000;

export class Clock {
  private timer: ReturnType<typeof setTimeout> | undefined;
  private struck = 0;

  constructor(private readonly strike: (now: Date) => void) {}

  get isRunning(): boolean {
    return !!this.timer;
  }
  start(): void {
    this.stop();
    const coming = (Math.floor(Date.now() / MINUTE) + 1) * MINUTE;
    // Timers may fire a millisecond early: then this minute has struck already.
    const next = coming === this.struck ? coming + MINUTE : coming;
    this.timer = setTimeout(() => {
      const now = Math.max(Date.now(), next);
      this.struck = Math.floor(now / MINUTE) * MINUTE;
      this.strike(new Date(now));
    }, next - Date.now());
    this.timer.unref?.();
  }
  stop(): void {
    clearTimeout(this.timer);
    this.timer = undefined;
  }
}
