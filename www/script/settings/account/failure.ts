/** What the account service tells of a refusal. */
import type { RequestFailure } from '../../core/operations';

export function errorCodeIn({ responseText }: RequestFailure): number | undefined {
  try {
    const code = (JSON.parse(responseText) as { error_code?: number | string } | null)?.error_code;
    return code === undefined ? undefined : Number(code);
  } catch {
    return undefined;
  }
}
