/** The gateway protocol module: everything that is said to a home gateway goes through here. */
import type { GatewayObject } from '../../script/core/gateway';
import type { GatewayInfo } from '../../script/core/records';
import { UXAGatewayAdmin } from './admin';
import { GatewayConnection } from './connection';
import { accessHashOf } from './hash';

export { UXAGatewayAdmin } from './admin';
export { devicemanager } from './devicemanager';
export { accessHashOf } from './hash';
export { EventListener, startGateway1901Listener, startGatewayEventListener } from './listener';
export { Actions, ALARM_RULE_IDS, isAlarmRule, orEmpty, type RuleCommand, Rules, RulesManager } from './records';
export { isMissing, isOwnRadio } from './replies';
export { SecureConnection } from './secure';
export { Systems } from './systems';
export { CODES } from './wire';

export const Admin = UXAGatewayAdmin;

/** The gateway at an address. */
export class Gateway extends GatewayConnection {
  constructor(ip: string) {
    super({ ip });
  }
}

/** A new gateway object. The caller sets its access hash and token, and whether it is reached through the cloud. */
export function resolveGateway(info: GatewayInfo): GatewayObject {
  return new GatewayConnection(info);
}

/** To ask who is at an address, whichever gateway that is. */
export function gatewayFor(info: GatewayInfo): GatewayConnection {
  const gateway = new GatewayConnection({ ip: info.ip });
  gateway._at = accessHashOf(info);
  return gateway;
}
