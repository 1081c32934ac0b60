/** The primary gateway's action scenes, and the rows in which the app keeps their names, favourites and places. */
import { CommandHandler, isAnswerLost } from '../../modules/commandhandler';
import { Actions } from '../../modules/gateway';
import { byOrder, SystemData } from '../../modules/systemdata';
import { isSameIndex } from '../../modules/systemdata/identity';
import { promised } from '../core/async';
import type { GatewayObject, Reply } from '../core/gateway';
import { MRemoteHandler } from '../core/modes';
import { soon } from '../core/patience';
import type { ActionRecord, GatewayRecord, SceneRecord } from '../core/records';
import { MEvents } from '../ui/events';
import { text } from '../ui/markup';
import { MUI } from '../ui/mui';
import { MNoty } from '../ui/noty';
import { ask, MGateway } from './gateway';
import { Gone } from './keeping';
import { heardScenes, isScene, listedScene, receiversIn } from './scene-keeper';
import { lacks } from './single-record';

/** One scene as the gateway has it: its id, and the commands that it runs. */
export type ActionEntry = Record<string, unknown>;

const idOf = (entry: ActionEntry): string => Object.keys(entry)[0] ?? '';
const actions = new Actions();

/** A gateway that doesn't answer at once has most likely begun. */
const BEGUN = 250;

export class MActionHandler {
  /** Without an answer a notice is shown, and the list is empty. */
  getActions(record: GatewayRecord, done: (error: unknown, entries: ActionEntry[]) => void): void {
    const gateway = MGateway.getUXA(record);
    if (!gateway) return done('missing uxa', []);
    actions.getActionsByGw(gateway, (error, stored) => {
      if (!stored) {
        MNoty.warning(text('errorgettingscenes2'));
        return done(error ?? 'no scenes', []);
      }
      heardScenes(record, stored);
      void forgetGone(record, gateway, stored);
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
    return [...scenes, ...rows].sort(byOrder);
  }

  /** The gateway plays the scene. The user is told that it has begun, and in any case when it has not. */
  async executeAction(record: GatewayRecord, scene: Pick<ActionRecord, 'id'>): Promise<void> {
    const begun = setTimeout(() => MNoty.info(text('play_scene')), BEGUN);
    let isPlayed = async (): Promise<boolean> => false;
    try {
      const steps = await soon(listedScene<Reply>(record, scene).current());
      isPlayed = CommandHandler.watch(receiversIn(steps, record));
      await promised((done) => actions.executeAction(scene.id, MGateway.getUXA(record)!, done));
    } catch (error) {
      if (isAnswerLost(error) && (await isPlayed())) return;
      clearTimeout(begun);
      MNoty.warning(text(error instanceof Gone ? 't_scene_gone' : 't_error_exec_scene'));
      if (error instanceof Gone) this.getActions(record, () => MEvents.trigger(MEvents.SCENE_DELETED));
    }
  }
}

/**
 * The name and the star of a deleted scene would be those of the next new one. A gateway without any list is new, or is
 * being restored: there nobody has deleted a scene.
 */
async function forgetGone(record: GatewayRecord, gateway: GatewayObject, stored: Reply): Promise<void> {
  const isMissing = ({ id, gateway: at }: ActionRecord): boolean =>
    isSameIndex(at, record.index) && !Object.hasOwn(stored, String(id));
  const rows = SystemData.getActions(isMissing);
  if (!rows.length || (await ask(gateway, '/api/actions'))[0]) return;
  for (const row of rows) {
    if (await lacks(gateway, 'act', row.id)) SystemData.deleteAction((known) => known === row);
  }
}
