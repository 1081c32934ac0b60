/** The development gallery for the tests of one file, which share a browser and a server. */
import type { Browser } from 'playwright-core';
import { afterAll, beforeAll } from 'vitest';
import { type Gallery, launch, openGallery, type Size, serve } from './browser';

/** The result opens the gallery on a new screen. */
export function useGallery(): (size?: Size) => Promise<Gallery> {
  let browser: Browser;
  let server: Awaited<ReturnType<typeof serve>>;
  beforeAll(async () => {
    [browser, server] = await Promise.all([launch(), serve()]);
  });
  afterAll(() => Promise.all([browser?.close(), server?.close()]));
  return (size) => openGallery(browser, server.url, size);
}
