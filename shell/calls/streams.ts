/** "tcpsocket" and "websocket". */
import { StringDecoder } from 'node:string_decoder';
import { toBytes, toText } from '../text';
import { type HostFunction, NO_REPLY } from './call';
import { runStream } from './sockets';

/**
 * Also used when the page gives zero or something that is no number.
 */
const CONNECT_TIMEOUT = 2000;

const connect: HostFunction = ({ host, port, timeout, encoding }, page, tell) => {
  const peer = { address: String(host ?? 'localhost'), port: Number(port) };
  // The returned promise lasts as long as the connection; until then everything reaches the page
  // through tell.
  return runStream(page.tcp, tell, reader(encoding), (events) =>
    page.network.connectTcp(peer, Number(timeout) || CONNECT_TIMEOUT, events),
  );
};

/** A character of several bytes may arrive in two parts. */
function reader(encoding: unknown): (data: Uint8Array) => string {
  // Each part is decoded on its own here, as "binary" when no encoding is given.
  if (!/^utf-?8$/i.test(String(encoding))) return (data) => toText(data, encoding ?? 'binary');
  // One decoder for each connection, since it keeps the bytes of an unfinished character: "ü" is
  // C3 BC, and when C3 ends one part, the letter comes with the next.
  const decoder = new StringDecoder('utf8');
  return (data) => decoder.write(Buffer.from(data));
}

const open: HostFunction = ({ url }, page, tell) =>
  runStream(page.web, tell, toText, (events) => page.network.connectWebSocket(String(url), events));

export const tcpsocket: Record<string, HostFunction> = {
  connect,
  write: ({ msg, encoding, socketID }, page) => {
    page.tcp.get(socketID).write(toBytes(msg, encoding));
    return NO_REPLY;
  },
  end: ({ socketID }, page) => {
    // Called only for its error: close passes over an unknown id in silence. Closing then ends the
    // promise that connect is still waiting on.
    page.tcp.get(socketID);
    page.tcp.close(socketID);
    return NO_REPLY;
  },
};

export const websocket: Record<string, HostFunction> = {
  open,
  send: ({ msg, socketID }, page) => page.web.get(socketID).write(toBytes(msg)),
  close: ({ socketID }, page) => page.web.close(socketID),
};
