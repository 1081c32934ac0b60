/** Asks every gateway how it is, every 30 s while the dashboard is in use. It carries no device states. */
import { forgetPlaces } from '../../modules/gateway/presence';
import { inTime } from '../core/async';
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import type { GatewayRecord } from '../core/records';
import { MEvents } from '../ui/events';
import { ask, MGateway, uxaGateways } from './gateway';
import { isFrom } from './proof';

const INTERVAL = 30_000;
const FIRST_BEAT = 5000;
/** How long a gateway gets to say whether it is locked: it may be off. */
const PATIENCE = 4000;

const nothing = (): Health => ({ offline: [], lost: [], returned: [], locked: [], recovery: [] });

interface Health {
  offline: GatewayRecord[];
  /** They were still in reach at the last beat. */
  lost: GatewayRecord[];
  /** They were out of reach before: nobody has heard what they told meanwhile. */
  returned: GatewayRecord[];
  locked: GatewayRecord[];
  recovery: GatewayRecord[];
}

class Heartbeat {
  initialDelay = FIRST_BEAT;
  private timer?: ReturnType<typeof setInterval>;
  private beats = 0;
  private health = nothing();
  /** The phone was without a network, if only between two beats. */
  private hasMissed = false;
  /** Who was out of reach at the last beat. A stop forgets nobody: their return is still to be told. */
  private away: GatewayRecord[] = [];

  constructor() {
    for (const change of ['offline', 'online']) {
      window.addEventListener(change, () => {
        this.hasMissed = true;
        forgetPlaces();
        if (change === 'online' && this.timer) this.beatAtOnce();
      });
    }
    MEvents.on(MEvents.APP_RESUME, () => {
      forgetPlaces();
      if (this.timer) this.start();
    });
    // While the cloud was used, nobody has looked who is where.
    MRemoteHandler.onSwitch(() => {
      forgetPlaces();
      if (this.timer) this.beatAtOnce();
    });
  }

  start(): void {
    this.stop();
    setTimeout(() => void this.beat(), this.initialDelay);
    this.timer = setInterval(() => void this.beat(), INTERVAL);
  }
  /** Where a gateway was locked, or must be found in its new state, the dashboard shows it at once. */
  beatAtOnce(): void {
    this.initialDelay = 0;
    this.start();
    this.initialDelay = FIRST_BEAT;
  }
  /**
   * Drops the current beat too: a gateway that is being flashed must not count as offline. A first beat that is still
   * to come runs once.
   */
  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.beats++;
    this.health = { ...this.health, offline: [], locked: [] };
  }

  getOfflineGateways = (): GatewayRecord[] => this.health.offline;
  /** By way of the cloud it may be in reach all the same. */
  isOff = ({ index }: GatewayRecord): boolean =>
    !MRemoteHandler.isRemote() && this.getOfflineGateways().some((record) => record.index === index);
  getLostGateways = (): GatewayRecord[] => this.health.lost;
  getReturnedGateways = (): GatewayRecord[] => this.health.returned;
  /** A gateway that has been found at another address was away as well, if only between two beats. */
  noteMoved(record: GatewayRecord): void {
    this.away = [...this.away, record];
  }
  getLockedGateways = (): GatewayRecord[] => this.health.locked;
  /** Asks anew: another phone, or a key, may have locked them since the last beat. */
  async findLockedGateways(): Promise<GatewayRecord[]> {
    const health = nothing();
    const asked = uxaGateways().filter((record) => !this.isOff(record));
    const answers = Promise.all(asked.map((record) => examine(record, health)));
    await inTime(answers, PATIENCE).catch(() => {});
    return [...health.locked];
  }
  getRecoveryModeGateways = (): GatewayRecord[] => this.health.recovery;

  /** Each beat keeps its own lists, and publishes them when its last gateway has answered while no later one began. */
  private async beat(): Promise<void> {
    const idle = (): boolean => MRemoteHandler.isRemote() || MDemoHandler.isDemo();
    const records = uxaGateways();
    if (idle() || !records.length) return;
    const number = ++this.beats;
    const health = nothing();
    await Promise.all(records.map((record) => examine(record, health)));
    if (idle() || number !== this.beats) return;
    const isIn = (list: GatewayRecord[], { index }: GatewayRecord): boolean =>
      list.some((record) => record.index === index);
    health.lost = health.offline.filter((record) => !isIn(this.health.offline, record));
    health.returned = records.filter(
      (record) => (this.hasMissed || isIn(this.away, record)) && !health.offline.includes(record),
    );
    if (health.returned.length) this.hasMissed = false;
    this.away = health.offline;
    this.health = health;
    MEvents.trigger(health.offline.length ? MEvents.HEARTBEAT_FAILED : MEvents.HEARTBEAT_OK);
    MEvents.trigger(health.locked.length ? MEvents.HEARTBEAT_LOCKED_TRUE : MEvents.HEARTBEAT_LOCKED_FALSE);
    MEvents.trigger(health.recovery.length ? MEvents.HEARTBEAT_RECOVERY_TRUE : MEvents.HEARTBEAT_RECOVERY_FALSE);
  }
}

async function examine(record: GatewayRecord, health: Health): Promise<void> {
  const gateway = MGateway.getUXA(record);
  if (!gateway) return;
  const [error, reply] = await ask(gateway, '/info');
  // In recovery mode a gateway may tell no more than that.
  const isRecovering = String(reply.mode) === '0';
  if (error || (!isRecovering && !isFrom(record.info, reply))) health.offline.push(record);
  if (reply.locked === true) health.locked.push(record);
  if (isRecovering) health.recovery.push(record);
}

export const MHeartbeat = new Heartbeat();
