/** Serves one simulated gateway on this computer's real sockets, HTTP and UDP. */
import { createSocket } from 'node:dgram';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { text } from 'node:stream/consumers';
import type { SimulatedGateway } from './gateway/gateway';
import type { Home } from './home';
import { webRequest } from './web';

const LOOPBACK = '127.0.0.1';

interface ServedGateway {
  /** Host and port; stands for the gateway's IP address in a record. */
  address: string;
  close(): Promise<void>;
}

/** Its reports go to the given UDP port. */
export async function serveGateway(home: Home, gateway: SimulatedGateway, reportTo: number): Promise<ServedGateway> {
  const server = createServer(async (request, response) => {
    const body = new TextEncoder().encode(await text(request));
    const url = `http://${LOOPBACK}${request.url}`;
    const headers = request.headers as Record<string, string>;
    const reply = await gateway.answer(
      webRequest({ method: request.method ?? 'GET', url, headers, body, allowRedirect: false }),
    );
    response.writeHead(reply.status, reply.headers).end(reply.body);
  });
  server.listen(0, LOOPBACK);
  await once(server, 'listening');
  const reports = createSocket('udp4');
  const stop = home.watch((_port, datagram) => reports.send(datagram, reportTo, LOOPBACK));
  return {
    address: `${LOOPBACK}:${(server.address() as AddressInfo).port}`,
    async close() {
      stop();
      reports.close();
      server.close();
      server.closeAllConnections();
    },
  };
}
