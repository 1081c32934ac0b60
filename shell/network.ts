/**
 * What the shell needs of a network. The real one opens sockets; the simulated home answers for the addresses that
 * are its own. Bodies and datagrams are bytes: text is the business of whoever sends it.
 */
export interface HttpRequest {
  method: string;
  url: string;
  headers: Record<string, string>;
  body?: Uint8Array;
  /** Milliseconds until the request fails with "timeout". */
  timeout?: number;
  allowRedirect: boolean;
  /** Bytes of the largest body that is taken, unpacked. */
  largestBody?: number;
}

export interface HttpReply {
  status: number;
  /** Names in lower case. */
  headers: Record<string, string>;
  body: Uint8Array;
}

export interface Peer {
  address: string;
  port: number;
}

export interface DatagramSocket {
  send(data: Uint8Array, to: Peer): Promise<void>;
  close(): void;
}

/** A connected TCP or web socket. */
export interface StreamSocket {
  write(data: Uint8Array): void;
  close(): void;
}

export interface StreamEvents {
  data(data: Uint8Array): void;
  error(message: string): void;
  timeout?(): void;
  closed(): void;
}

export interface Network {
  http(request: HttpRequest): Promise<HttpReply>;
  /** Rejects with the code "EADDRINUSE" when the port is taken. */
  bindDatagram(
    port: number,
    family: 'ipv4' | 'ipv6',
    receive: (data: Uint8Array, from: Peer) => void,
  ): Promise<DatagramSocket>;
  connectTcp(to: Peer, timeout: number, events: StreamEvents): Promise<StreamSocket>;
  connectWebSocket(url: string, events: StreamEvents): Promise<StreamSocket>;
}

/** A part of the network that answers for some addresses itself. `owns` is asked with the host name or address. */
export interface VirtualNetwork extends Network {
  owns(host: string): boolean;
  /** The app's own address inside this network. */
  readonly address?: string;
  /** Joins a Wi-Fi network that is in reach. Rejects with a message for the user when there is none or the key is wrong. */
  joinWifi?(ssid: string, password: string): Promise<void>;
}
