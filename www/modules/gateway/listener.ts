/** The two sockets on which gateways report states, rules and console lines. */
import type { MessageKind, Reply, StateMessage } from '../../script/core/gateway';
import { type Sender, XC_dgram, type XCUDPSocket } from '../../script/core/shim';
import { isRecord } from './replies';
import { type Datagram, PORTS } from './wire';

/** A console line of the K2+ comes as text in the message's place. */
export type Receive = (message: StateMessage | null, sender: Sender, kind: MessageKind) => void;
export type Opened = (error?: Error) => void;

/**
 * Closed, opening or open. Only the socket's own answers and `stop` change that: messages that come after a stop are
 * dropped. A socket that is stopped before it has opened holds its port until then, so the next start takes it over.
 */
class Listener {
  private socket: XCUDPSocket | null = null;
  private state: 'closed' | 'opening' | 'open' = 'closed';
  private opened: Opened = () => {};

  constructor(
    private readonly port: number,
    private readonly receive: Receive,
  ) {}

  /** Nothing happens while it is open or opening. */
  start(opened: Opened): void {
    if (this.state !== 'closed') return;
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
      const datagram = this.state === 'open' && this.socket === socket && parse(text);
      if (datagram) this.receive(datagram.message as StateMessage, sender, datagram.kind);
    });
    socket.bind(this.port);
    return socket;
  }
  private close(): void {
    this.socket?.close();
    this.socket = null;
  }
}

const isText = (value: unknown): boolean => typeof value === 'string';
const isNumber = (value: unknown): boolean => typeof value === 'number';
const isValue = (value: unknown): boolean => isText(value) || isNumber(value) || typeof value === 'boolean';

/** What the fields that the app reads must be. */
const FIELDS: Record<string, (value: unknown) => boolean> = {
  type: isText,
  adr: isText,
  _ver: isText,
  sid: (value) => isText(value) || isNumber(value),
  id: (value) => isText(value) || isNumber(value),
  gateway: isNumber,
  state: (value) => isText(value) || (isRecord(value) && !Array.isArray(value)),
};

const only = (record: Reply, accepts: (name: string, value: unknown) => boolean): Reply =>
  Object.fromEntries(Object.entries(record).filter(([name, value]) => accepts(name, value)));

/** Anybody in the network can send anything. A field or a state that can't be what it says counts as not sent. */
function readMessage(message: unknown): StateMessage | null {
  if (!isRecord(message)) return null;
  const read: StateMessage = only(message, (name, value) => FIELDS[name]?.(value) ?? true);
  if (isRecord(read.state)) read.state = only(read.state, (_name, value) => isValue(value));
  return read;
}

function parse(text: string): Datagram | null {
  try {
    const { kind, message } = JSON.parse(text) as Datagram;
    if (!isText(kind) || !kind) return null;
    const isConsole = kind === 'K2PLUS_MESSAGE';
    const read = isConsole ? isText(message) && message : readMessage(message);
    return read ? { kind, message: read } : null;
  } catch {
    return null;
  }
}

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
