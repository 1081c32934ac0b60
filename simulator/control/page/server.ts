/** The page's way to the simulated home: it waits for news, and sends what was touched. */
import type { ControlModel } from '../model';

const RETRY = 1000;
/** After so many the program has surely ended. */
const TRIES = 5;

/** Calls back whenever something is other than before; without a model while the home can't be reached. */
export async function watchHome(changed: (model: ControlModel | null) => void): Promise<void> {
  let known = '';
  let failures = 0;
  for (;;) {
    try {
      const response = await fetch(`news?version=${known}`);
      if (!response.ok) throw new Error(response.statusText);
      const { version, model } = (await response.json()) as { version: number; model: ControlModel };
      if (String(version) !== known || failures) changed(model);
      known = String(version);
      failures = 0;
    } catch {
      if (++failures === TRIES) changed(null);
      await new Promise((resolve) => setTimeout(resolve, RETRY));
    }
  }
}

/** False when it was refused or lost. The page shows what comes of it with the next news. */
export async function send(what: 'device' | 'gateway' | 'phone', values: object): Promise<boolean> {
  const body = JSON.stringify(values);
  const response = await fetch(what, { method: 'POST', headers: { 'content-type': 'application/json' }, body }).catch(
    () => null,
  );
  return response?.ok ?? false;
}
