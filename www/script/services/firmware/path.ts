/** What all ways of updating a gateway need of its record. */
import { UXAGatewayAdmin } from '../../../modules/gateway';
import type { GatewayRecord } from '../../core/records';

export const accessHashOf = ({ info }: GatewayRecord): string | undefined =>
  info.at ?? (info.password ? UXAGatewayAdmin.K2.hash(info.password) : undefined);
