/** Who is in the network that the phone is in. */
import { UXAGatewayAdmin } from '../../modules/gateway';
import type { FoundGateway } from '../../modules/gateway/wire';

/** Gateways answer within this time. */
const SEARCH_TIME = 3_000;

/** All that have answered since the start of the app. */
export const foundGateways = (): FoundGateway[] => Object.values(UXAGatewayAdmin.detectedGateways);

export async function searchNetwork(): Promise<FoundGateway[]> {
  UXAGatewayAdmin.detectGateways();
  await new Promise((resolve) => setTimeout(resolve, SEARCH_TIME));
  return foundGateways();
}
