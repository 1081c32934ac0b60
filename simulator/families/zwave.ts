/** The simulated Z-Wave network, behind a stick at the workshop's gateway: devices that are known, and new ones. */
import { channelOf, type ZwaveNode } from '../../www/modules/gateway/systems/zwave';
import { newDevice } from '../gateway/device';
import type { Family } from '../gateway/family';
import type { SimulatedGateway } from '../gateway/gateway';
import { Refusal } from '../gateway/refusal';
import { meetTrouble } from '../gateway/trouble';
import { remembered } from '../memory';

const SHUTTER = { 38: { name: 'Level', type: 'SwitchMultilevel' } };
const PLUG = { 37: { name: 'Switch', type: 'SwitchBinary' }, 50: { name: 'Power', type: 'SensorMultilevel' } };
const FLOOD = { 49: { name: 'Temperature', type: 'SensorMultilevel' }, 113: { name: 'Water', type: 'Alarm' } };
const THERMOSTAT = { 64: { name: 'Mode', type: 'ThermostatMode' }, 67: { name: 'Setpoint', type: 'Temperature' } };
const DIMMER = { 38: { name: 'Level', type: 'SwitchMultilevel' } };

/** Devices in the house that are not in the Z-Wave network yet. */
const NEW = [
  ['Plug', 'Binary Power Switch', 16, 1, PLUG],
  ['Shutter', 'Motor Control Device (B)', 17, 6, SHUTTER],
  ['Flood sensor', 'Notification Sensor', 7, 1, FLOOD],
  ['Dimmer', 'Routing Multilevel Switch', 17, 1, DIMMER],
  ['Thermostat', 'General Thermostat V2', 8, 6, THERMOSTAT],
] as const;

function nodeOf(
  id: string,
  [product, type, genericType, specificType, commandClasses]: (typeof NEW)[number],
  name: string = product,
): ZwaveNode {
  const classes = { basicType: 4, genericType, specificType };
  const progress = { interViewProgress: 100, instanceInterViewProgress: 100 };
  return { id, name, type, vendor: 'Fibaro', ...classes, instance: { 0: { commandClasses } }, ...progress };
}
const STICK: ZwaveNode = { id: '1', name: '', type: 'Static PC Controller' };

interface Network {
  nodes: ZwaveNode[];
  /** The highest number that a node has had: none is given twice. */
  last?: number;
  /** The node that is being asked what it can do, and since when. */
  running?: { node: ZwaveNode; since: number };
}
const networkOf = (gateway: SimulatedGateway): Network =>
  remembered(gateway, 'zwave', () => ({
    nodes: [
      STICK,
      nodeOf('2', NEW[1], 'Workshop shutter'),
      nodeOf('3', NEW[0], 'Soldering iron'),
      nodeOf('4', NEW[2]),
      nodeOf('5', NEW[4]),
    ],
  }));

const highestId = ({ nodes, last = 0 }: Network): number => Math.max(last, ...nodes.map(({ id }) => Number(id)));

/** A node that falls asleep during its interview stays at 99 %. */
function newNode(gateway: SimulatedGateway, network: Network): ZwaveNode {
  const highest = highestId(network);
  const node = nodeOf(String(highest + 1), NEW[highest % NEW.length]!);
  try {
    meetTrouble(gateway, { type: 'ZWAVE2' });
  } catch (error) {
    if (!(error instanceof Refusal) || error.code !== '010002') throw error;
    node.interViewProgress = 99;
  }
  network.nodes.push(node);
  return node;
}

/** The app makes its records of nodes; to the gateway they are devices as soon as somebody asks for them. */
function drive(gateway: SimulatedGateway, ids: unknown[]): void {
  for (const node of networkOf(gateway).nodes) {
    const { id: address, type: data, genericType, specificType } = node;
    const isKnown = gateway.devices.some(({ about }) => about.type === 'ZWAVE2' && about.address === address);
    if (isKnown || !ids.includes(address)) continue;
    const dpts = (node.instance as { 0: { commandClasses: object } })[0].commandClasses;
    const about = { data, genericType, specificType, instance: '0', dpts };
    const device = newDevice({ type: 'ZWAVE2', address, sid: `Z${address}`, ...about });
    // The stick has told what it is, and which of the nodes.
    device.isNew = false;
    gateway.devices.push(device);
  }
}

const MOTOR = 6;

export default {
  type: 'ZWAVE2',
  devices: [
    {
      name: 'Workshop shutter',
      room: 'office',
      at: 'workshop',
      info: {
        data: 'Motor Control Device (B)',
        address: '2',
        instance: '0',
        genericType: 17,
        specificType: 6,
        dpts: SHUTTER,
      },
      states: { '2.0.38': 80 },
    },
    {
      name: 'Soldering iron',
      room: 'office',
      at: 'workshop',
      info: { data: 'Binary Power Switch', address: '3', instance: '0', genericType: 16, specificType: 1, dpts: PLUG },
      states: { '3.0.37': 'on', '3.0.50': 48 },
    },
  ],
  drives: (device) => (Number(device.specificType) === MOTOR ? [channelOf(device, 'level')] : []),
  functions: {
    zwavenodes: (gateway) => networkOf(gateway).nodes,
    zwavepoll: (gateway, { nodes }) => {
      drive(gateway, nodes as unknown[]);
      return {};
    },
    zwaveinclude: (gateway, { id }) => {
      const network = networkOf(gateway);
      const node = network.nodes.find((known) => known.id === id) ?? newNode(gateway, network);
      network.running = { node, since: Date.now() };
      return { subprogress: 0 };
    },
    zwaveprogress: (gateway) => {
      const { running } = networkOf(gateway);
      if (!running) return { finish: true };
      const progress = Math.round(((Date.now() - running.since) / gateway.home.patience) * 100);
      return progress < 100 ? { subprogress: progress } : { finish: true, device: running.node };
    },
    /** The user presses the button of the node that came last. */
    zwaveexclude: (gateway) => {
      const network = networkOf(gateway);
      const { devices } = gateway;
      meetTrouble(gateway, { type: 'ZWAVE2' });
      network.last = highestId(network);
      const left = network.nodes.length > 1 && network.nodes.pop();
      const known = devices.findIndex(({ about }) => left && about.type === 'ZWAVE2' && about.address === left.id);
      if (known >= 0) devices.splice(known, 1);
      return { XC_SUC: true };
    },
  },
  furnish: ({ gateways }) => void gateways.workshop.sticks.add('zwave'),
} satisfies Family;
