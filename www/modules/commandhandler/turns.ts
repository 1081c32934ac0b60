/**
 * One command after another for each device, in the order in which the user gave them: "off" must not overtake an "on"
 * whose answer takes long. "Stop" is the exception, since a finger on it may have a hand under the shade.
 */
import { type Done, type GatewayError, gatewayError, NO_ANSWER } from '../../script/core/gateway';
import { once } from '../gateway/once';

interface Order {
  send(done: Done): void;
  done: Done;
}
interface Line {
  waiting: Order[];
  /** Commands without an answer yet: more than one only while a "stop" has gone ahead. */
  underWay: number;
  /** Where the next order goes while an answer is told: what follows a command at once belongs to it. */
  place: number | null;
}

/** How long a "stop" lets the command before it arrive: by then it is at the gateway, answered or not. */
const HEAD_START = 500;
/** Gateways answer or time out long before. A driver that forgets to must not lock its device. */
const LONGEST = 60_000;

/** With no gateway at the other end, those that wait would only fail one after another. */
const isUnreachable = (error: GatewayError | null): boolean => error?.code === NO_ANSWER;

export class Turns {
  private readonly lines = new Map<number, Line>();

  take(device: number, isStop: boolean, send: Order['send'], done: Done): void {
    const line = this.lines.get(device) ?? { waiting: [], underWay: 0, place: null };
    this.lines.set(device, line);
    const order = { send, done };
    if (isStop) return this.stop(device, line, order);
    if (line.place === null) line.waiting.push(order);
    else line.waiting.splice(line.place++, 0, order);
    this.next(device, line);
  }

  /** It takes the place of all that waits: the user has thought better of it, so they end without an error. */
  private stop(device: number, line: Line, order: Order): void {
    const overtaken = line.waiting.splice(0, line.waiting.length, order);
    this.next(device, line);
    if (line.underWay && line.waiting.includes(order)) {
      setTimeout(() => {
        if (line.waiting[0] === order) this.send(device, line);
      }, HEAD_START);
    }
    for (const { done } of overtaken) done(null);
  }

  private next(device: number, line: Line): void {
    if (line.underWay || line.place !== null) return;
    if (line.waiting.length) this.send(device, line);
    else this.lines.delete(device);
  }

  private send(device: number, line: Line): void {
    const order = line.waiting.shift()!;
    line.underWay++;
    const answered = once<Done>((error, reply) => {
      clearTimeout(limit);
      line.underWay--;
      const failed = isUnreachable(error) ? line.waiting.splice(0) : [];
      line.place = 0;
      try {
        order.done(error, reply);
        for (const { done } of failed) done(error);
      } finally {
        line.place = null;
        this.next(device, line);
      }
    });
    const limit = setTimeout(() => answered(gatewayError(NO_ANSWER, 'no answer')), LONGEST);
    order.send(answered);
  }
}
