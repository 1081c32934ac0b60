/** How tasks store what a device reports: by the state's name and value, or on a Kx gateway as the radio's own code. */
import type { DeviceInfo, DeviceRecord, GatewayInfo, GatewayRecord } from '../../core/records';
import { MGateway } from '../../services/gateway';
import { isStoredByName, type Offer, systemOf } from './offers';
import { getCommandExt, isNumber, optionsOf } from './values';

export interface Hysteresis {
  type: '<' | '>';
  state: string;
  value: unknown;
}
/** A trigger or condition of a task that watches a device. */
export interface StateItem {
  type: 'device.status';
  device: Partial<DeviceInfo>;
  status: string;
  op: string;
  value: unknown;
  hysteresis?: Hysteresis | null | 0;
  gateway?: Partial<GatewayInfo>;
  cloud?: boolean;
  code?: string | null;
  [field: string]: unknown;
}

/** The state's name and value as the editor shows them. */
export function readState(item: StateItem, device: DeviceRecord, gateway: GatewayRecord): StateItem {
  // Older tasks hold the whole description of the state.
  const named = (item.status as unknown as Offer | null)?.ref?.value ?? item.status;
  const status = String(named ?? '');
  if (!status || item.cloud || isStoredByName(device, gateway)) return { ...item, status };
  const parsed = systemOf(device.info, gateway)?.parseTriggerCode?.(item.code ?? status, device.info);
  const value = parsed?.value ?? parsed;
  return { ...item, status: 'state', value: value === undefined ? item.value : String(value) };
}

/** A Kx gateway also gets the code for which it listens. */
export function writeState(item: StateItem, device: DeviceRecord | undefined, gateway: GatewayRecord): StateItem {
  if (!device || item.cloud || !MGateway.isKx(gateway) || isStoredByName(device, gateway)) return item;
  const code = systemOf(device.info, gateway)?.generateTriggerCode?.({ value: item.value }, device.info);
  return { ...item, code: code ?? null };
}

/** A value from a list has to be met exactly; of a number, one side of it counts. */
const operatorFor = (offer: Offer, value: unknown): string =>
  optionsOf(offer) || offer.type === 'BOOL' || !isNumber(value) ? '=' : '<=';

const NO_HYSTERESIS = ['energy', 'gas_flow', 'water_flow', 'energyNT'];
/** Whether a trigger on this state may wait until the value was on the other side again. */
export const hasHysteresis = (status: string, operator: string): boolean =>
  (operator === '>=' || operator === '<=') && !NO_HYSTERESIS.includes(status);

export const hysteresisOf = ({ op, status, value }: Pick<StateItem, 'op' | 'status' | 'value'>): Hysteresis => ({
  type: op === '>=' ? '<' : '>',
  state: status,
  value,
});

/** What a state item becomes when its device or event is chosen anew. */
export function startState(
  offer: Offer,
  isTrigger: boolean,
): Pick<StateItem, 'status' | 'value' | 'op' | 'hysteresis' | 'cloud'> {
  const status = offer.ref.value;
  const value = getCommandExt(offer);
  const op = operatorFor(offer, value);
  const hysteresis = isTrigger && hasHysteresis(status, op) ? hysteresisOf({ op, status, value }) : null;
  return { status, value, op, hysteresis, cloud: !!offer.cloud };
}
