/** The task manager with what it needs to speak for this user. */
import { SystemData } from '../../../modules/systemdata';
import { taskManager } from '../../../modules/taskmanager';
import { CFG } from '../../core/config';
import type { GatewayRecord } from '../../core/records';
import { MAccountHandler } from '../../services/account';
import { MCloudHandler } from '../../services/cloud';

/** The gateway names the server through which it is reached from outside. */
export function taskManagerFor(gateway?: GatewayRecord | null): typeof taskManager {
  const host = gateway?.info.server?.split(':')[0] || CFG.links.cloudAccessServer;
  return taskManager
    .setSystemData(SystemData)
    .setWebserviceUrl(CFG.links.webservice)
    .setAuth(new MAccountHandler().getAuth())
    .setCloudAccessUrl(host)
    .setCloudService(new MCloudHandler().getService());
}
