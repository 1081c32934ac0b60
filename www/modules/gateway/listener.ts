/** The two sockets on which gateways report states, rules and console lines. */
import type { MessageKind, StateMessage } from '../../script/core/gateway';
import { asAnything, asJson, asWord, optional, recordOf } from '../../script/core/readers';
import { type Sender, XC_dgram, type XCUDPSocket } from '../../script/core/shim';
import { stateMessage } from './replies';
import { type Datagram, PORTS } from './wire';

/** A console line of the K2+ comes as text in the message's place. */
type Receive = (message: StateMessage | null, sender: Sender, kind: MessageKind) => void;
type Opened = (error?: Error) => void;

/** Hosts answer at once. */
const LONGEST_OPENING = 5000;

/**
 * Closed, opening or open. Only the socket's own answers and `stop` change that: messages that come after a stop are
 * dropped. A socket that is stopped before it has opened holds its port until then, so the next start takes it over, unless
 * the host has left it without an answer, as when the app was paused meanwhile.
 */
class Listener {
  private socket: XCUDPSocket | null = null;
  private state: 'closed' | 'opening' | 'open' = 'closed';
  private opened: Opened = () => {};
  private began = 0;

  constructor(
    private readonly port: number,
    private readonly receive: Receive,
  ) {}

  /** Nothing happens while it is open or opening. */
  start(opened: Opened): void {
    const isLost = this.state !== 'open' && !!this.socket && Date.now() - this.began > LONGEST_OPENING;
    if (isLost) this.close();
    else if (this.state !== 'closed') return;
    this.state = 'opening';
    this.opened = opened;
    this.socket ??= this.open();
  }
  stop(): void {
    const wasOpen = this.state === 'open';
    this.state = 'closed';
    if (wasOpen) this.close();
  }

  private open(): XCUDPSocket {
    const socket = XC_dgram.createSocket('udp4');
    this.began = Date.now();
    socket.on('listening', () => {
      if (this.state === 'closed') return this.close();
      this.state = 'open';
      this.opened();
    });
    socket.on('error', (error) => {
      // An open socket outlives a failed datagram.
      if (this.state === 'open') return;
      const isAwaited = this.state === 'opening';
      this.state = 'closed';
      this.close();
      if (isAwaited) this.opened(error);
    });
    socket.on('message', (text, sender) => {
      const read = this.state === 'open' && this.socket === socket && parse(text);
      if (read) this.receive(read.message as StateMessage, sender, read.kind);
    });
    socket.bind(this.port);
    return socket;
  }
  private close(): void {
    this.socket?.close();
    this.socket = null;
  }
}

const datagram = recordOf({ kind: asWord, message: asAnything });

/** Anybody in the network can send anything. */
const parse = optional((text): Datagram => {
  const { kind, message } = datagram(asJson(text));
  return { kind, message: kind === 'K2PLUS_MESSAGE' ? asWord(message) : stateMessage(message) };
});

let receiver: Receive = () => {};
const receive: Receive = (...message) => receiver(...message);
const events = new Listener(PORTS.events, receive);
const states = new Listener(PORTS.states, receive);

export function startGatewayEventListener(received: Receive, opened: Opened): void {
  receiver = received;
  events.start(opened);
}
/** Its messages go to the receiver of the first listener. */
export function startGateway1901Listener(opened: Opened): void {
  states.start(opened);
}
export const EventListener = {
  stop: (): void => events.stop(),
  stopPort1901: (): void => states.stop(),
};
