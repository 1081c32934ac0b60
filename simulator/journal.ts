/** What has happened in the simulated home lately, for whoever watches its automation. */
import type { StateMap } from '../www/script/core/records';
import type { SimulatedDevice } from './gateway/device';
import type { SimulatedGateway } from './gateway/gateway';

export interface Happening {
  time: Date;
  gateway: SimulatedGateway;
  /** A device has told this, or a rule has run or was switched. */
  device?: SimulatedDevice;
  states?: StateMap;
  rule?: string;
  /** What became of the rule, such as "armed", or what the device did that is no state. */
  what?: string;
}

const LONGEST = 80;
/** Reports on the way of a drive, and of one command, are one event. */
const TOGETHER = 2500;

export class Journal {
  readonly happenings: Happening[] = [];

  /** The newest comes first. */
  add(event: Omit<Happening, 'time'>): void {
    const time = new Date();
    const last = this.happenings[0];
    if (event.device && last?.device === event.device && time.getTime() - last.time.getTime() < TOGETHER) {
      Object.assign(last, { time, states: { ...last.states, ...event.states } });
      return;
    }
    this.happenings.unshift({ time, ...event });
    this.happenings.length = Math.min(this.happenings.length, LONGEST);
  }
}
