/**
 * What devices tell of the home's safety. Rows, tiles and the alarm ask here; the gateway module's table of kinds knows
 * what each report means.
 */
import { CommandHandler } from '../../modules/commandhandler';
import { devicemanager } from '../../modules/gateway';
import type { Descriptor } from '../../modules/gateway/kit/kinds';
import { type Meaning, meaningOf } from '../../modules/gateway/kit/meanings';
import { type DeviceInfo, type DeviceRecord, isKnown, type StateValue } from '../core/records';
import { MGateway } from '../services/gateway';
import { MDeviceGroupFactory } from './classification/groups';
import { MStateFactory } from './classification/states';

type ReportedState = Pick<Descriptor, 'ref' | 'marks'>;

interface Report {
  state: string;
  value: StateValue;
  meaning: Meaning;
}

/** Most clouds have no table of kinds: the records of their devices name the states. */
function toldBy(device: DeviceRecord): ReportedState[] {
  const { info } = device;
  const status: ReportedState[] =
    devicemanager.kindOf(info, MGateway.getGatewayByIndex(info.gateway)?.info).status ?? [];
  const known = status.length ? status : [mainState(device)];
  const names = Object.keys(Object(info.states)).filter((name) => !known.some(({ ref }) => ref.value === name));
  return [...known, ...names.map((value) => ({ ref: { value } }))];
}
/** For a device that no table knows: the one state by which its kind is judged. */
const mainState = (device: DeviceRecord): ReportedState => ({
  ref: { value: MStateFactory.get(device), options: [MDeviceGroupFactory.get(device) ?? ''] },
});

const DANGERS = ['smoke', 'water'];

/** Finds the states of devices that aren't at rest, in the order of their table. It looks each device up once. */
export class Reports {
  private readonly told = new WeakMap<DeviceInfo, ReportedState[]>();

  of(device: DeviceRecord): Report[] {
    return this.toldBy(device).flatMap((told) => {
      const state = told.ref.value;
      const value = CommandHandler.getCurrentState(`${device.index}:${state}`);
      const meaning = meaningOf(told, value);
      return meaning ? [{ state, value, meaning }] : [];
    });
  }
  /** While no state of a device is known, nobody may take it for one at rest, unless it speaks up only in danger. */
  hasTold(device: DeviceRecord): boolean {
    const states = this.statesOf(device);
    return (
      states.every((state) => DANGERS.includes(state)) ||
      states.some((state) => isKnown(CommandHandler.getCurrentState(`${device.index}:${state}`)))
    );
  }
  statesOf = (device: DeviceRecord): string[] => this.toldBy(device).map(({ ref }) => ref.value);

  private toldBy(device: DeviceRecord): ReportedState[] {
    const known = this.told.get(device.info) ?? toldBy(device);
    this.told.set(device.info, known);
    return known;
  }
}
export const isAlarm = ({ meaning }: Report): boolean => meaning === 'alarm';
export const isOpening = ({ meaning }: Report): boolean => meaning === 'open';
