/** What the account service tells of a refusal. */
import type { RequestFailure } from '../../core/operations';
import type { Child } from '../../ui/dom';
import { text } from '../../ui/markup';

function bodyOf({ responseText }: RequestFailure): { error?: string; error_code?: number | string } {
  try {
    return JSON.parse(responseText) ?? {};
  } catch {
    return {};
  }
}

export function errorCodeIn(failure: RequestFailure): number | undefined {
  const code = bodyOf(failure).error_code;
  return code === undefined ? undefined : Number(code);
}

/** Whether the service doesn't know this login, or not any more. One that is out of order has judged nothing. */
export const isUnknownLogin = (failure: RequestFailure): boolean =>
  [401, 403, 404].includes(failure.status) || String(bodyOf(failure).error).includes('Bad credentials');

/** In the service's own words. A request that never got there has none. */
export function reasonIn(failure: RequestFailure, otherwise: Child = text('unknown_error')): Child {
  const { error, error_code } = bodyOf(failure);
  return error ? `${error} (${error_code})` : otherwise;
}
