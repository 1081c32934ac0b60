/** Asks every gateway how it is, every 30 s while the dashboard is in use. It carries no device states. */
import { MDemoHandler, MRemoteHandler } from '../core/modes';
import type { GatewayRecord } from '../core/records';
import { MEvents } from '../ui/events';
import { ask, MGateway, uxaGateways } from './gateway';

const INTERVAL = 30_000;
const FIRST_BEAT = 5000;

interface Health {
  offline: GatewayRecord[];
  locked: GatewayRecord[];
  recovery: GatewayRecord[];
}

class Heartbeat {
  initialDelay = FIRST_BEAT;
  private timer?: ReturnType<typeof setInterval>;
  private beats = 0;
  private health: Health = { offline: [], locked: [], recovery: [] };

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
    this.beats++;
    this.health = { ...this.health, offline: [], locked: [] };
  }

  getOfflineGateways = (): GatewayRecord[] => this.health.offline;
  getLockedGateways = (): GatewayRecord[] => this.health.locked;
  getRecoveryModeGateways = (): GatewayRecord[] => this.health.recovery;

  /** Each beat keeps its own lists, and publishes them when its last gateway has answered while no later one began. */
  private async beat(): Promise<void> {
    const idle = (): boolean => MRemoteHandler.isRemote() || MDemoHandler.isDemo();
    const records = uxaGateways();
    if (idle() || !records.length) return;
    const number = ++this.beats;
    const health: Health = { offline: [], locked: [], recovery: [] };
    await Promise.all(records.map((record) => examine(record, health)));
    if (idle() || number !== this.beats) return;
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
  if (error) health.offline.push(record);
  if (reply.locked === true) health.locked.push(record);
  if (String(reply.mode) === '0') health.recovery.push(record);
}

export const MHeartbeat = new Heartbeat();
