/** "SYSTEM", and the small targets of the device: its place, its Wi-Fi, its protected storage. */
import { networkInterfaces } from 'node:os';
import { type HostFunction, NO_REPLY } from './call';

/**
 * Does nothing, so that pages that call these get no error.
 */
const accept: HostFunction = () => {};

/** Other schemes start programs or open files. */
const OUTSIDE = ['http:', 'https:', 'mailto:'];

export const SYSTEM: Record<string, HostFunction> = {
  hideStartscreen: accept,
  enableRotation: accept,
  log: ({ line }) => console.log(String(line)),
  exit: (_args, page) => page.exit(),
  // The address known for the home network goes before a guess from this computer's interfaces.
  getIP: (_args, page) => ({ ip: page.network.home?.address ?? ownAddress() }),
  loadUrl: async ({ url }, page) => {
    const address = new URL(String(url));
    if (!OUTSIDE.includes(address.protocol)) throw new Error(`addresses with ${address.protocol} are not opened`);
    await page.openOutside(address.href);
  },
  startApp: () => {
    throw new Error('A computer has none of the apps of a phone.');
  },
};

function ownAddress(): string {
  const addresses = Object.values(networkInterfaces()).flat();
  // The first IPv4 address that other devices could use; without a network only the loopback
  // address is left.
  return addresses.find((address) => address?.family === 'IPv4' && !address.internal)?.address ?? '127.0.0.1';
}

export const credentials: Record<string, HostFunction> = {
  // Both kinds are given separately, so that the page can tell lasting entries from those that end
  // with the program.
  load: (_args, { credentials }) => ({
    entries: credentials.entries(),
    ofRun: Object.fromEntries(credentials.ofRun),
  }),
  read: ({ key }, page) => ({ value: page.credentials.get(String(key)) }),
  write: ({ key, value }, page) => page.credentials.set(String(key), String(value)),
  // An unknown key is no error, and then nothing is reported as changed.
  remove: ({ key }, page) => page.credentials.remove(String(key)),
  /** Until the program ends; without a value no longer. */
  hold: ({ key, value }, { credentials: { ofRun } }) => {
    // Only the entry of this run goes; a stored one with the same key stays.
    if (value === undefined) ofRun.delete(String(key));
    else ofRun.set(String(key), String(value));
  },
};

/** Lasts as long as the page: it learns of all that happens to its records. */
export const records: Record<string, HostFunction> = {
  watch: (_args, page, tell) => {
    // Notices that came before the page listened are told at once, in their order. A later call
    // takes the place of the earlier listener.
    page.notices.listen((notice) => tell({ notice }));
    return NO_REPLY;
  },
};

export const locationservice: Record<string, HostFunction> = {
  getCurrentLocation: (_args, { place }) => {
    if (!place)
      throw new Error('This computer knows no place. Set LOCATION to its latitude and longitude: 48.14,11.58');
    // A copy, so that changes to the reply don't reach the place that the context holds.
    return { ...place };
  },
};

export const networkmanager: Record<string, HostFunction> = {
  connectWifi: async ({ ssid, password }, { network: { home } }) => {
    // Refused both when no home network is known and when the known one offers no way to join.
    if (!home?.joinWifi) throw new Error('A computer joins Wi-Fi networks in its own settings.');
    await home.joinWifi(String(ssid), String(password ?? ''));
  },
};
