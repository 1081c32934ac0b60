/*
 * Sends requests through the fetch branch to a local server whose /moved answers 302 to /, once
 * with redirects followed and once without.
 */
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it } from 'vitest';
import { request } from './web';

it('follows a redirect in a plain browser too only where that is allowed', async () => {
  const server = createServer(({ url }, reply) => {
    const isMoved = url === '/moved';
    reply.writeHead(isMoved ? 302 : 200, { 'Access-Control-Allow-Origin': '*', ...(isMoved && { Location: '/' }) });
    reply.end('here');
  });
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening));
  try {
    const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}/moved`;
    expect(await request({ url })).toMatchObject({ status: 200, text: 'here' });
    // fetch gets redirect 'error' here and rejects, as it could not tell where the redirect leads.
    await expect(request({ url, allowRedirect: false })).rejects.toThrow();
  } finally {
    server.close();
  }
});
