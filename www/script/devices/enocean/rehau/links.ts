/** Links by which a sensor drives an Innovent unit: rules that its gateway keeps. */
import { Rules } from '../../../../modules/gateway';
import { ruleIn } from '../../../../modules/gateway/records';
import { recordPath } from '../../../../modules/gateway/wire';
import { SystemData } from '../../../../modules/systemdata';
import { type GatewayError, type GatewayObject, gatewayError, NO_ANSWER } from '../../../core/gateway';
import type { DeviceRecord } from '../../../core/records';
import { saveRule } from '../../../services/save-rule';
import { readSingle } from '../../../services/single-record';
import { AIR_LEVELS, type Air } from './thresholds';

interface Reference {
  device?: { id?: string };
}
interface FanRule {
  type: 'link';
  devices?: Reference[];
  link?: { device?: Reference; values?: { value?: string; [field: string]: unknown }[] };
  [field: string]: unknown;
}
/** A rule with the id under which the gateway keeps it. */
export interface Link {
  id: string;
  rule: FanRule;
}
export type Links = Record<Air, Link | null>;

/** Where the record remembers a link, for the times when the gateway can't be asked. */
const FIELDS: Record<Air, [isSet: string, rule: string]> = {
  humidity: ['_humLink', '_humLinkData'],
  co2: ['_co2Link', '_co2LinkData'],
};

export const isLinked = ({ info }: DeviceRecord, air: Air): boolean => !!info[FIELDS[air][0]];
export const linkedSensor = (rule?: FanRule): string | undefined => rule?.link?.device?.device?.id;
export const rememberedSensor = ({ info }: DeviceRecord, air: Air): string | undefined =>
  linkedSensor(info[FIELDS[air][1]] as FanRule | undefined);

export function rememberLink(device: DeviceRecord, air: Air, link: Link | null): void {
  const [isSet, rule] = FIELDS[air];
  if (isLinked(device, air) === !!link && rememberedSensor(device, air) === linkedSensor(link?.rule)) return;
  Object.assign(device.info, { [isSet]: !!link, [rule]: link?.rule });
  SystemData.saveDevice(device);
}

const isUnit = ({ device }: Reference, { info }: DeviceRecord): boolean =>
  device?.id !== undefined && String(device.id) === String(info.sid);
/** Also when the unit is one of several that the sensor drives. */
const isLinkOf = (unit: DeviceRecord, air: Air, { type, devices = [], link }: FanRule): boolean =>
  type === 'link' &&
  devices.some((target) => isUnit(target, unit)) &&
  !!link?.values?.some(({ value }) => value === air);

/** Null when the gateway doesn't tell. */
export const readLinks = (device: DeviceRecord, gateway: GatewayObject): Promise<Links | null> =>
  new Promise((resolve) =>
    new Rules().getRulesbyGw(gateway, 'link', (error, rules) => {
      const find = (air: Air): Link | null => {
        const all = Object.entries((rules ?? {}) as Record<string, FanRule>);
        const found = all.find(([, rule]) => isLinkOf(device, air, rule));
        return found ? { id: found[0], rule: found[1] } : null;
      };
      resolve(error ? null : { humidity: find('humidity'), co2: find('co2') });
    }),
  );

/**
 * As the gateway has it now: since it was read, another phone may have changed or deleted it, and its number may be another
 * rule's. What is listed no longer is looked up by itself.
 */
async function readAgain(
  device: DeviceRecord,
  gateway: GatewayObject,
  air: Air,
  before: Link | null,
): Promise<[GatewayError] | [null, Link | null]> {
  const links = await readLinks(device, gateway);
  if (!links) return [gatewayError(NO_ANSWER, 'no links')];
  if (links[air] || !before) return [null, links[air]];
  const [error, there] = await readSingle(gateway, recordPath('rle', before.id));
  if (error) return [error];
  const rule = there && (ruleIn(there) as FanRule);
  return [null, rule && isLinkOf(device, air, rule) ? { id: before.id, rule } : null];
}

const newRule = (air: Air, { info }: DeviceRecord): FanRule => ({
  type: 'link',
  devices: [{ device: { id: info.sid } }],
  link: {
    values: [{ value: air, command: 'level', hyst: AIR_LEVELS[air].hysteresis(), ranges: AIR_LEVELS[air].ranges() }],
  },
});

/** A new link, one that moves to another sensor, or one that goes when there is no sensor. */
export async function saveLink(
  device: DeviceRecord,
  gateway: GatewayObject,
  air: Air,
  before: Link | null,
  sensor: string | null,
): Promise<[GatewayError | null, Link | null]> {
  const [unread, held = null] = await readAgain(device, gateway, air, before);
  if (unread) return [unread, null];
  // Other units that the sensor drives stay with it.
  const others = held?.rule.devices?.filter((target) => !isUnit(target, device)) ?? [];
  if (held && others.length) {
    const [error] = await save(gateway, held.id, { ...held.rule, devices: others });
    if (error || !sensor) return [error, null];
  }
  const known = others.length ? null : held;
  if (!sensor) return known ? [(await save(gateway, known.id, null))[0], null] : [null, null];
  const rule = known?.rule ?? newRule(air, device);
  const moved = { ...rule, link: { ...rule.link, device: { device: { id: sensor } } } };
  const [error, id] = await save(gateway, known?.id, moved);
  return [error, error ? null : { id: id ?? known?.id ?? '', rule: moved }];
}

async function save(
  gateway: GatewayObject,
  id: string | undefined,
  rule: FanRule | null,
): Promise<[GatewayError | null, string?]> {
  const { id: _id, ...stored }: Partial<FanRule> = rule ?? {};
  try {
    return [null, await saveRule(gateway, id, rule && stored)];
  } catch (error) {
    return [error as GatewayError];
  }
}
