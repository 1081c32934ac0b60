/**
 * Scenes that a gateway keeps. They have no names there: one is known again by whom it commands, so that nobody plays or
 * deletes another one that has got its number.
 */
import { Actions } from '../../modules/gateway';
import { devicesMeant } from '../../modules/systemdata/identity';
import { devicesNamed } from '../../modules/systemdata/identity/references';
import { promised } from '../core/async';
import type { GatewayObject, Reply } from '../core/gateway';
import { own } from '../core/own';
import type { ActionRecord, DeviceRecord, GatewayRecord } from '../core/records';
import { freeNumber } from './free-number';
import { MGateway } from './gateway';
import { Gone, Keeper, type Shelf } from './keeping';
import { lacks } from './single-record';

/** Messages are kept among the scenes. */
export const isScene = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && !('notification' in (value as object));

const actions = new Actions();
/** What each gateway has told last of its scenes, without those that were saved here since. */
const told = new Map<string, Reply>();
/** Gives the numbers under which there are other scenes than before. */
export function heardScenes({ info }: GatewayRecord, stored: Reply): string[] {
  const before = told.get(info.mac!) ?? {};
  told.set(info.mac!, stored);
  const isOther = (id: string): boolean => id in before && !isSameScene(listOf(before[id]), listOf(stored[id]));
  return Object.keys(stored).filter(isOther);
}

/** Scenes are lists of commands; one without any is kept as an empty record. */
export const sceneShelf = <C extends object>(gateway: GatewayObject): Shelf<C[]> => ({
  async read() {
    const stored = await promised<Record<string, Reply>>((done) => actions.getActionsByGw(gateway, done, true));
    const scenes = Object.entries(stored ?? {}).filter(([, value]) => isScene(value));
    return Object.fromEntries(scenes.map(([id, commands]) => [id, listOf<C>(commands)]));
  },
  async write(id, commands) {
    const number = id ?? (await freeNumber(gateway, 'act'));
    return new Promise((resolve, reject) =>
      actions.save(number, gateway, commands, (error, _reply, given) => {
        if (error) return reject(error);
        delete told.get(gateway._mac)?.[given!];
        resolve(given!);
      }),
    );
  },
  remove: (id) => promised((done) => actions.save(id, gateway, null, done)),
  lacks: (id) => lacks(gateway, 'act', id),
});
const listOf = <C>(commands: unknown): C[] => (Array.isArray(commands) ? commands : []);

/** Commands are requests as text, or name their device beside what it shall do. */
const addressIn = ({ command, value }: Reply): string =>
  /\b(?:address|id)"?[=:]"?([^"&]+)/.exec(JSON.stringify([command, value]))?.[1] ?? '';
/** The devices that a scene commands, as far as the app has them. */
export function receiversIn(commands: readonly Reply[], record: GatewayRecord): DeviceRecord[] {
  const written = commands.map(addressIn).filter(Boolean);
  const named = written.flatMap((name) => [{ adr: name }, { sid: name }]).flatMap((one) => devicesMeant(one, [record]));
  return [...new Set([...named, ...devicesNamed(commands, record.index)])];
}

/** The receiver of a command, without what it says: other phones may change that. Pauses and raw codes have none. */
function receiverOf(entry: Reply): string[] {
  const { command: _command, value: _value, delay: _delay, ...named } = entry;
  const address = addressIn(entry);
  return address || Object.keys(named).length ? [JSON.stringify([named, address])] : [];
}
function isSameScene(one: readonly object[], other: readonly object[]): boolean {
  const [known, there] = [one, other].map((commands) => commands.flatMap(receiverOf)) as [string[], string[]];
  return !known.length || !there.length || known.some((receiver) => there.includes(receiver));
}

interface Parts<C> {
  commands?: C[];
}
/** Without an id `opened` is what a new scene begins with. */
export const keepScene = <C extends object>(gateway: GatewayObject, id: string | null, opened: C[]) =>
  new Keeper<C[], Parts<C>>(sceneShelf(gateway), id, opened, {
    partsOf: (commands) => ({ commands }),
    recordOf: ({ commands = [] }) => commands,
    names: { commands: 'actions' },
    isMeant: isSameScene,
  });

/** For a scene from a list. */
export async function listedScene<C extends object>(record: GatewayRecord, { id }: Pick<ActionRecord, 'id'>) {
  const gateway = MGateway.getUXA(record)!;
  const listed = own(told.get(record.info.mac!) ?? {}, String(id)) ?? own(await sceneShelf(gateway).read(), String(id));
  if (!listed) throw new Gone();
  return keepScene<C>(gateway, String(id), listOf(listed));
}
