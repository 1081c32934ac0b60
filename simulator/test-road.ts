/** For tests of whole roads: the app's pages over a simulated home, and a finger that finds buttons by their text. */
import { afterEach, beforeAll, beforeEach, expect, onTestFinished, vi } from 'vitest';
import { startGateway1901Listener, startGatewayEventListener, UXAGatewayAdmin } from '../www/modules/gateway';
import { SystemData } from '../www/modules/systemdata';
import { pause } from '../www/script/core/async';
import type { DeviceRecord } from '../www/script/core/records';
import { View } from '../www/script/core/view';
import { press } from '../www/script/devices/testing';
import { MUpdateHandler } from '../www/script/services/updates';
import { loadTexts } from '../www/script/texts';
import { MUI } from '../www/script/ui/mui';
import { openScreen } from '../www/script/ui/routes';
import { MViewPage } from '../www/script/ui/viewpage';
import { homeConfig } from './config';
import { createHome, type Home } from './home';
import { recognise } from './recognising';
import { installTestHost, type TestHost } from './test-host';

class Below extends View {
  render(): void {}
}

/** Screens are loaded, and the gateway takes its time. */
export const settled = <T>(check: () => T | Promise<T>): Promise<T> =>
  vi.waitFor(check, { timeout: 10_000, interval: 5 });

/** What can be tapped on the top page or in a dialog, by its text. */
export const button = (name: string): HTMLElement | undefined =>
  [...document.querySelectorAll<HTMLElement>('[role=button], [role=tab], button')].findLast(
    (element) => element.textContent?.trim().toLowerCase() === name.toLowerCase() && !element.closest('[inert]'),
  );
const isBusy = (): boolean => !!document.querySelector('.inactive-overlay.waiting:not(.fading)');
/** While something runs, nothing below its overlay can be used. */
const isCovered = (element: HTMLElement): boolean => !element.closest('.dialog') && isBusy();
/** Until what the user has begun is over, for so many milliseconds at most. */
const ended = (timeout: number): Promise<unknown> =>
  vi.waitFor(() => expect(isBusy()).toBe(false), { timeout, interval: 5 }).catch(() => {});

export async function tapOn(...names: string[]): Promise<void> {
  for (const name of names) {
    const found = await settled(() => {
      const element = button(name) ?? expect.fail(`no "${name}"`);
      return isCovered(element) ? expect.fail(`"${name}" is covered`) : element;
    });
    press(found);
    found.blur();
  }
}
/** The latest; one before it may still be fading. */
export const notice = (): string => [...document.querySelectorAll('.noty')].at(-1)?.textContent ?? '';
export const field = (name: string): HTMLInputElement | null => document.querySelector(`input[name=${name}]`);

let home: Home;

/** Each test begins on a page named "below", in a home with the main gateway. */
export function useHome(): { readonly home: Home } {
  let host: TestHost;
  beforeAll(() => loadTexts('en'));
  beforeEach(async () => {
    home = createHome({ patience: 20 });
    host = installTestHost(home);
    SystemData.save(homeConfig(['home']));
    UXAGatewayAdmin.detectedGateways = {};
    document.body.replaceChildren();
    MUI.init();
    new MViewPage({ id: 'below', view: new Below(), asRoot: true });
    // A socket that is still opening when a test ends would be taken over by the next, whose home doesn't know it.
    await Promise.all([
      new Promise((opened) => startGatewayEventListener(MUpdateHandler._onUpdate, opened)),
      new Promise((opened) => startGateway1901Listener(opened)),
    ]);
    MUpdateHandler.openSocket();
  });
  afterEach(async () => {
    vi.useRealTimers();
    await ended(300);
    new MViewPage({ id: 'end', view: new Below(), asRoot: true });
    MUpdateHandler.stopSocket();
    host.close();
    // What still runs fails now, and must tell it on this test's page.
    await ended(3000);
    await pause(20);
    vi.restoreAllMocks();
  });
  return {
    get home() {
      return home;
    },
  };
}

/** The next request to this address, or with these words, is carried out, and nobody gets an answer. */
export function loseAnswer(home: Home, words: string): void {
  const http = home.http.bind(home);
  let isLost = false;
  onTestFinished(() => expect(isLost, `a request with "${words}" has come`).toBe(true));
  const spy = vi.spyOn(home, 'http').mockImplementation(async (request) => {
    if (!(request.url + new TextDecoder().decode(request.body)).includes(words)) return http(request);
    isLost = true;
    spy.mockRestore();
    await http(request);
    throw new Error('lost');
  });
}

/** The network goes with the answer to the next request with these words, and comes back when that is called for. */
export function cutNetwork(home: Home, words: string): () => void {
  const http = home.http.bind(home);
  let isCut = false;
  const spy = vi.spyOn(home, 'http').mockImplementation(async (request) => {
    const reply = isCut ? null : await http(request);
    isCut ||= (request.url + new TextDecoder().decode(request.body)).includes(words);
    return isCut || !reply ? Promise.reject(new Error('cut')) : reply;
  });
  return () => spy.mockRestore();
}

/** Goes through "Add device" by the texts on its lists and buttons, up to the new device's settings. */
export async function taughtIn(...choices: string[]): Promise<DeviceRecord> {
  const known = SystemData.getDevices().length;
  openScreen('add-device', 2);
  await tapOn(...choices);
  await settled(() => expect(field('name')).not.toBeNull());
  const devices = SystemData.getDevices();
  expect(devices.length).toBeGreaterThan(known);
  // Only the app's user knows what some devices are.
  home.app = { gateways: SystemData.getGateways(), rooms: SystemData.getRooms(), devices };
  recognise(home);
  return devices.at(-1)!;
}
