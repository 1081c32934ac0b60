/** Whose rules are the home's alarm. */
import type { GatewayRecord } from '../../core/records';
import { MGateway, uxaGateways } from '../gateway';

/**
 * The gateway whose rules are the alarm: the primary, or the first that could be one. A secondary has no alarm of its
 * own, also when this app doesn't know its primary.
 */
export const alarmRulesGateway = (): GatewayRecord | undefined =>
  MGateway.getLocalPrimary() ??
  uxaGateways().find((gateway) => !gateway.info._secondary && MGateway.isPrimaryCandidate(gateway));
