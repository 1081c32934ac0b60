/** Firmware updates: numbers to ask for, lines of a console, or stages over a web socket, as the generation has it. */
import type { StreamEvents, StreamSocket } from '../../shell/network';
import type { SimulatedGateway, Values } from './gateway';
import { fail, pause } from './refusal';

const DAMAGED = 'the file is damaged';
export const updateTroubles = [DAMAGED, 'it stops halfway'] as const;
type UpdateTrouble = (typeof updateTroubles)[number];
const WRONG_SUM = '06';
const BROKEN = 'firmware image is not valid';
const STEPS_BEFORE_TROUBLE = 2;

/** How far an update has come, for those that ask and those that listen. */
export class FirmwareUpdate {
  progress?: number;
  failure?: { code: string; text: string };
  /** What the next one runs into. */
  trouble?: UpdateTrouble;
  private readonly listeners = new Set<StreamEvents>();
  private last: Values | null = null;

  begin(): void {
    this.failure = undefined;
    this.progress = 0;
    this.last = null;
  }
  listen(events: StreamEvents): StreamSocket {
    this.listeners.add(events);
    if (this.last) this.tell(this.last);
    return { write: () => {}, close: () => void this.listeners.delete(events) };
  }
  tell(news: Values): void {
    this.last = news;
    for (const listener of this.listeners) listener.data(new TextEncoder().encode(JSON.stringify(news)));
  }
  /** A restart ends every connection. */
  hangUp(): void {
    for (const listener of [...this.listeners]) listener.closed();
    this.listeners.clear();
  }
}

type Flash = (gateway: SimulatedGateway, step: () => Promise<void>) => Promise<void>;

const byNumbers: Flash = async ({ update }, step) => {
  for (const progress of [0, 25, 50, 75, 100]) {
    update.progress = progress;
    await step();
  }
};

const CONSOLE = [
  'Backup 50%',
  'Backup 100%',
  'Progress: 40%',
  'Progress: 100%',
  'Verify Firmware Image',
  'Reboot',
  'flash STM: 50%',
  'do system update',
  'system update finish',
];
const byConsole: Flash = async (gateway, step) => {
  for (const line of CONSOLE) {
    await step();
    gateway.home.report(gateway, { kind: 'K2PLUS_MESSAGE', message: `\u001b[0m ${line}` });
  }
};

const byStages: Flash = async ({ update }, step) => {
  for (let stage = 1; stage <= 5; stage++) {
    await step();
    update.tell({ stage, progress: stage * 20 - 10 });
    if (stage === 3) update.hangUp();
  }
  await step();
  update.tell({ end: true });
};

const WAYS: Record<string, Flash> = { EA: byConsole, CA: byStages };

/** Without parameters it tells how far it has come; nothing when no update runs. */
export function updateFirmware(gateway: SimulatedGateway, { link, file }: Values): unknown {
  const { update, about } = gateway;
  if (!link && !file) return update.failure ? { failure: update.failure } : { progress: update.progress };
  const source = link ? String(link) : (gateway.files.get(String(file)) ?? '');
  const version = /\d+\.\d+\.\d+/.exec(source)?.[0] ?? fail('02', 'no firmware');
  const { trouble } = update;
  update.trouble = undefined;
  // The K2+ has the whole file before it begins.
  if (trouble === DAMAGED && about.hwv === 'EA') fail(WRONG_SUM, BROKEN);
  update.begin();
  void flash(gateway, version, trouble);
  return {};
}

async function flash(gateway: SimulatedGateway, version: string, trouble?: UpdateTrouble): Promise<void> {
  const { update, about, home } = gateway;
  let left = trouble ? STEPS_BEFORE_TROUBLE : Number.POSITIVE_INFINITY;
  const step = async (): Promise<void> => {
    await pause(home.patience / 4);
    if (!left-- || gateway.isSilent) throw new Error(trouble);
  };
  try {
    await (WAYS[about.hwv] ?? byNumbers)(gateway, step);
    await gateway.rest();
    gateway.firmware = version;
  } catch {
    // An update that stops halfway tells nobody: the gateway goes on with the firmware that it had.
    if (trouble === DAMAGED) {
      update.failure = { code: WRONG_SUM, text: BROKEN };
      update.tell({ error: BROKEN });
    }
  }
  update.progress = undefined;
}
