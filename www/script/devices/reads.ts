/**
 * Reads states again when what is seen may be old: after each command of the app for devices that don't report what became
 * of it, and for whoever knows that news were missed.
 */
import { CommandHandler, isDrive } from '../../modules/commandhandler';
import { SystemData } from '../../modules/systemdata';
import { groupBy } from '../core/format';
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import { type DeviceCommand, type DeviceRecord, isBehindCloud, type StateValue } from '../core/records';
import { Scope, type Subscription } from '../core/scope';
import { MCloudHandler } from '../services/cloud';

export interface ReadPlan {
  /** Milliseconds before each read, counted from the answer to the one before. */
  waits: readonly number[];
  /** The reads end once this state has changed or, where values are named, reads one of them. */
  until?: readonly [state: string, ...values: StateValue[]];
}

/** For what answers a command only after it has been carried out. */
export const AT_ONCE: ReadPlan = { waits: [0] };
/** For what has no states, or tells the old ones for a while. */
export const NO_READS: ReadPlan = { waits: [] };
/** Hubs take a while to report a new temperature, which is shown at once. */
export const HEATING: ReadPlan = { waits: [10_000] };

/** Few doors and shades take longer from end to end. */
export const WHOLE_WAY = 30_000;

/** Hubs need a while to see what their devices did. */
export const untilChanged = (state: string): ReadPlan => ({ waits: [1000, 2000, 4000, 8000], until: [state] });

/** Follows a drive until it has arrived, for a minute at most. */
export const untilReads = (state: string, values: StateValue[], every = 4000): ReadPlan => ({
  waits: [500, ...Array<number>(Math.ceil(60_000 / every)).fill(every)],
  until: [state, ...values],
});

// After a command

type Planner = (command: string) => ReadPlan | undefined;
/** Of the views that show a device, the last one lies on top. */
const planners = new Map<number, Planner[]>();

/** A view that knows how long its device takes. Without a plan it is read as is usual for its kind. */
export function planReads({ index }: DeviceRecord, planFor: Planner): Subscription {
  planners.set(index, [...(planners.get(index) ?? []), planFor]);
  return {
    unsubscribe() {
      const others = planners.get(index)?.filter((other) => other !== planFor) ?? [];
      if (others.length) planners.set(index, others);
      else planners.delete(index);
    },
  };
}

/** Of devices on the LAN, behind a cloud or driven by the phone no message tells what became of a command. */
const isSilent = ({ info }: DeviceRecord): boolean => !!info.mod || CommandHandler.drivers.has(info.sys);
/** Milliseconds. Radio devices tell their gateway a moment after it has answered, and some of them later. */
const BY_RADIO = 500;
const LATEST = 2000;

function planFor(device: DeviceRecord, command: string): ReadPlan {
  const plan = planners.get(device.index)?.at(-1)?.(command);
  const arrival = isDrive(device.info) ? [WHOLE_WAY] : [];
  if (isSilent(device)) return plan ?? { waits: [...AT_ONCE.waits, ...arrival] };
  if (plan?.until || !MRemoteHandler.isRemote()) return plan ?? NO_READS;
  // Messages don't come through the cloud, so a plan that counts on them is too short there.
  return { waits: [...(plan?.waits ?? [BY_RADIO]), LATEST, ...arrival] };
}

/** The reads that follow a movement, by device. Those of its next command take their place. */
const following = new Map<number, Scope>();

/**
 * To be called with each command; the result, when it has its answer or has failed, reads what it may have changed. What a
 * view has set itself it may show already, and plan no reads for: what a scene has set is read all the same.
 */
export function afterCommand(device: DeviceRecord, { value }: DeviceCommand, isByScene = false): () => void {
  const { index } = device;
  const own = planFor(device, value);
  const plan = isByScene && !own.waits.length ? planFor(device, '') : own;
  const [state, ...values] = plan.until ?? [];
  const watched = (): StateValue => CommandHandler.getCurrentState(`${index}:${state}`);
  const before = watched();
  const isOver = (): boolean => !!state && (values.length ? values.includes(watched()) : watched() !== before);
  return () => {
    if (isGroup(device)) readSeen();
    if (!plan.waits.length) return;
    following.get(index)?.end();
    const scope = new Scope();
    if (state) following.set(index, scope);
    readInTurn([device], plan.waits, scope, isOver);
  };
}

/**
 * Reads the devices after each wait, but for those that no view shows. Their later turns stay, as the next page may show
 * them again.
 */
function readInTurn(
  devices: DeviceRecord[],
  [wait, ...later]: readonly number[],
  scope: Scope,
  isOver: () => boolean,
): void {
  if (wait === undefined) return scope.end();
  const next = scope.guard(() => (isOver() ? scope.end() : readInTurn(devices, later, scope, isOver)));
  scope.after(wait, () => {
    const seen = devices.filter(({ index }) => CommandHandler.isSeen(index));
    const [first, ...others] = seen;
    if (!first) return next();
    const told = (missed: DeviceRecord[]): void => {
      for (const { index } of missed.filter(({ info }) => isBehindCloud(info)))
        CommandHandler.showNoConnectionForSubscriber(index);
      next();
    };
    if (others.length) void readOnce(seen).then(told);
    else CommandHandler.getStatesForDevice(first, (error) => told(error ? [first] : []));
  });
}

const isGroup = ({ info }: DeviceRecord): boolean => info.common_type === 'grp' || /^hmip_group/.test(info.data ?? '');

/** After what has moved several devices at once, such as a group or a scene of the gateway. */
export function readSeen(): void {
  if (MDemoHandler.isDemo()) return;
  const seen = SystemData.getDevices(({ index }) => CommandHandler.isSeen(index));
  const waitsOf = (device: DeviceRecord): readonly number[] => planFor(device, '').waits;
  // The states that a gateway keeps of devices on the LAN are older than the movement, so each of those is asked itself.
  const readWith = (device: DeviceRecord): string =>
    device.info.mod ? `device ${device.index}` : `${waitsOf(device)}`;
  for (const devices of Object.values(groupBy(seen, readWith)))
    readInTurn(devices, waitsOf(devices[0]!), new Scope(), () => false);
}

// After news were missed

/** Milliseconds between the tries: a network that is just coming back takes seconds, a gateway that starts a minute. */
const BETWEEN_TRIES = [2000, 4000, 8000, 15_000, 30_000];

/**
 * Reads the devices, and those whose gateway, hub or cloud doesn't answer again and again, until each has told its states
 * once or the owner ends. `missed` hears after each round which are still missing: none in the end.
 */
export async function readUntilTold(
  devices: DeviceRecord[],
  owner: Scope,
  missed: (devices: DeviceRecord[]) => void,
): Promise<void> {
  // The demo has states of cloud devices, and gateways that are never asked.
  let left = MDemoHandler.isDemo() ? devices.filter(({ info }) => isBehindCloud(info)) : devices;
  for (let tries = 0; left.length && !owner.ended; tries++) {
    left = await readOnce(left);
    if (owner.ended) return;
    missed(left);
    if (!left.length) return;
    await new Promise<void>((resolve) => {
      owner.after(BETWEEN_TRIES[tries] ?? BETWEEN_TRIES.at(-1)!, resolve);
      owner.onEnd(resolve);
    });
  }
}

/** One request for each gateway and each cloud. Gives the devices that weren't read. */
async function readOnce(devices: DeviceRecord[]): Promise<DeviceRecord[]> {
  const direct = devices.filter(({ info }) => !isBehindCloud(info) && CommandHandler.drivers.has(info.sys));
  const missed = await Promise.all([
    CommandHandler.getStatesForDevices(devices),
    readClouds(devices.filter(({ info }) => isBehindCloud(info))),
    ...direct.map(
      (device) =>
        new Promise<DeviceRecord[]>((resolve) =>
          CommandHandler.getStatesForDevice(device, (error) => resolve(error ? [device] : [])),
        ),
    ),
  ]);
  return missed.flat();
}

async function readClouds(devices: DeviceRecord[]): Promise<DeviceRecord[]> {
  const missed: DeviceRecord[] = [];
  for (const [module, behind] of Object.entries(groupBy(devices, ({ info }) => info.module ?? '')))
    missed.push(...(await new MCloudHandler(module).readDevices(behind)));
  return missed;
}
