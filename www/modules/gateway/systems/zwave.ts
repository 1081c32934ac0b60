/**
 * Z-Wave devices, behind a stick. Each of their states and commands names a data point of the device, such as "5.0.37":
 * its node in the stick's network, the instance, and the point's key.
 */
import { type Done, type GatewayObject, gatewayError, NO_ANSWER, type Reply } from '../../../script/core/gateway';
import { own } from '../../../script/core/own';
import { Patience } from '../../../script/core/patience';
import { isRecord } from '../../../script/core/readers';
import type { DeviceInfo } from '../../../script/core/records';
import {
  asTelegrams,
  type CommandStatusMap,
  commandMapOf,
  fieldsOf,
  type Kind,
  type Kinds,
  kindIn,
} from '../kit/kinds';
import { radioSystem } from '../kit/radio';
import { decodeStates } from '../wire';

interface DataPoint {
  name?: string;
  type?: string;
}

/** How the points that somebody reads are known among a device's own. */
const POINTS = {
  switch: { type: 'SwitchBinary' },
  power: { name: 'Power' },
  level: { type: 'SwitchMultilevel' },
  mode: { type: 'ThermostatMode' },
  target: { type: 'Temperature' },
  temperature: { name: 'Temperature' },
  water: { name: 'Water', type: 'Alarm' },
  smoke: { name: 'Smoke', type: 'Alarm' },
  co: { name: 'CO', type: 'Alarm' },
} satisfies Record<string, DataPoint>;
export type Point = keyof typeof POINTS;

const pointsOf = ({ dpts }: Partial<DeviceInfo>): [key: string, point: DataPoint][] =>
  Object.entries(Object(dpts) as Record<string, DataPoint | null>).map(([key, point]) => [key, point ?? {}]);

/** Of several points that fit, the first one counts. A point that the device doesn't have never tells a state. */
export function channelOf(info: Partial<DeviceInfo>, point?: Point): string {
  const wanted: DataPoint | undefined = point && POINTS[point];
  const fits = ([, { name, type }]: [string, DataPoint]): boolean =>
    !!wanted && (!wanted.name || wanted.name === name) && (!wanted.type || wanted.type === type);
  return `${info.address}.${info.instance}.${pointsOf(info).find(fits)?.[0] ?? ''}`;
}

/** What a sensor watches for, and the point that tells it. */
const ALARMS: [name: string, kind: 'water' | 'smoke' | 'co2', point: Point][] = [
  ['Water', 'water', 'water'],
  ['Smoke', 'smoke', 'smoke'],
  ['CO', 'co2', 'co'],
];
export function alarmOf(info: Partial<DeviceInfo>): { kind?: 'water' | 'smoke' | 'co2'; channel: string } {
  const names = new Set(pointsOf(info).map(([, { name }]) => name));
  const [, kind, point] = ALARMS.find(([name]) => names.has(name)) ?? [];
  return { kind, channel: channelOf(info, point) };
}

/** By the numbers of Z-Wave's device classes. Points stand in braces. */
const kinds: Kinds = {
  7: { status: '{alarm} "state"=on!alarm|off, {temperature} "temperature":-40-65°C' },
  8: {
    command:
      'thermoModeHeat@{mode} "heat">{mode}=heat, thermoModeOff@{mode} "off">{mode}=off, ' +
      'setTo@{target} "tempTo":10-30°C>{target}',
    status: '{mode} "mode"=heat|off, {target} "temperature":10-30°C',
  },
  16: {
    command: 'toggle@{switch} "toggle">{switch}=on|off',
    status: '{switch} "state"=on|off, {power} "power":W',
  },
  '17/1': {
    command: 'toggle@{level} "toggle">{level}=0|100, valueTo@{level} "dimTo":0-100%>{level}',
    status: '{level} "level":0-100%',
  },
  /** Tells how far it is open. */
  '17/6': {
    command:
      'up@{level} "moveUp">{level}=100, off@{level} "stop", down@{level} "moveDown">{level}=0, ' +
      'stepUp@{level} "stepUp">{level}+10, stepDown@{level} "stepDown">{level}-10, ' +
      'valueTo@{level} "moveTo":0-100%>{level}',
    status: '{level} "position":0-100%',
  },
};
const KIND_BY = ['genericType', 'specificType'];

const written = (words: string | undefined, info: Partial<DeviceInfo>): string | undefined =>
  words?.replace(/\{(\w+)\}/g, (_, point) =>
    point === 'alarm' ? alarmOf(info).channel : channelOf(info, point as Point),
  );
const toMap = ({ command, status }: Kind, info: Partial<DeviceInfo>): CommandStatusMap =>
  commandMapOf({ command: written(command, info), status: written(status, info) }, asTelegrams);

/** A device with one data point of every sort, numbered as real ones are. */
const EXAMPLES = Object.fromEntries(Object.values(POINTS).map((point, index) => [String(37 + index), point]));
const example = (kind: string) => ({ ...fieldsOf(kind, KIND_BY), instance: '0', dpts: EXAMPLES });

/** The name of the state that can have this value. */
const pointSaying = (value: string, info: DeviceInfo): string | undefined =>
  ZWAVE2.DM.getCommandStatusMap(info).status?.find(({ ref }) => ref.options?.includes(value))?.ref.value;

/** Telegrams begin with the node, and so does the name of the first state: "55.0.37=on". */
const NODE = /^(\w+?)(?=\1\.)/;

export interface ZwaveNode extends Reply {
  id: string;
  name?: string;
  type?: string;
  /** Percent; below 100 its interview has to be repeated. */
  interViewProgress?: number;
}
export interface InclusionProgress extends Reply {
  /** Percent. */
  subprogress?: number;
  finish?: boolean;
  device?: ZwaveNode;
}

const POLL = 500;
const LONGEST = 180_000;
/** A few answers may get lost; a gateway that is silent for so long has gone. */
const SILENCE = 30_000;

export const ZWAVE2 = {
  ...radioSystem('ZWAVE2', {
    addresses: { areCounted: true },
    telegrams: {
      write: (value, info) => `${info.address}${pointSaying(value, info)}=${value}`,
      read: (telegram) => decodeStates(telegram.replace(NODE, '')),
    },
  }),
  DM: {
    TYPE: 'ZWAVE2',
    MAP: Object.fromEntries(
      Object.entries(kinds).map(([name, kind]) => [name, toMap(kind, { address: '2', ...example(name) })]),
    ),
    getCommandStatusMap: (info: DeviceInfo): CommandStatusMap =>
      toMap(own(kinds, kindIn(kinds, KIND_BY, info)) ?? {}, info),
    fieldsOf: example,
  },
  _resolveAddress: (data: unknown): string => NODE.exec(String(data))?.[0] ?? '',

  listDevices(gateway: GatewayObject, done: Done<ZwaveNode[]>): void {
    gateway._executeRequest('zwaveNodes', null, null, (error, nodes) =>
      done(error, Array.isArray(nodes) ? (nodes as ZwaveNode[]).filter(isRecord) : []),
    );
  },
  /** Nodes tell little by themselves: this makes the stick ask them. */
  forcePollDevices(gateway: GatewayObject, nodes: unknown[], done: () => void): void {
    gateway._executeRequest('zwavePoll', { nodes }, null, () => done());
  },
  /**
   * Takes a new node into the network and asks it what it can do, or asks a known one again. Tells how far that is until
   * it has finished or failed; the result ends it before.
   */
  interview(gateway: GatewayObject, device: { info: DeviceInfo } | null, told: Done<InclusionProgress>): () => void {
    let isOver = false;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const [patience, silence] = [new Patience(LONGEST), new Patience(SILENCE)];
    const next = (): void => {
      timer = setTimeout(() => gateway._executeRequest('zwaveProgress', null, null, tell), POLL);
    };
    const tell: Done<InclusionProgress> = (error, progress) => {
      if (isOver) return;
      // The node joins all the same when an answer gets lost.
      if (error?.code === NO_ANSWER && !silence.isOver()) return next();
      silence.renew();
      const isLate = patience.isOver() && !progress?.finish;
      const failure = error ?? (isLate ? gatewayError(NO_ANSWER, 'inclusion takes too long') : null);
      isOver = !!failure || !progress || !!progress.finish;
      told(failure, progress);
      if (!isOver) next();
    };
    gateway._executeRequest('zwaveInclude', device && { id: device.info.address }, null, tell);
    return () => {
      isOver = true;
      clearTimeout(timer);
    };
  },
  exclusion(gateway: GatewayObject, done: Done): void {
    gateway._executeRequest('zwaveExclude', null, { timeout: 60_000 }, done);
  },
};
