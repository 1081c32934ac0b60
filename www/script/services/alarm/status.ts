/**
 * What the gateways have said about the alarm. Tile, pads and pages read it here, so that all say the same; none concludes
 * it from what was sent. Only the alarm itself counts as armed: a pre-alarm alone doesn't sound the siren.
 */

import { inTime } from '../../core/async';
import { CFG } from '../../core/config';
import { sameContent } from '../../core/format';
import { MDemoHandler, MRemoteHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import { guarded, type Scope } from '../../core/scope';
import { storage } from '../../core/storage';
import { MEvents } from '../../ui/events';
import { MGateway, primaryGateway, uxaGateways } from '../gateway';
import { MHeartbeat } from '../heartbeat';
import { insist } from './insisting';
import { alarmRulesGateway } from './keeper';
import { NO_ALARM_TASK } from './older';
import { type AlarmMode, type DetailedAlarmState, MKxAlarmHandler2 } from './rules';

/** "part": something is armed, but not what rings, or not at every gateway. */
export type Armed = 'armed' | 'part' | 'disarmed' | 'unknown';

/** The alarm of an older gateway, which each has for itself. */
interface OlderAlarm {
  gateway: GatewayRecord;
  isArmed: boolean;
  /** Seconds that the gateway waits before it guards. */
  delay: number;
}

export interface AlarmStatus {
  /** Whose rules are the alarm; none with the older alarm. */
  keeper: GatewayRecord | null;
  /** Which of them are armed; null when the keeper has not told. */
  rules: DetailedAlarmState | null;
  /** Beside a keeper, what is left from before it came: it may still be armed. */
  older: OlderAlarm[];
  /** Gateways that may have an older alarm and have not answered. */
  silent: GatewayRecord[];
}

const UNTOLD: AlarmStatus = { keeper: null, rules: null, older: [], silent: [] };
/** First the mode in which somebody is at home. */
const MODES = ['presence', 'absence'] as const;

export const armedModes = ({ rules }: AlarmStatus): AlarmMode[] => MODES.filter((mode) => rules?.[mode].alarm);

export function armedIn({ rules }: AlarmStatus, mode: AlarmMode): Armed {
  if (!rules) return 'unknown';
  return rules[mode].alarm ? 'armed' : rules[mode].prealarm ? 'part' : 'disarmed';
}

export const armedOlder = ({ older }: AlarmStatus): GatewayRecord[] =>
  older.filter((one) => one.isArmed).map(({ gateway }) => gateway);

/** Of all that can be armed together. */
export function isArmed(status: AlarmStatus): Armed {
  const { keeper, older } = status;
  const armed = armedOlder(status).length;
  if (!keeper && older.length) return armed === older.length ? 'armed' : armed ? 'part' : 'disarmed';
  const words = MODES.map((mode) => armedIn(status, mode));
  const word = (['armed', 'part'] as const).find((one) => words.includes(one)) ?? words[0]!;
  return word === 'disarmed' && armed ? 'part' : word;
}

// Asking

/** The longest that somebody waits for the picture of the alarm. */
const PATIENCE = 30_000;
/** Who comes home has seconds to disarm: one of several gateways that is off must not hold that up. */
const PATIENCE_WITH_ONE = 4000;
const PATIENCE_WITH_LOST = 500;

const readRules = (keeper: GatewayRecord): Promise<AlarmStatus> =>
  new Promise((resolve) =>
    MKxAlarmHandler2.getAlarmState(
      keeper,
      (errors, state) =>
        resolve({ ...UNTOLD, keeper, rules: Object.keys(errors).length ? null : (state as DetailedAlarmState) }),
      true,
    ),
  );

/** Null when it doesn't tell, false when it has no such alarm. */
function readOlderOne(gateway: GatewayRecord): Promise<OlderAlarm | null | false> {
  const answer = new Promise<OlderAlarm | null | false>((resolve) =>
    MGateway.getAlarmHandler(gateway).getState({
      gw: gateway,
      success: ({ active, delay }) => {
        const seconds = Math.trunc(Number(delay)) || 0;
        // It may tell that it is armed only once its delay is over: until then, what counts is that it has taken the PIN.
        const isArming = armingNote.isFor(gateway.index) && armingNote.left(seconds + LAG) > 0;
        if (active) armingNote.take(gateway, false);
        resolve({ gateway, isArmed: !!active || isArming, delay: seconds });
      },
      failure: (error) => resolve(error === NO_ALARM_TASK ? false : null),
    }),
  );
  return inTime(answer, MHeartbeat.isOff(gateway) ? PATIENCE_WITH_LOST : PATIENCE_WITH_ONE).catch(() => null);
}

async function readOlder(gateways: GatewayRecord[]): Promise<Pick<AlarmStatus, 'older' | 'silent'>> {
  const answers = await Promise.all(gateways.map(readOlderOne));
  const older = answers.filter((answer) => !!answer);
  return { older, silent: gateways.filter((_gateway, index) => answers[index] === null) };
}

async function readAll(): Promise<AlarmStatus> {
  const { older, silent } = await readOlder(uxaGateways());
  const keeper = older.length || silent.length || !CFG.defaults.hasAlarm2 ? undefined : alarmRulesGateway();
  return keeper ? readRules(keeper) : { ...UNTOLD, older, silent };
}

const REMOTE_INTERVAL = 30_000;
type Told = (status: AlarmStatus) => void;

class AlarmWatch {
  private readonly listeners = new Set<Told>();
  private asked = 0;
  private answered = 0;
  private latest = UNTOLD;
  /** One reading at a time for all that changes; what changed meanwhile is read afterwards. */
  private isReading = false;
  private isStale = false;

  /**
   * Asks anew. The answer is the latest that there is: one that was asked for before tells of before. Who names the keeper
   * is about to arm or disarm it.
   */
  async ask(keeper?: GatewayRecord | null, patience = PATIENCE): Promise<AlarmStatus> {
    const number = ++this.asked;
    const isRemote = MRemoteHandler.isChosen();
    const read = async (): Promise<AlarmStatus> => {
      const found = keeper ?? (await primaryGateway());
      if (!found) return readAll();
      const told = keeper
        ? insist(
            () => readRules(found),
            ({ rules }) => !rules,
          )
        : readRules(found);
      return { ...(await told), older: this.latest.older };
    };
    const status = await inTime(read(), patience).catch(() => ({ ...UNTOLD, keeper: keeper ?? null }));
    if (number < this.answered) return this.latest;
    // Whoever has turned to the cloud meanwhile knows why nothing came on the other way.
    if (isRemote !== MRemoteHandler.isChosen()) return this.ask(keeper, patience);
    this.answered = number;
    this.tell(status);
    if (status.keeper && !keeper) void this.readLeft();
    return status;
  }
  private tell(status: AlarmStatus): void {
    this.latest = status;
    for (const told of [...this.listeners]) guarded(() => told(status));
  }
  /** Nobody waits for gateways that are no part of the keeper's alarm. */
  private async readLeft(): Promise<void> {
    const { older } = await readOlder(uxaGateways().filter((gateway) => !MGateway.isPrimaryCandidate(gateway)));
    if (this.latest.keeper && !sameContent(older, this.latest.older)) this.tell({ ...this.latest, older });
  }

  /**
   * Until the scope ends, tells what a gateway says whenever it is asked: after each change, and regularly, as messages
   * get lost. By way of the cloud there are none at all, and no heartbeat.
   */
  watch(scope: Scope, told: Told): void {
    const { ALARM_UPDATE, ALARM_ACTIVATED, ALARM_DEACTIVATED, APP_RESUME, HEARTBEAT_OK, HEARTBEAT_FAILED } = MEvents;
    const refresh = (): void => void this.refresh();
    this.listeners.add(told);
    scope.onEnd(() => this.listeners.delete(told));
    scope.add(MEvents.on(ALARM_UPDATE, ALARM_ACTIVATED, ALARM_DEACTIVATED, refresh));
    scope.add(MEvents.on(APP_RESUME, HEARTBEAT_OK, HEARTBEAT_FAILED, refresh));
    scope.add(MRemoteHandler.onSwitch(refresh));
    scope.every(REMOTE_INTERVAL, () => MRemoteHandler.isRemote() && refresh());
  }

  async refresh(): Promise<void> {
    this.isStale = this.isReading;
    if (this.isReading || MDemoHandler.isDemo()) return;
    this.isReading = true;
    await this.ask().finally(() => {
      this.isReading = false;
    });
    if (this.isStale) await this.refresh();
  }
}

export const MAlarmWatch = new AlarmWatch();

// The seconds before it is armed

/** Storage key: when the delay began that runs before the alarm is armed. */
const ARMING_START = 'alarmActivationDelayStart';
/** Storage key: the mode that is armed then, or the older gateways that have taken the PIN and not yet told so. */
const ARMING_OF = 'alarmActivationOf';
/** Seconds by which a gateway may count behind the app. */
export const LAG = 2;
const armingOf = (): string[] => storage.getItem(ARMING_OF)?.split(',') ?? [];

export const armingNote = {
  /** For the next start of the app. A full storage keeps nobody from arming. */
  set(...what: (AlarmMode | number | string)[]): void {
    try {
      storage.setItem(ARMING_START, new Date());
      storage.setItem(ARMING_OF, what);
    } catch {}
  },
  clear(): void {
    storage.removeItem(ARMING_START);
    storage.removeItem(ARMING_OF);
  },
  isFor: (what: AlarmMode | number): boolean => armingOf().includes(String(what)),
  /** An older gateway has taken the PIN. */
  take({ index }: GatewayRecord, on: boolean): void {
    const others = armingOf().filter((one) => one !== String(index));
    if (on) armingNote.set(...others, index);
    else if (armingNote.isFor(index)) storage.setItem(ARMING_OF, others);
  },
  /** Seconds that are left of a delay. */
  left(delay: number): number {
    const passed = Math.round((Date.now() - (Date.parse(storage.getItem(ARMING_START) ?? '') || 0)) / 1000);
    return Math.min(delay, Math.max(0, delay - passed));
  },
};
