/** Finds the system that a device belongs to, and speaks to the device through it. */
import {
  type Done,
  type GatewayObject,
  type GatewaySystem,
  gatewayError,
  NO_ANSWER,
  type Speech,
  type StateMessage,
} from '../../script/core/gateway';
import { isTooLate } from '../../script/core/patience';
import {
  type DeviceCommand,
  type DeviceInfo,
  type GatewayInfo,
  type GatewayRecord,
  isBehindCloud,
  type StateMap,
} from '../../script/core/records';
import { GONE, isOnLan, lanId } from '../systemdata/identity/lan';
import type { CommandStatusMap } from './kit/kinds';
import { finderIn } from './kit/lookup';
import { Systems } from './systems';
import { CODES } from './wire';

const LED_COLOURS = ['off', 'green', 'blue', 'red', 'yellow', 'white', 'purple', 'cyan'];

const find = finderIn(Systems);

export const devicemanager = {
  /** Given a device's info or the type of a message; nothing when no system knows it. */
  getSystem: (device: Partial<DeviceInfo> | string, _gateway?: unknown): GatewaySystem | undefined => find(device),
  /** Given a device's info or the type of a message. Gateways have no speech for devices of outside clouds. */
  speechOf: (device: Partial<DeviceInfo> | string = ''): Speech =>
    (!isBehindCloud(Object(device)) && find(device)?.speech) || {},
  /**
   * What its family's table says of a device. Those behind a Homematic IP access point are the same as on the gateways' own
   * radio; other clouds have no tables.
   */
  kindOf(info: Partial<DeviceInfo>, gateway?: Partial<GatewayInfo>): CommandStatusMap {
    const system = find(info.module === 'homematic' ? 'HM' : isBehindCloud(info) ? '' : info);
    return system?.DM.getCommandStatusMap(info, gateway) ?? {};
  },

  /** The gateway's own LED as the target of tasks. */
  GATEWAY_MAP: {
    led: {
      command: LED_COLOURS.map((colour) => ({
        type: 'enum',
        name: `LED ${colour}`,
        ref: { value: `led${colour[0]!.toUpperCase()}${colour.slice(1)}` },
      })),
    },
  },

  execute(gateway: GatewayObject, device: DeviceInfo, command: DeviceCommand, done: Done): void {
    const system = devicemanager.getSystem(device);
    const send = system?.executeCommandCravlon;
    if (!send) return done(gatewayError(CODES.invalid, `no commands for ${device.type}`));
    if (!isOnLan(device)) return send(gateway, device, command, done);
    const asked = Date.now();
    lanId(gateway, device, (error, id) => {
      if (error) done(error);
      else if (isTooLate(asked)) done(gatewayError(NO_ANSWER, 'too late'));
      else send(gateway, device, { ...command, id }, done);
    });
  },

  unlearn(gateway: GatewayObject, device: DeviceInfo, done: Done): void {
    const system = devicemanager.getSystem(device, gateway._gateway as GatewayRecord | undefined);
    const name = device.mod || device.common_type === 'grp' ? device.id : device.address;
    if (system?.delSensor && isOnLan(device)) {
      const remove = system.delSensor;
      lanId(gateway, device, (error, id) => {
        if (error) done(error.code === GONE ? null : error);
        else remove(gateway, id, done);
      });
    } else if (system?.delSensor && name) system.delSensor(gateway, name, done);
    else done(gatewayError(CODES.invalid, `cannot unlearn ${device.type}`));
  },

  decodeStates(info: DeviceInfo, message: StateMessage): StateMap {
    if (typeof message.state !== 'string') return message.state ?? {};
    return devicemanager.getSystem(info)?._handleState?.(info, message) ?? {};
  },
};
