/** The outside clouds that an account can be connected to, and the way to each. */
import type { ModulesInfo } from '../../../modules/cloudservice';
import { promised } from '../../core/async';
import { MCloudConnection, MCloudHandler } from '../../services/cloud';
import { MUI } from '../../ui/mui';
import type { Item } from '../../ui/widgets/rows';

export interface Cloud extends Item {
  text: string;
  type: string;
}
export interface FoundClouds {
  clouds: Cloud[];
  /** There may be more. */
  hasFailed: boolean;
}
/** Some are called as their type is. */
export const cloudOf = (type: string): Cloud => ({ text: MUI.text(type), type });

/** Some clouds have hosts of their own. */
export const readHosts = (): Promise<ModulesInfo | null> =>
  promised<ModulesInfo>((done) => new MCloudHandler().getModulesInfo(done)).catch(() => null);

/** The account's connections to this cloud; null when that can't be found out. */
export const connectionsTo = (type: string, hosts: ModulesInfo): Promise<unknown[] | null> =>
  new Promise((resolve) =>
    new MCloudConnection(type, hosts[type]?.domain).executeRequest('info', null, (list) => resolve(list)),
  );

/** An account has one connection of each type. */
export const disconnect = (connection: MCloudConnection): Promise<void> =>
  new Promise((resolve) => connection.executeRequest('disconnect', { id: 1 }, () => resolve()));
