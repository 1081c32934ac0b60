/** The configurations that the account keeps, in whichever form its service has them. */
import { CFG } from '../../core/config';
import { orMade } from './client';
import { filePath, nameOfFile } from './files';
import { MLegacyWebserviceHandler } from './legacy';
import { MWebserviceHandler } from './webservice';

type Callbacks<R> = [failure: (error?: unknown) => void, success: (none?: null, result?: R) => void];

const FOLDER = 'config';
const ROUTES = { devices: 'tqconfig/getdevices', macros: 'tqconfig/getmacros' };

/**
 * Appends the two callbacks in the order that the clients expect. A failure without an argument
 * rejects with undefined.
 */
const answer = <R>(call: (...callbacks: Callbacks<R>) => void): Promise<R> =>
  new Promise((resolve, reject) => call(reject, (_none, result) => resolve(result as R)));
const isOlder = (): boolean => CFG.defaults.hasLegacyWebserviceApi;

export async function listConfigurations(): Promise<string[]> {
  if (isOlder()) return answer((...told) => new MLegacyWebserviceHandler().getConfigList(...told));
  const files = await answer<string[]>((...told) => new MWebserviceHandler().listFiles(FOLDER, ...told));
  return files.map(nameOfFile);
}

/** An encrypted text. An empty one counts as a failure. */
export async function readConfiguration(name: string, field: keyof typeof ROUTES): Promise<string> {
  const text = isOlder()
    ? await answer<string>((...told) => new MLegacyWebserviceHandler().getConfig(ROUTES[field], name, ...told))
    : await readField(name, field);
  // Covers a record without the field as well as an empty text.
  if (!text) throw new Error('No result');
  return text;
}
/**
 * The newer service keeps all fields in one file, so the whole record is fetched for one of them.
 * The name "a/b" is asked for as "config/a%2Fb".
 */
async function readField(name: string, field: string): Promise<string | undefined> {
  const service = new MWebserviceHandler();
  const record = await answer<string>((...told) => service.getFile(filePath(FOLDER, name), ...told));
  return service.resolveConfigFile(record, field);
}

/** Replaces the one that has the name. */
export async function saveConfiguration(name: string, devices: string): Promise<void> {
  const record = { app: CFG.defaults.vendorName, name, devices, macros: '', ircodes: '', crypto: '' };
  const saved = answer((...told) => {
    if (isOlder()) new MLegacyWebserviceHandler().saveConfig(record, ...told);
    else new MWebserviceHandler().setFile(filePath(FOLDER, name), record, ...told);
  });
  // After a failure the text is read back: if it equals what was sent, the change counts as saved.
  // With another text, or when reading fails too, the first failure is thrown.
  await orMade(saved, async () => (await readConfiguration(name, 'devices')) === devices);
}

export async function deleteConfiguration(name: string): Promise<void> {
  // Both forms end in the same two callbacks, so one promise covers either.
  const deleted = answer((...told) => {
    if (isOlder()) new MLegacyWebserviceHandler().deleteConfig(name, ...told);
    else new MWebserviceHandler().setFile(filePath(FOLDER, name), null, ...told);
  });
  // A name that is gone from the list counts as deleted, even if the answer was a failure. A list
  // that can't be fetched proves nothing, and the failure stands.
  await orMade(deleted, async () => !(await listConfigurations()).includes(name));
}
