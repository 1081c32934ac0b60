/** Which devices the editors offer, and with which events, states or commands. */
import { devicemanager } from '../../../modules/gateway/devicemanager';
import { codesOf } from '../../../modules/gateway/systems/code';
import { SystemData } from '../../../modules/systemdata';
import { CFG } from '../../core/config';
import { type DeviceInfo, type DeviceRecord, type GatewayRecord, isBehindCloud } from '../../core/records';
import { MGateway } from '../../services/gateway';
import type { GatewayIds } from '../../services/gateway-ids';
import { isIpDevice, isProDeviceOnKx, type Offer, offersOf, type Use } from './offers';

/** A copy of a device's record with what it offers. */
export interface DeviceElement extends DeviceRecord {
  events: Offer[];
}

/** The outside clouds whose devices take part. */
const CLOUD_TRIGGERS = 'openweathermap netatmo nest ivideon gardena nuki uhoo ring doorbird enet'.split(' ');
const CLOUD_ACTIONS = 'hue lightify nest somfy gardena nuki ring homematic novoferm doorbird enet tedee'.split(' ');

const isGroup = ({ common_type }: DeviceInfo): boolean => common_type === 'grp';
const isOf = (names: readonly string[], { module }: DeviceInfo): boolean => names.includes(String(module));

function element(device: DeviceRecord, use: Use, gateway: GatewayRecord): DeviceElement {
  const copy = structuredClone(device);
  copy.info.__ovuIndex = device.index;
  if (MGateway.isKx(gateway)) {
    if (isProDeviceOnKx(device, gateway)) copy.info.proDevice = true;
    if (isIpDevice(device)) copy.info.ipDevice = true;
  }
  return { ...copy, events: offersOf(device, use, { for: 'task', gateway }) };
}
const elements = (devices: DeviceRecord[], use: Use, gateway: GatewayRecord): DeviceElement[] =>
  devices.map((device) => element(device, use, gateway)).filter(({ events }) => events.length);

const devicesAt = ({ index }: GatewayRecord): DeviceRecord[] =>
  SystemData.getDevices(({ info }) => Number(info.gateway) === index && !isBehindCloud(info) && !isGroup(info));
const cloudDevices = (modules: readonly string[]): DeviceRecord[] =>
  SystemData.getDevices(({ info }) => isBehindCloud(info) && isOf(modules, info));
const ipDevices = (): DeviceRecord[] => SystemData.getDevices(({ info }) => !!info.ip && !isBehindCloud(info));

/** Behind a hub that the phone reaches itself. */
const hubDevices = (): DeviceRecord[] =>
  SystemData.getDevices(({ info }) => {
    const sys = !info.ip && MGateway.getGatewayByIndex(info.gateway)?.info.sys;
    return !!sys && sys !== 'uxa' && sys !== 'cloudservice';
  });

/** For tasks and app scenes: a task speaks to the devices of its own gateway and of outside clouds. */
export const MSensorElements = {
  getTriggerDevices: (gateway: GatewayRecord): DeviceElement[] => [
    ...elements(devicesAt(gateway), 'trigger', gateway),
    ...elements(cloudDevices(CLOUD_TRIGGERS), 'trigger', gateway),
  ],
  /** A Kx gateway knows the states of some devices only. */
  getConditionDevices: (gateway: GatewayRecord): DeviceElement[] =>
    elements(
      devicesAt(gateway).filter((device) => !MGateway.isKx(gateway) || isProDeviceOnKx(device, gateway)),
      'condition',
      gateway,
    ),
  getActionDevices: (gateway: GatewayRecord): DeviceElement[] => [
    ...elements(devicesAt(gateway), 'action', gateway),
    ...elements(cloudDevices(CLOUD_ACTIONS), 'action', gateway),
    ...(MGateway.isKx(gateway) ? [] : elements(ipDevices(), 'action', gateway)),
  ],
  /** What the phone itself can command, for app scenes. */
  getAllActionDevices(): DeviceElement[] {
    const gateways = SystemData.getGateways(({ info }) => info.sys === 'uxa');
    const [first] = gateways;
    const others = [...cloudDevices(CLOUD_ACTIONS), ...ipDevices(), ...hubDevices()];
    const all = gateways.flatMap((gateway) => elements(devicesAt(gateway), 'action', gateway));
    if (first) all.push(...elements(others, 'action', first));
    return all.filter(({ index }, place) => all.findIndex((other) => other.index === index) === place);
  },
  isProDeviceOnKx,
  isIpDevice,
};

// Rules, action scenes and the alarm

const VARIABLES = 'float onoff int boolean string event task'.split(' ');
const isType = (types: readonly string[], { type }: DeviceInfo): boolean => types.includes(String(type).toLowerCase());

const TESTS: Record<Use, { uxa: (info: DeviceInfo) => boolean; cloud: readonly string[] }> = {
  trigger: {
    uxa: (info) => info.type !== 'CODE' || (CFG.rulesmanager.elements.trigger_ir === true && codesOf(info).length > 0),
    cloud: [...CLOUD_TRIGGERS, 'tedee'],
  },
  condition: {
    uxa: (info) => !info.mod && (info._ver === 'k2+' || devicemanager.speechOf(info).testsStates === true),
    cloud: [],
  },
  action: { uxa: (info) => !isType(VARIABLES, info), cloud: CLOUD_ACTIONS },
};

/** Homematic devices have a system of their own, also behind the user's gateways. */
const isOnGateway = ({ sys }: DeviceInfo): boolean => sys === 'uxa' || sys === 'hm';

/** The devices of the primary and its secondaries, and of outside clouds, that a rule can use so. */
export function devicesFor(use: Use, ids: GatewayIds, editor: 'rule' | 'alarm' = 'rule'): DeviceRecord[] {
  const { uxa, cloud } = TESTS[use];
  return SystemData.getDevices((device) => {
    const { info } = device;
    const isReached = isBehindCloud(info)
      ? isOf(cloud, info)
      : isOnGateway(info) && info.gateway !== undefined && ids.idOf(info.gateway) !== null && uxa(info);
    return isReached && offersOf(device, use, { for: editor, gateway: ids.primary }).length > 0;
  });
}
/** Those that can play a sound, on the gateways that the primary knows. */
export const getAudioDevices = (ids: GatewayIds): DeviceRecord[] =>
  SystemData.getDevices(
    ({ info }) => devicemanager.kindOf(info).sounder === 'player' && !!info.id && ids.idOf(info.gateway) !== null,
  );
