/** All scenes in one order: to the user, those of the app and those of the primary gateway are the same. */
import { SystemData } from '../../../modules/systemdata';
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import type { ActionRecord, GatewayRecord } from '../../core/records';
import { type ActionEntry, MActionHandler } from '../../services/actions';
import { findPrimary, MGateway } from '../../services/gateway';
import { type AppScene, isAppScene } from './records';

/** Of a gateway's scene the list has the app's row: its name, star and place. */
export type ListedScene = AppScene | ActionRecord;

const hasGatewayScenes = (): boolean => CFG.defaults.hasActionScenes && MGateway.hasPrimaryCandidates();

/** Null in a home without a primary. Rejects when that can't be found out: new scenes would get into the app. */
export const scenePrimary = async (): Promise<GatewayRecord | null> => (hasGatewayScenes() ? findPrimary() : null);

/** Ids of the scenes that each gateway had when it was last asked, so that a list can open with them. */
const lastSeen = new Map<number, Set<string>>();

export class Scenes {
  /** The one that is known, until it has been looked for. */
  primary: GatewayRecord | null = hasGatewayScenes() ? MGateway.getLocalPrimary() : null;
  /** The gateway's scenes could not be read. */
  hasFailed = false;
  private readonly handler = new MActionHandler();

  all(): ListedScene[] {
    return this.handler.sortActions(this.rows(), SystemData.getScenes() as AppScene[]);
  }
  private rows(): ActionRecord[] {
    const { primary } = this;
    if (!primary || this.hasFailed) return [];
    const known = lastSeen.get(primary.index);
    return SystemData.getActions(
      ({ id, gateway }) => Number(gateway) === primary.index && (known?.has(String(id)) ?? true),
    );
  }

  /** Asks the gateway, as other phones make scenes too. */
  async load(): Promise<void> {
    try {
      this.primary = await scenePrimary();
      if (this.primary) this.take(this.primary, await this.read(this.primary));
      this.hasFailed = false;
    } catch {
      this.hasFailed = true;
    }
  }
  private async read(primary: GatewayRecord): Promise<ActionEntry[]> {
    const entries = await promised<ActionEntry[]>((done) => this.handler.getActions(primary, done));
    return this.handler.filterActions(entries);
  }
  private take(primary: GatewayRecord, entries: ActionEntry[]): void {
    // Without a common order, the scenes that another phone has made would have no place in the list.
    const isOrdered = SystemData.hasScenesOrder() && !SystemData.getScenes(({ order }) => order === undefined).length;
    if (entries.length && !isOrdered) SystemData.setScenesOrder();
    this.handler.setLocalData(primary, entries);
    lastSeen.set(primary.index, new Set(entries.flatMap(Object.keys)));
  }
}

/** Scenes that the gateway has got from this app are seen at once. */
export const sawScene = ({ index }: GatewayRecord, id: unknown): void => void lastSeen.get(index)?.add(String(id));

/** Trades places with the neighbour in the list. Scenes that are gone still have a place: they are passed on the way. */
export function moveScene(list: readonly ListedScene[], scene: ListedScene, by: 1 | -1): void {
  const index = list.indexOf(scene);
  const neighbour = list[index + by];
  if (!neighbour) return;
  if (!SystemData.hasScenesOrder()) return SystemData._moveScene(index, index + by);
  // Some may share a place.
  SystemData.setScenesOrder();
  const isBefore = (): boolean => (Number(neighbour.order) - Number(scene.order)) * by > 0;
  for (let last: unknown; isBefore() && last !== scene.order; ) {
    last = scene.order;
    SystemData._moveAction(Number(scene.order), by < 0 ? 'up' : 'down');
  }
}

/** "Morning copy ", then "Morning copy 2" and so on, whichever nobody has. */
export function copyName(name: string, copy: string, taken: readonly unknown[]): string {
  const stem = `${name} ${copy} `;
  let found = stem;
  for (let number = 2; taken.includes(found); number++) found = `${stem}${number}`;
  return found;
}

export const sceneName = (scene: ListedScene): string => (isAppScene(scene) ? scene.name : (scene.name ?? ''));
