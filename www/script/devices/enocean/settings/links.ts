/** Links are rules that start with their device. They go with it. */
import { Rules } from '../../../../modules/gateway';
import { SystemData } from '../../../../modules/systemdata';
import { isSameDevice } from '../../../../modules/systemdata/identity';
import type { DeviceRecord } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import { readGatewayIds } from '../../../services/gateway-ids';
import { hasLinks, keeperOfRules } from '../../settings/links';

/**
 * Deletes the link rules whose source is the given device, on the gateway that keeps the rules,
 * which may not be the device's own. It has to run once the device is gone from SystemData,
 * because an entry still found there counts as kept and stops it.
 */
interface LinkRule {
  link?: { device?: { device?: { id?: string | number; gateway?: string | number } } };
}

export async function deleteLinksOf({ info }: DeviceRecord): Promise<void> {
  const record = MGateway.getGatewayByIndex(info.gateway);
  const gateway = record && MGateway.getUXA(keeperOfRules(record));
  // The device may still stand in another room.
  const isKept = SystemData.getDevices((other) => isSameDevice(other.info, info)).length > 0;
  if (!gateway || !info.sid || !hasLinks(info) || isKept) return;
  const [unread, ids] = await readGatewayIds(gateway);
  // Without the ids a rule's gateway can't be matched to the device's, so no rule is touched.
  if (unread) return;
  const rules = new Rules();
  const links = await new Promise<Record<string, LinkRule>>((resolve) =>
    rules.getRulesbyGw(gateway, 'link', (_error, found) => resolve((found ?? {}) as Record<string, LinkRule>)),
  );
  for (const [id, { link }] of Object.entries(links)) {
    // Ids are compared as text, so 12 and "12" are equal. The position in `ids` is compared with
    // the device's gateway index.
    const source = link?.device?.device;
    // Each gateway gives its devices ids of its own.
    if (String(source?.id) !== String(info.sid) || ids.indexOf(source?.gateway) !== Number(info.gateway)) continue;
    // Waits for each deletion before the next; a failed one doesn't stop the loop.
    await new Promise<void>((resolve) => rules.deleteById(id, gateway, () => resolve()));
  }
}
