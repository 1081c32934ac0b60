/** Gateways to choose from, as the older alarm's screens name them. */
import type { GatewayRecord } from '../../../core/records';

export const choiceOf = <V>({ name, info }: GatewayRecord, value: V) => ({
  value,
  text: `${name} (${info.ip ?? info.address ?? ''})`,
  icon: 'settings/gateway.png',
});
