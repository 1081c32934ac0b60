/** Tasks carry what the app knows of their gateway and devices, and travel to gateways and cloud: without secrets. */
import { isSecretField } from '../../script/core/secrets';

export function publicInfo<T extends object>(info: T): T {
  const copy = structuredClone(info) as Record<string, unknown>;
  for (const name of Object.keys(copy)) if (isSecretField(name, info)) delete copy[name];
  return copy as T;
}

/** Tasks that were stored by an older app may still hold them. */
export function withPublicInfo<T>(value: T): T {
  if (Array.isArray(value)) return value.map(withPublicInfo) as T;
  if (typeof value !== 'object' || value === null) return value;
  const entries = Object.entries(value).map(([name, part]) => {
    const isInfo = (name === 'gateway' || name === 'device') && typeof part === 'object' && part !== null;
    return [name, isInfo ? publicInfo(part) : withPublicInfo(part)];
  });
  return Object.fromEntries(entries) as T;
}
