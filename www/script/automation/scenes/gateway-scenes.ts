/** Scenes as the primary gateway keeps them: lists of the same actions that rules have. */
import { SystemData } from '../../../modules/systemdata';
import type { ActionRecord, GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { keepScene, listedScene } from '../../services/scene-keeper';
import { MEvents } from '../../ui/events';
import { text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { carryOut } from '../editor/carry-out';
import type { RuleAction } from '../model/rules';
import { copyName, sawScene } from './listed';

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

const tellLists = (): void => MEvents.trigger(MEvents.SCENE_DELETED);

/** Gives the new scene's id; nothing when there is none. */
export async function copyScene(row: ActionRecord, primary: GatewayRecord): Promise<number | undefined> {
  const copied = await carryOut({
    request: async () => {
      const commands = await listedScene<RuleAction>(primary, row).current();
      return keepScene(MGateway.getUXA(primary)!, null, commands).save(commands);
    },
    gone: tellLists,
    done: 'success_general',
  });
  if (!copied) return undefined;
  const id = Number(copied.result);
  const names = SystemData.getActions().map(({ name }) => name);
  const name = copyName(row.name ?? '', MUI.text('copy'), names).trim();
  saveRow(primary, { ...row, id, name, order: undefined });
  return id;
}

/** Asks first. False when the scene is still there. Its editor knows it better than the list does. */
export async function deleteScene(
  row: ActionRecord,
  primary: GatewayRecord,
  scene: { remove(): Promise<void> } = listedScene(primary, row),
  gone?: () => void,
): Promise<boolean> {
  const { id, name = '', order } = row;
  const deleted = await carryOut({
    question: text('t_delete_scene_confirm'),
    deletes: name,
    request: () => scene.remove(),
    gone: () => {
      gone?.();
      tellLists();
    },
  });
  if (!deleted) return false;
  SystemData.deleteAction((known) => String(known.id) === String(id) && Number(known.gateway) === primary.index);
  gone?.();
  MEvents.trigger(MEvents.SCENE_DELETED, order ?? id);
  return true;
}
