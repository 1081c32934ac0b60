/** Bringing a gateway into a Wi-Fi network: what it sees, and how it is told the network's name and password. */
import { SecureConnection, UXAGatewayAdmin } from '../../../modules/gateway';
import { XC } from '../../core/host';
import type { Scope } from '../../core/scope';
import { type Markup, text } from '../../ui/markup';

export interface Credentials {
  ssid: string;
  password: string;
}
/** `at` is a stored access hash, for gateways whose password the app doesn't know. */
interface GatewayInReach {
  address: string;
  password?: string;
  at?: string;
}

const LONGEST_PASSWORD = 63;
/** In bytes: the gateway keeps the name with an end mark in 32. */
const LONGEST_SSID = 31;

/** How gateways without the secure interface refuse it. */
const NOT_SECURE = /"code":"000001","msg":"invalid request"|missing key and\/or token/;

/** The names in the gateway's order; one that several routers share comes once for each. Hidden networks have none. */
export function scanNetworks(address: string): Promise<string[]> {
  return new Promise((resolve) =>
    UXAGatewayAdmin.K2.scanWifis(address, (answer) => {
      const networks: { ssid?: string }[] = Array.isArray(answer?.data) ? answer.data : [];
      resolve(networks.flatMap(({ ssid }) => (ssid ? [ssid] : [])));
    }),
  );
}

export function problemsOf({ ssid, password }: Credentials): Markup[] {
  const checks: [boolean, Markup][] = [
    [!ssid, text('validation_error_value_required_for', 'SSID')],
    [!password, text('validation_error_value_required_for', text('password'))],
    [password.length > LONGEST_PASSWORD, text('t_wifi_password_invalid')],
    [new TextEncoder().encode(ssid).length > LONGEST_SSID, text('validation_error_ssid_length')],
  ];
  return checks.flatMap(([isWrong, problem]) => (isWrong ? [problem] : []));
}

/** Nobody waits for the answer: a gateway that changes its network may be gone before it comes. */
export function sendCredentials(scope: Scope, gateway: GatewayInReach, { ssid, password }: Credentials): void {
  const { K2 } = UXAGatewayAdmin;
  const at = gateway.password ? K2.hash(gateway.password) : gateway.at;
  const connection = new SecureConnection(gateway.address);
  if (at) connection.setGatewayPasswordHash(at);
  const sendPlainly = (error: Error | null): void => {
    if (!error || !NOT_SECURE.test(error.message)) return;
    XC.debugf('[Gateway.doRequest] Secure API call failed, trying again without SAPI.');
    K2.connectToWifi(gateway.address, encodeURIComponent(ssid), encodeURIComponent(password), at);
  };
  connection.doRequest(
    { path: '/connect', data: { ssid, pwd: password, ...(at && { at }) } },
    scope.guard(sendPlainly),
  );
}
