/**
 * Sends each device one command after another, in the order in which the user gave them: "off" must not overtake an "on"
 * whose answer takes long. There are two exceptions. "Stop" goes out almost at once, as a hand may be under the shade. And
 * a command that may go twice, such as "on", waits only for a while. When the command that it has overtaken is answered
 * after all, it is sent once more: the device may have got the two in the other order.
 */
import { type Done, gatewayError, NO_ANSWER } from '../../script/core/gateway';
import { isTooLate } from '../../script/core/patience';
import type { DeviceCommand } from '../../script/core/records';
import { once } from '../gateway/once';
import { neverLeft } from './meaning';

interface Order {
  isStop: boolean;
  /** Sending it twice does no harm, as with "on". A second step would be one too many. */
  mayRepeat: boolean;
  /** What the user has asked for himself. */
  wish?: DeviceCommand;
  /** When it was asked for. What follows a command at once was asked for with it. */
  at?: number;
  /** Whether the older one can be left out, as this one leads to the same end without it. */
  outdates(older: Order): boolean;
  send(done: Done): void;
  done: Done;
  /** To be called when it is sent once more. Gives whom to tell the answer. */
  beginAgain(): Done;
}
interface Sent extends Order {
  /** Its answer may be lost. */
  isLate?: boolean;
  isOvertaken?: boolean;
  /** The user has been told so: it must not be carried out after all, unless it is a "stop". */
  hasFailed?: boolean;
  isAgain?: boolean;
}
interface Line {
  waiting: Order[];
  /** Commands that the device hasn't answered yet. */
  underWay: Set<Sent>;
  last?: Sent;
  /** Set while a command's caller is told the answer. What he orders then belongs to that command, and goes to `place`. */
  answered?: Sent;
  place: number;
}

/** How long a "stop" lets the command before it arrive: by then it is at the gateway, answered or not. */
const HEAD_START = 500;
/** How long all others that may go twice wait for the answer before them. Gateways hardly ever need longer. */
const PATIENCE = 4000;
/** Gateways answer or time out long before. A driver that forgets to must not lock its device. */
const LONGEST = 60_000;

export class Turns {
  private readonly lines = new Map<number, Line>();

  take(device: number, order: Order): void {
    const line = this.lines.get(device) ?? { waiting: [], underWay: new Set(), place: 0 };
    this.lines.set(device, line);
    order.at = line.answered?.at ?? Date.now();
    if (order.isStop) this.stop(device, line, order);
    else if (line.answered) this.follow(line, line.answered, order);
    else this.insert(line, line.waiting.length, order);
    this.next(device, line);
  }

  /** A "stop" takes the place of all that waits. Those end without an error: the user no longer wants them. */
  private stop(device: number, line: Line, order: Order): void {
    const overtaken = line.waiting.splice(0, line.waiting.length, order);
    if (line.underWay.size) {
      setTimeout(() => {
        if (line.waiting[0] === order) this.send(device, line);
      }, HEAD_START);
    }
    for (const { done } of overtaken) done(null);
  }

  /** What belongs to a command, or is its second try, comes too late once a newer one has gone out or waits. */
  private follow(line: Line, first: Sent, order: Order): void {
    const { last } = line;
    if (last && last !== first && (last.isStop || last.outdates(order))) return order.done(null);
    const newer = line.waiting.slice(line.place).find((waiting) => waiting.outdates(order));
    if (newer) return endWith(newer, [order]);
    this.insert(line, line.place, order);
    line.place = line.waiting.indexOf(order) + 1;
  }

  private insert(line: Line, place: number, order: Order): void {
    const older = line.waiting.slice(0, place);
    const outdated = older.filter((waiting) => order.outdates(waiting));
    endWith(order, outdated);
    line.waiting.splice(0, place, ...older.filter((waiting) => !outdated.includes(waiting)), order);
  }

  private next(device: number, line: Line): void {
    const { underWay, waiting } = line;
    if (line.answered) return;
    if (!waiting.length && !underWay.size) this.lines.delete(device);
    else if (waiting[0] && (!underWay.size || (waiting[0].mayRepeat && [...underWay].every(({ isLate }) => isLate))))
      this.send(device, line);
  }

  private send(device: number, line: Line, order: Sent = line.waiting.shift()!): void {
    if (!order.isAgain) for (const earlier of line.underWay) earlier.isOvertaken = !(earlier.isStop && order.isStop);
    line.underWay.add(order);
    line.last = order;
    const answered = once<Done>((error, reply) => {
      clearTimeout(patience);
      clearTimeout(limit);
      line.underWay.delete(order);
      order.hasFailed = !!error;
      const isAbsent = neverLeft(error);
      const failed = isAbsent ? line.waiting.splice(0) : [];
      line.answered = order;
      line.place = 0;
      try {
        order.done(error, reply);
        for (const { done } of failed) done(error);
      } finally {
        line.answered = undefined;
        const { last } = line;
        const isStillMeant = last?.mayRepeat && (last.isStop || !last.hasFailed);
        if (order.isOvertaken && isStillMeant && !isAbsent && !line.waiting.length)
          this.send(device, line, {
            ...last,
            isLate: false,
            isOvertaken: false,
            isAgain: true,
            done: last.beginAgain(),
          });
        this.next(device, line);
      }
    });
    const patience = setTimeout(() => {
      order.isLate = true;
      this.next(device, line);
    }, PATIENCE);
    const limit = setTimeout(() => answered(gatewayError(NO_ANSWER, 'no answer')), LONGEST);
    if (isTooLate(order.at!)) answered(gatewayError(NO_ANSWER, 'too late'));
    else order.send(answered);
  }
}

/** Those that gave way end as the newer one does. */
function endWith(newer: Order, older: Order[]): void {
  if (!older.length) return;
  const { done } = newer;
  newer.done = (error, reply) => {
    for (const order of older) order.done(error);
    done(error, reply);
  };
}
