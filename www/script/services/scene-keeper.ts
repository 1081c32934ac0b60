/** Scenes that a gateway keeps. They have no names there: those are the app's. */
import { Actions } from '../../modules/gateway';
import { devicesMeant } from '../../modules/systemdata/identity';
import { devicesNamed } from '../../modules/systemdata/identity/references';
import { promised } from '../core/async';
import type { GatewayObject, Reply } from '../core/gateway';
import { own } from '../core/own';
import type { ActionRecord, DeviceRecord, GatewayRecord } from '../core/records';
import { MGateway } from './gateway';
import { Keeper, listShelf, type Shelf } from './keeping';

/** Messages are kept among the scenes. */
export const isScene = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && !('notification' in (value as object));

/** What each gateway has told last of its scenes: another one that has got the number is not deleted in its place. */
const told = new Map<string, Reply>();
export const heardScenes = ({ info }: GatewayRecord, stored: Reply): unknown => told.set(info.mac!, stored);

/** Scenes are lists of commands; one without any is kept as an empty record. */
const listOf = <C>(commands: unknown): C[] => (Array.isArray(commands) ? commands : []);
function sceneShelf<C extends object>(gateway: GatewayObject): Shelf<C[]> {
  const shelf = listShelf<C[]>(gateway, 'act');
  return {
    ...shelf,
    async read() {
      const stored = await promised<Reply>((done) => new Actions().getActionsByGw(gateway, done, true));
      const scenes = Object.entries(stored).filter(([, value]) => isScene(value));
      return Object.fromEntries(scenes.map(([id, commands]) => [id, listOf<C>(commands)]));
    },
    async write(id, commands) {
      const given = await shelf.write(id, commands);
      delete told.get(gateway._mac)?.[given];
      return given;
    },
  };
}

/** Commands are requests as text, or name their device beside what it shall do. */
const addressIn = ({ command, value }: Reply): string =>
  /\b(?:address|id)"?[=:]"?([^"&]+)/.exec(JSON.stringify([command, value]))?.[1] ?? '';
/** The devices that a scene commands, as far as the app has them. */
export function receiversIn(commands: readonly Reply[], record: GatewayRecord): DeviceRecord[] {
  const written = commands.map(addressIn).filter(Boolean);
  const named = written.flatMap((name) => [{ adr: name }, { sid: name }]).flatMap((one) => devicesMeant(one, [record]));
  return [...new Set([...named, ...devicesNamed(commands, record.index)])];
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
  });

/** For a scene from a list. */
export function listedScene<C extends object>(record: GatewayRecord, { id }: Pick<ActionRecord, 'id'>) {
  const listed = own(told.get(record.info.mac!) ?? {}, String(id));
  return keepScene<C>(MGateway.getUXA(record)!, String(id), listOf(listed));
}
