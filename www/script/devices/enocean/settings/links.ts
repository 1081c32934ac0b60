/** Links are rules that start with their device. They go with it. */
import { Rules } from '../../../../modules/gateway';
import type { DeviceRecord } from '../../../core/records';
import { MGateway } from '../../../services/gateway';
import { hasLinks } from '../../settings/links';

interface LinkRule {
  link?: { device?: { device?: { id?: string | number } } };
}

export async function deleteLinksOf(device: DeviceRecord): Promise<void> {
  const gateway = MGateway.getUXAByDevice(device);
  const { sid } = device.info;
  if (!gateway || !sid || !hasLinks(device.info)) return;
  const rules = new Rules();
  const links = await new Promise<Record<string, LinkRule>>((resolve) =>
    rules.getRulesbyGw(gateway, 'link', (_error, found) => resolve((found ?? {}) as Record<string, LinkRule>)),
  );
  for (const [id, { link }] of Object.entries(links)) {
    if (String(link?.device?.device?.id) !== String(sid)) continue;
    await new Promise<void>((resolve) => rules.deleteById(id, gateway, () => resolve()));
  }
}
