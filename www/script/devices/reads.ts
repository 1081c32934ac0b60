/** Reads a device's states again after a command, for devices that don't report what became of it. */
import { CommandHandler } from '../../modules/commandhandler';
import type { DeviceRecord, StateValue } from '../core/records';
import type { Scope } from '../core/scope';

export interface ReadPlan {
  /** Milliseconds before each read, counted from the answer to the one before. */
  waits: readonly number[];
  /** The reads end once this state has changed or, where values are named, reads one of them. */
  until?: readonly [state: string, ...values: StateValue[]];
}

/** For what answers a command only after it has been carried out. */
export const AT_ONCE: ReadPlan = { waits: [0] };

/** Few doors and shades take longer from end to end. */
export const WHOLE_WAY = 30_000;

/** Hubs need a while to see what their devices did. */
export const untilChanged = (state: string): ReadPlan => ({ waits: [1000, 2000, 4000, 8000], until: [state] });

/** Follows a drive until it has arrived, for a minute at most. */
export const untilReads = (state: string, values: StateValue[], every = 4000): ReadPlan => ({
  waits: [500, ...Array<number>(Math.ceil(60_000 / every)).fill(every)],
  until: [state, ...values],
});

/** The reads of one view. They end with the view, and with its next command. */
export class LaterReads {
  private current?: Scope;

  constructor(
    private readonly device: DeviceRecord,
    private readonly owner: Scope,
    private readonly failed?: () => void,
  ) {}

  /** To be called with the command; what comes back starts the reads once the device has it. */
  prepare({ waits, until }: ReadPlan = { waits: [] }): () => void {
    this.current?.end();
    const scope = this.owner.child();
    this.current = scope;
    const [state, ...values] = until ?? [];
    const watched = (): StateValue => CommandHandler.getCurrentState(`${this.device.index}:${state}`);
    const before = watched();
    const isOver = (): boolean => !!state && (values.length ? values.includes(watched()) : watched() !== before);
    const read = ([wait, ...later]: readonly number[]): void => {
      if (wait === undefined) return;
      scope.after(wait, () =>
        CommandHandler.getStatesForDevice(
          this.device,
          scope.guard((error) => {
            if (error) this.failed?.();
            if (!isOver()) read(later);
          }),
        ),
      );
    };
    return () => read(waits);
  }
}
