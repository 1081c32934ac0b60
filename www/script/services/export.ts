/** Exports the configuration to the maker's cloud, so that voice assistants switch the devices and run the scenes. */
import { CloudService } from '../../modules/cloudservice';
import {
  exportAlexaConfig,
  exportK2Config,
  type SceneLink,
  type SceneLinks,
  uploadDeviceDB,
  uploadMacroDB,
} from '../../modules/cloudservice/voice';
import { Actions } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import { calledBack, promised } from '../core/async';
import { CFG } from '../core/config';
import type { Reply } from '../core/gateway';
import { busy } from '../ui/overlay';
import { publicSystem } from './backup/app-data';
import { findPrimary, MGateway } from './gateway';
import { fetchToken } from './refresh';

interface ExportParameters {
  username: string | null;
  password: string | null;
  callback: (error?: Error | null) => void;
}

/** Types of gateways whose devices and scenes are uploaded apart, without links to the scenes. */
const SEPARATE = ['k2pro', 'k2brix'];
const LANGUAGE = 'de';

export const MCloudExportHandler = {
  /** The callback gets the error, or nothing. */
  start(parameters: ExportParameters): void {
    calledBack<void, Error>(run(parameters), (error) => parameters.callback(error));
  },
};

async function run({ username, password }: ExportParameters): Promise<void> {
  if (!username) throw new Error('username not setted');
  if (!password) throw new Error('password not setted');
  const service = new CloudService(CFG.links.cloudUrl, null, username, password);
  const gateway = MGateway.getFirstGw();
  const info = gateway?.info ?? { sys: 'uxa' };
  const isSeparate = !gateway || SEPARATE.includes(MGateway.getGatewayType(gateway) ?? '');
  const links = isSeparate ? null : await busy(null, sceneLinks).catch(() => null);
  const devices = publicSystem();
  const scenes = SystemData.loadScenes();
  const language = LANGUAGE;
  if (!isSeparate) return exportK2Config(service, info, { language, devices, scenes, links });
  await exportAlexaConfig(service, info, { language });
  await uploadDeviceDB(service, info, { devices });
  await uploadMacroDB(service, info, { scenes });
}

/** A web address for each action scene of the primary gateway. Rejects while that doesn't tell its scenes. */
async function sceneLinks(): Promise<SceneLinks | null> {
  const primary = await findPrimary();
  if (primary && !primary.info._token) await fetchToken(primary);
  const gateway = MGateway.getUXA(primary);
  if (!primary?.info.server || !primary.info._token || !gateway) return null;
  const stored = await promised<Reply>((done) => new Actions().getActionsByGw(gateway, done));
  const base = `https://${primary.info.server.split(':')[0]}/rapi/${encodeURIComponent(primary.info._token)}`;
  const links = SystemData.getActions(
    ({ gateway, id, name }) => Number(gateway) === primary.index && !!stored[id] && !!name,
  ).map(({ id, name = '' }): [string, SceneLink] => [
    name,
    { name, type: 'scene', commands: { on: { url: `${base}/api/action?id=${encodeURIComponent(id)}` } } },
  ]);
  return links.length ? Object.fromEntries(links) : null;
}
