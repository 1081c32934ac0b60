/** The commands that wait for the one under way: drives forget what comes while they are still answering. */
import { MDemoHandler } from '../../core/modes';
import type { DeviceCommand } from '../../core/records';

export class CommandQueue {
  private waiting: DeviceCommand[] = [];
  private last?: string;
  private isRunning = false;

  constructor(
    /** `next` is to be called once the device has taken the command. */
    private readonly send: (command: DeviceCommand, next: () => void) => void,
    private readonly ended: () => void = () => {},
  ) {}

  /** Repeats are sent as often as they were given. Another command takes the place of all that wait. */
  take(command: DeviceCommand): void {
    if (MDemoHandler.isDemo()) return;
    this.waiting = command.value === this.last ? [...this.waiting, command] : [command];
    this.last = command.value;
    // "Stop" never waits: somebody may have a hand under the shade.
    if (!this.isRunning || command.value === 'stop') this.next();
  }
  /** To be called when a command has failed: nothing that waits is sent any more. */
  clear(): void {
    this.waiting = [];
    this.isRunning = false;
  }

  private next(): void {
    const command = this.waiting.shift();
    this.isRunning = !!command;
    if (command) this.send(command, () => this.next());
    else this.ended();
  }
}
