/** Tasks carry what the app knows of their gateway and devices, and travel to gateways and cloud: without secrets. */

const SECRETS = ['password', 'pwd', 'at', '_token', 'token', 'pk', 'pin'];

export function publicInfo<T extends object>(info: T): T {
  const copy = structuredClone(info) as Record<string, unknown>;
  for (const name of SECRETS) delete copy[name];
  return copy as T;
}

/** Tasks that were stored by an older app may still hold them. */
export function withoutSecrets<T>(value: T): T {
  if (Array.isArray(value)) return value.map(withoutSecrets) as T;
  if (typeof value !== 'object' || value === null) return value;
  const entries = Object.entries(value).map(([name, part]) => {
    const isInfo = (name === 'gateway' || name === 'device') && typeof part === 'object' && part !== null;
    return [name, isInfo ? publicInfo(part) : withoutSecrets(part)];
  });
  return Object.fromEntries(entries) as T;
}
