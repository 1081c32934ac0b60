/** Keeps the simulated home beside the app's data, so that both go on together when the program starts again. */
import { mkdir, readFile, stat } from 'node:fs/promises';
import { join } from 'node:path';
import { readIfThere, replaceFile, setAside } from '../shell/data/folders';
import { SimulatedDevice } from './gateway/device';
import { natureOf } from './gateway/family';
import type { SimulatedGateway } from './gateway/gateway';
import { createHome, type Home } from './home';
import { type AppRecords, recognise, recordsIn } from './recognising';
import { Account } from './services/state';

const FILE = 'simulated-home.json';
/** The app keeps its side at once: whoever ends the program by force loses no more of the home than this. */
const EVERY = 250;
/** Gateways have passwords here too. */
const OWNER_ONLY = 0o600;

export interface KeptHome {
  home: Home;
  /** Writes what is new since the last time. */
  save(): Promise<void>;
  close(): Promise<void>;
}

/** The folders are those of the app's own records on each phone. The home is kept in the first one. */
export async function openHome(folder: string, ...others: string[]): Promise<KeptHome> {
  const file = join(folder, FILE);
  let saved = (await readIfThere(file))?.toString('utf8');
  let home = createHome();
  if (saved !== undefined) {
    try {
      restore(home, saved);
    } catch {
      await setAside(file);
      console.error(`The simulated home could not be read and begins anew. Its file is set aside beside ${file}`);
      home = createHome();
      saved = undefined;
    }
  }

  if (saved === undefined) goOn(home);

  let isFailing = false;
  const write = async (): Promise<void> => {
    const now = describe(home);
    if (now === saved) return;
    try {
      await mkdir(folder, { recursive: true, mode: 0o700 });
      await replaceFile(file, now, OWNER_ONLY);
      saved = now;
      isFailing = false;
    } catch (error) {
      if (!isFailing) console.error(`The simulated home can't be kept: ${(error as Error).message}`);
      isFailing = true;
    }
  };
  let writing = Promise.resolve();
  const save = (): Promise<void> => {
    writing = writing.then(write);
    return writing;
  };
  const appRecords = [folder, ...others].map(recordsOfApp);
  const look = async (): Promise<void> => {
    const found = await Promise.all(appRecords.map((read) => read()));
    for (const [index, records] of found.entries()) if (records) home.phones[index]!.app = records;
    if (found.some(Boolean)) recognise(home);
    await save();
  };
  await look();
  // Much changes by itself: drives arrive, rules run. Comparing finds all of it.
  const timer = setInterval(() => void look(), EVERY).unref();
  return {
    home,
    save,
    close() {
      clearInterval(timer);
      return save();
    },
  };
}

/** The shell writes the app's storage beside this file. Nothing when it is as it was. */
function recordsOfApp(folder: string): () => Promise<AppRecords | undefined> {
  const file = join(folder, 'storage.json');
  let seen = 0;
  return async () => {
    const { mtimeMs } = await stat(file).catch(() => ({ mtimeMs: 0 }));
    if (mtimeMs === seen) return undefined;
    seen = mtimeMs;
    try {
      const stored = JSON.parse(await readFile(file, 'utf8'));
      return recordsIn(stored.storage ?? stored);
    } catch {
      return undefined;
    }
  };
}

// The file

/** Fields that belong to the running program, or end with it: a gateway that started again answers at its usual pace. */
const PASSING = 'about home update automation keys devices isSilent isStarting delay losesAnswers'.split(' ');

type Fields = Record<string, unknown>;

const fieldsOf = (gateway: SimulatedGateway): Fields =>
  Object.fromEntries(Object.entries(gateway).filter(([name]) => !PASSING.includes(name)));

function describe({ gateways, services, memory, peers, phones }: Home): string {
  const content = {
    phoneWifi: phones.map((phone) => phone.phoneWifi),
    memory,
    peers,
    gateways: Object.entries(gateways).map(([key, gateway]) => ({
      key,
      fields: fieldsOf(gateway),
      devices: gateway.devices.map(({ about, states, seen, changed }) => ({ about, states, seen, changed })),
    })),
    accounts: services.accounts,
    sids: [...services.sids].map(([sid, { mail }]) => [sid, mail]),
    lastId: services.lastId,
    cloud: Object.values(services.cloud).flatMap((rows) => rows.map(({ id, states }) => [id, lasting(states)])),
  };
  return JSON.stringify(content, (_name, value) => {
    if (value instanceof Map) return { $map: [...value] };
    return value instanceof Set ? { $set: [...value] } : value;
  });
}

type KeptDevice = Pick<SimulatedDevice, 'about' | 'states' | 'seen' | 'changed'>;
/** Times, such as that of a measurement, are made up anew each time the program starts. */
const lasting = (states: Fields): Fields =>
  Object.fromEntries(Object.entries(states).filter(([name]) => !/measured|online|timestamp/.test(name)));

interface Content {
  /** Of each phone. Older files know one. */
  phoneWifi: string | string[];
  memory: Fields;
  peers: Record<string, object>;
  gateways: { key: string; fields: Fields; devices: KeptDevice[] }[];
  accounts: Account[];
  sids: [sid: string, mail: string][];
  lastId: number;
  cloud: [id: string, states: Fields][];
}

function restore(home: Home, text: string): void {
  const content = JSON.parse(text, (_name, value) => {
    if (Array.isArray(value?.$map)) return new Map(value.$map);
    return Array.isArray(value?.$set) ? new Set(value.$set) : value;
  }) as Content;
  const { services, gateways } = home;
  for (const { key, fields, devices } of content.gateways) {
    const gateway = gateways[key as keyof typeof gateways];
    if (!gateway) continue;
    Object.assign(gateway, fields);
    gateway.devices.splice(0, gateway.devices.length, ...devices.map(revived));
  }
  const accounts = content.accounts.map((known) =>
    Object.assign(new Account(known.mail, known.password, known.name, known.surname), known),
  );
  services.accounts.splice(0, services.accounts.length, ...accounts);
  for (const [sid, mail] of content.sids) {
    const owner = accounts.find((account) => account.mail === mail);
    if (owner) services.sids.set(sid, owner);
  }
  services.lastId = content.lastId;
  const cloud = new Map(content.cloud);
  for (const { id, states } of Object.values(services.cloud).flat()) Object.assign(states, cloud.get(id));
  home.memory = content.memory;
  for (const [name, known] of Object.entries(home.peers)) Object.assign(known, content.peers[name]);
  for (const [index, wifi] of [content.phoneWifi].flat().entries()) home.phones[index]!.phoneWifi = wifi;
  goOn(home);
}

/** What stands in the home as it begins is no news for anybody. */
function goOn({ resumed }: Home): void {
  for (const resume of resumed) resume();
}

function revived({ about, states, seen, changed }: KeptDevice): SimulatedDevice {
  return Object.assign(new SimulatedDevice(about, states, natureOf(about).reaction), { seen, changed });
}
