/** Link rules: the primary gateway passes on what one device reports to others. */
import type { DeviceRecord } from '../../core/records';
import type { GatewayIds } from '../../services/gateway-ids';
import { type DeviceReference, deviceOf, isMeant, referenceTo, targetOf } from '../model/references';

export interface LinkValue {
  /** What the targets are told when the source reports `value`: always, or only with one of these states. */
  command: string;
  value: string;
  states?: string[];
  [field: string]: unknown;
}
interface LinkSource {
  device?: DeviceReference;
  values?: LinkValue[];
  /** Heaters have a single pair instead of a list. */
  command?: string;
  value?: string;
  [field: string]: unknown;
}
export interface LinkRule {
  type: 'link';
  devices?: DeviceReference[];
  link?: LinkSource;
  [field: string]: unknown;
}
/** With the id under which the gateway keeps it. */
export type StoredLink = [id: string, rule: LinkRule];

/** One rule of a screen's links. Heaters have two. */
export interface LinkPart {
  link: Omit<LinkSource, 'device'>;
  /** Whether a rule of this source is this part: the source may drive other things by other rules. */
  isPart: (link: LinkSource) => boolean;
  /** Which of the chosen devices it drives; without it, all. */
  takes?: (device: DeviceRecord) => boolean;
}

export const linksOf = (source: DeviceRecord, rules: Record<string, LinkRule>, ids: GatewayIds): StoredLink[] =>
  Object.entries(rules).filter(([, { link }]) => !!link?.device && isMeant(link.device, source, ids));

/** The rules of one part: more than one where phones have once written it twice. */
export const storedOf = ({ isPart }: LinkPart, links: readonly StoredLink[]): StoredLink[] =>
  links.filter(([, { link }]) => isPart(link!));

export const isTarget = (device: DeviceRecord, rules: readonly StoredLink[], ids: GatewayIds): boolean =>
  rules.some(([, { devices }]) => devices?.some((reference) => isMeant(reference, device, ids)));

/** Of a gateway that only other phones have, nobody here can tell what is gone. */
function mayLive(reference: DeviceReference, ids: GatewayIds): boolean {
  const gateway = reference.device?.gateway ?? reference.gateway;
  return !!deviceOf(reference, ids) || (ids.has(gateway) && ids.indexOf(gateway) === undefined);
}

interface Choice {
  source: DeviceRecord;
  /** What was offered. Targets that no offered device is meant by stay as they are. */
  offered: readonly DeviceRecord[];
  chosen: readonly DeviceRecord[];
}

/** What a part's rule becomes; null when it has no living target left. */
export function linkFor(
  part: LinkPart,
  stored: readonly StoredLink[],
  { source, offered, chosen }: Choice,
  ids: GatewayIds,
): LinkRule | null {
  const known = stored.flatMap(([, { devices }]) => devices ?? []);
  const others = known.filter((reference) => !offered.some((device) => isMeant(reference, device, ids)));
  const own = chosen
    .filter((device) => part.takes?.(device) ?? true)
    .map((device) => known.find((reference) => isMeant(reference, device, ids)) ?? targetOf(device, ids)!);
  const devices = [...own, ...others];
  // Deleted devices alone keep no rule alive.
  if (!own.length && !others.some((reference) => mayLive(reference, ids))) return null;
  return { ...(stored[0]?.[1] ?? newLink(part, source, ids)), devices };
}

/** Fails for a source at a gateway that the primary doesn't know: nothing would ever set off such a link. */
function newLink({ link }: LinkPart, source: DeviceRecord, ids: GatewayIds): LinkRule {
  const device = referenceTo(source, ids);
  if (!device) throw new Error('the source is out of reach');
  return { type: 'link', devices: [], link: { device, ...link } };
}
