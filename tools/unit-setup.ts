/**
 * For each test: an app that has stored nothing. For each file: what still fades ends before the page is taken away, and
 * notices that would go later are gone.
 */
import { afterAll, beforeEach, vi } from 'vitest';
import { XC } from '../www/script/core/host';
// jsdom doesn't know "inert" either: tests look for what can be tapped by the attribute.
import '../www/script/core/older';
import { credentials, runStorage } from '../www/script/core/storage';

const LONGEST_FADE = 400;

beforeEach(() => {
  localStorage.clear();
  runStorage.load({});
  // No host is there yet that could be told.
  const host = vi.spyOn(XC, 'callHost').mockReturnValue();
  for (const key of credentials.keys()) credentials.remove(key);
  host.mockRestore();
});
afterAll(async () => {
  vi.useRealTimers();
  await new Promise((resolve) => setTimeout(resolve, LONGEST_FADE));
  document.body.replaceChildren();
});
