/** Scenes as the primary gateway keeps them: lists of the same actions that rules have. */
import { Actions } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { promised } from '../../core/async';
import type { GatewayObject, Reply } from '../../core/gateway';
import type { ActionRecord, GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { carryOut } from '../editor/carry-out';
import type { RuleAction } from '../model/rules';
import { copyName, sawScene } from './listed';

const actions = new Actions();

/** A scene without commands is kept as an empty record. */
const listOf = (stored: unknown): RuleAction[] => (Array.isArray(stored) ? stored : []);

/** All of them by their ids, as they are now: other phones change them too. */
export async function storedScenes(gateway: GatewayObject): Promise<Record<string, RuleAction[]>> {
  const stored = await promised<Record<string, Reply>>((done) => actions.getActionsByGw(gateway, done));
  return Object.fromEntries(Object.entries(stored ?? {}).map(([id, commands]) => [id, listOf(commands)]));
}

/** Without an id the scene is a new one; without commands, of which there may be none, it goes. Gives its id. */
export const storeScene = (gateway: GatewayObject, id: string | null, commands: RuleAction[] | null): Promise<string> =>
  new Promise((resolve, reject) =>
    actions.save(id, gateway, commands, (error, _reply, given) =>
      error ? reject(error) : resolve(String(given ?? id)),
    ),
  );

/** What only the app knows of a scene. A new one comes last in the list. */
export function saveRow(primary: GatewayRecord, { order, ...row }: ActionRecord): void {
  if (!SystemData.hasScenesOrder()) SystemData.setScenesOrder();
  SystemData.updateAction({
    ...row,
    gateway: primary.index,
    order: order ?? SystemData.getHighestActionOrder() + 1,
  });
  sawScene(primary, row.id);
}

/** Gives the new scene's id; nothing when there is none. */
export async function copyScene(row: ActionRecord, primary: GatewayRecord): Promise<number | undefined> {
  const copied = await carryOut({
    gateway: primary,
    request: async () => {
      const gateway = MGateway.getUXA(primary)!;
      const commands = (await storedScenes(gateway))[row.id];
      if (!commands) throw new Error('the scene is gone');
      return storeScene(gateway, null, commands);
    },
    done: 'success_general',
  });
  if (!copied) return undefined;
  const id = Number(copied.result);
  const names = SystemData.getActions().map(({ name }) => name);
  const name = copyName(row.name ?? '', MUI.text('copy'), names).trim();
  saveRow(primary, { ...row, id, name, order: undefined });
  return id;
}

/** Asks first. False when the scene is still there. */
export async function deleteScene(row: ActionRecord, primary: GatewayRecord, gone?: () => void): Promise<boolean> {
  const { id, name = '', order } = row;
  const deleted = await carryOut({
    question: text('t_delete_scene_confirm'),
    deletes: name,
    gateway: primary,
    request: () => storeScene(MGateway.getUXA(primary)!, String(id), null),
  });
  if (!deleted) return false;
  SystemData.deleteAction((known) => String(known.id) === String(id) && Number(known.gateway) === primary.index);
  gone?.();
  MEvents.trigger(MEvents.SCENE_DELETED, order ?? id);
  return true;
}
