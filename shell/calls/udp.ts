/** "udpsocket": datagrams, with texts as messages. */
import type { DatagramSocket } from '../network';
import { toBytes, toText } from '../text';
import { type HostFunction, messageOf, type PageContext } from './call';

/** Lasts until the page closes the socket. A page that binds a socket anew loses the old one. */
const bind: HostFunction = async ({ port, type, socketID }, page, tell) => {
  page.udp.close(socketID);
  const socket = await open(page, Number(port) || 0, type, (data, from) => tell({ msg: toText(data), ...from }));
  const { id, closed } = page.udp.add(socket);
  tell({ socketID: id });
  await closed;
};

/** A socket that was never bound sends from a port of its own, where no answers are heard. */
const send: HostFunction = async ({ msg, host, port, type, socketID }, page) => {
  const to = { address: String(host), port: Number(port) };
  if (socketID) return page.udp.get(socketID).send(toBytes(msg), to);
  const socket = await open(page, 0, type, () => {});
  try {
    await socket.send(toBytes(msg), to);
  } finally {
    socket.close();
  }
};

/** The page knows a blocked port by its number in the message. */
async function open(
  page: PageContext,
  port: number,
  type: unknown,
  receive: Parameters<PageContext['network']['bindDatagram']>[2],
): Promise<DatagramSocket> {
  try {
    return await page.network.bindDatagram(port, type === 'ipv6' ? 'ipv6' : 'ipv4', receive);
  } catch (error) {
    throw new Error(`UDP port ${port} cannot be opened: ${messageOf(error)}`);
  }
}

export const udpsocket = {
  bind,
  send,
  close: (({ socketID }, page) => page.udp.close(socketID)) as HostFunction,
};
