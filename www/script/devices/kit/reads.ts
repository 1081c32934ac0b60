/** Reads a device's states again after a command, for devices that don't report what became of it. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { DeviceRecord } from '../../core/records';
import type { Scope } from '../../core/scope';

export interface ReadPlan {
  /** Milliseconds before each read, counted from the answer to the one before. */
  waits: readonly number[];
  /** The reads end once this state has changed. */
  until?: string;
}

/** Hubs need a while to see what their devices did. */
export const untilChanged = (until: string): ReadPlan => ({ waits: [1000, 2000, 4000, 8000], until });

/** The reads end with the view that asked for them. */
export function readAgain(device: DeviceRecord, owner: Scope, { waits, until }: ReadPlan): void {
  const watched = (): unknown => until && CommandHandler.getCurrentState(`${device.index}:${until}`);
  const before = watched();
  const read = ([wait, ...later]: readonly number[]): void => {
    if (wait === undefined || owner.ended) return;
    owner.after(wait, () =>
      CommandHandler.getStatesForDevice(device, () => {
        if (!until || watched() === before) read(later);
      }),
    );
  };
  read(waits);
}
