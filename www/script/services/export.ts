/** Exports the configuration to the maker's cloud, so that voice assistants switch the devices and run the scenes. */
import { CloudService } from '../../modules/cloudservice';
import { exportForVoice, type SceneLink, type SceneLinks } from '../../modules/cloudservice/voice';
import { Actions } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import { calledBack } from '../core/async';
import { CFG } from '../core/config';
import type { Reply } from '../core/gateway';
import { storage } from '../core/storage';
import { busy } from '../ui/overlay';
import { MGateway, primaryGateway } from './gateway';

export interface ExportParameters {
  username: string | null;
  password: string | null;
  callback: (error?: Error | null) => void;
}

/** Their devices and scenes are uploaded apart, and the cloud has no links to their scenes. */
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
  const links = await busy(null, sceneLinks);
  // As they are stored: without passwords.
  const devices = storage.getJson('system');
  const scenes = storage.getJson('scenes');
  const language = LANGUAGE;
  const isSeparate = !gateway || SEPARATE.includes(MGateway.getGatewayType(gateway) ?? '');
  await exportForVoice(
    service,
    gateway?.info ?? { sys: 'uxa' },
    isSeparate
      ? [
          { kind: 'alexa', language },
          { kind: 'devices', devices },
          { kind: 'scenes', scenes },
        ]
      : [{ kind: 'config', language, devices, scenes, links }],
  );
}

/** A web address for each action scene of the primary gateway; null where the cloud can't reach it. */
async function sceneLinks(): Promise<SceneLinks | null> {
  const primary = await primaryGateway();
  const gateway = MGateway.getUXA(primary);
  if (!primary?.info.server || !primary.info._token || !gateway) return null;
  const stored = await new Promise<Reply>((resolve) =>
    new Actions().getActionsByGw(gateway, (_error, actions) => resolve(actions ?? {})),
  );
  const base = `https://${primary.info.server.split(':')[0]}/rapi/${encodeURIComponent(primary.info._token)}`;
  const links = SystemData.getActions(
    ({ gateway, id, name }) => Number(gateway) === primary.index && !!stored[id] && !!name,
  ).map(({ id, name = '' }): [string, SceneLink] => [
    name,
    { name, type: 'scene', commands: { on: { url: `${base}/api/action?id=${encodeURIComponent(id)}` } } },
  ]);
  return links.length ? Object.fromEntries(links) : null;
}
