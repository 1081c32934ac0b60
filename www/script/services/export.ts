/** Exports the configuration to the maker's cloud, so that voice assistants switch the devices and run the scenes. */
import { CloudService } from '../../modules/cloudservice';
import { exportForVoice, type SceneLink, type SceneLinks } from '../../modules/cloudservice/voice';
import { Actions } from '../../modules/gateway';
import { SystemData } from '../../modules/systemdata';
import { calledBack, promised } from '../core/async';
import { CFG } from '../core/config';
import type { Reply } from '../core/gateway';
import { storage } from '../core/storage';
import { busy } from '../ui/overlay';
import { findPrimary, MGateway } from './gateway';
import { fetchToken } from './refresh';

export interface ExportParameters {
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
  const isSeparate = !gateway || SEPARATE.includes(MGateway.getGatewayType(gateway) ?? '');
  const links = isSeparate ? null : await busy(null, sceneLinks);
  // As they are stored: without passwords.
  const devices = storage.getJson('system');
  const scenes = storage.getJson('scenes');
  const language = LANGUAGE;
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

/**
 * A web address for each action scene of the primary gateway; null where the cloud can't reach it. Rejects while that
 * gateway doesn't tell its scenes: the export would take them from the voice assistants.
 */
async function sceneLinks(): Promise<SceneLinks | null> {
  const primary = await findPrimary();
  if (primary && !primary.info._token && !(await fetchToken(primary))) throw new Error('no access token');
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
