/** The primary gateway's action scenes, and the rows in which the app keeps their names, favourites and places. */
import { Actions } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import { MRemoteHandler } from '../core/modes';
import type { ActionRecord, GatewayRecord, SceneRecord } from '../core/records';
import { text } from '../ui/markup';
import { MUI } from '../ui/mui';
import { MNoty } from '../ui/noty';
import { MGateway } from './gateway';

/** One scene as the gateway has it: its id, and the commands that it runs. */
export type ActionEntry = Record<string, unknown>;

const idOf = (entry: ActionEntry): string => Object.keys(entry)[0] ?? '';
/** Messages are kept among the scenes. */
const isScene = (value: unknown): boolean =>
  typeof value === 'object' && value !== null && !('notification' in (value as object));

/** A gateway that doesn't answer at once has most likely begun. */
const BEGUN = 250;
const placeOf = ({ order }: SceneRecord | ActionRecord): number => Number(order ?? Number.MAX_SAFE_INTEGER);

export class MActionHandler {
  private readonly _actions = new Actions();

  /** Without an answer a notice is shown, and the list is empty. */
  getActions(record: GatewayRecord, done: (error: unknown, entries: ActionEntry[]) => void): void {
    const gateway = MGateway.getUXA(record);
    if (!gateway) return done('missing uxa', []);
    this._actions.getActionsByGw(gateway, (error, stored) => {
      if (!stored) {
        MNoty.warning(text('errorgettingscenes2'));
        return done(error ?? 'no scenes', []);
      }
      const scenes = Object.entries(stored).filter(([, value]) => isScene(value));
      done(
        null,
        scenes.sort(([one], [other]) => Number(one) - Number(other)).map(([id, value]) => ({ [id]: value })),
      );
    });
  }

  /** Gateways keep a scene without commands as an empty record. */
  filterActions(entries: ActionEntry[]): ActionEntry[] {
    return entries.filter((entry) => {
      const commands = entry[idOf(entry)];
      return Array.isArray(commands) || !Object.keys(Object(commands)).length;
    });
  }

  getSysAction(record: GatewayRecord, entry: ActionEntry): ActionRecord | undefined {
    return SystemData.getActions(
      ({ id, gateway }) => String(id) === idOf(entry) && Number(gateway) === record.index,
    )[0];
  }

  /** Scenes that the app sees for the first time get a row. */
  setLocalData(record: GatewayRecord, entries: ActionEntry[]): void {
    if (MRemoteHandler.isRemote()) return;
    for (const entry of entries) {
      if (this.getSysAction(record, entry)) continue;
      const id = Number(idOf(entry));
      const order = SystemData.getHighestActionOrder() + 1;
      const name = `${MUI.text('scene')} ${id}`;
      SystemData.updateAction({ id, gateway: record.index, name, fav: false, order });
    }
  }

  /** One order for both kinds. Where they share a place, the app's come first. */
  sortActions<A extends ActionRecord, S extends SceneRecord>(rows: readonly A[], scenes: readonly S[]): (A | S)[] {
    return [...scenes, ...rows].sort((one, other) => placeOf(one) - placeOf(other));
  }

  /** The gateway plays the scene. The user is told that it has begun, and in any case when it has not. */
  executeAction(record: GatewayRecord, { id }: Pick<ActionRecord, 'id'>): void {
    const gateway = MGateway.getUXA(record);
    const fail = (): void => MNoty.warning(text('t_error_exec_scene'));
    if (!gateway) return fail();
    const begun = setTimeout(() => MNoty.info(text('play_scene')), BEGUN);
    this._actions.executeAction(id, gateway, (error) => {
      if (!error) return;
      clearTimeout(begun);
      fail();
    });
  }
}
