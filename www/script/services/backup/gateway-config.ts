/** The app's configuration in the files of a gateway, from which another phone, or this one after a reset, loads it. */
import { isMissing } from '../../../modules/gateway';
import { SystemData } from '../../../modules/systemdata';
import { pause } from '../../core/async';
import { CFG } from '../../core/config';
import type { GatewayObject, Reply } from '../../core/gateway';
import { storage } from '../../core/storage';
import { MGateway, sameMac, uxaGateways } from '../gateway';
import { readGatewayFile, writeGatewayFile } from '../gateway-files';
import { followMove } from '../moved-gateways';
import { probe } from '../proof';
import { searchNetwork } from '../search';
import { storeInfo } from '../stored-gateways';
import { _configStorageKey, checkedAppData, publicSystem, replaceAppData, withPresentPlace } from './app-data';

export interface ConfigResult {
  success: boolean;
  /** "000101": the gateway has no configuration. */
  code?: string;
}
const NO_FILE = '000101';

/** Gateways need a moment between two files. */
const PAUSE = 2_000;
/** A gateway that has another address by now is looked for in passes, 30 s in all. */
const PASS = 2_500;
const PASSES = 12;

export class MGatewayConfigHandler {
  readonly SYSTEM_FILE = CFG.defaults.systemConfigFilePath;
  readonly MACROS_FILE = CFG.defaults.sceneConfigFilePath;
  readonly GENERAL_FILE = CFG.defaults.generalConfigFilePath;
  timeout = 60_000;

  /** Replaces the app's configuration once all files are read and right. */
  async load(gateway: GatewayObject): Promise<ConfigResult> {
    const contents: Reply[] = [];
    for (const file of [this.SYSTEM_FILE, this.MACROS_FILE, this.GENERAL_FILE].filter(Boolean)) {
      const [error, content] = await readGatewayFile(gateway, file, this.timeout);
      const isEmpty = !error && !Object.keys(content).length;
      // The last file holds the theme alone. It is missing when a phone was closed while it saved.
      if (file === this.GENERAL_FILE && (error ? isMissing(error) : isEmpty)) break;
      if (error) return { success: false, ...(isMissing(error) && { code: NO_FILE }) };
      // Another phone empties a file before it writes it.
      if (isEmpty) return { success: false };
      contents.push(content);
    }
    const [system, scenes, general] = contents;
    const data = await checkedAppData({ system, scenes, theme: general?.[0]?.theme });
    if (!data?.system.gateways.length) return { success: false };
    replaceAppData(withPresentPlace(data));
    openSource(gateway);
    await findFirst();
    return { success: true };
  }

  /** What is written already is taken back when a later file fails: devices and scenes belong together. */
  async save(gateway: GatewayObject): Promise<ConfigResult> {
    const system = publicSystem();
    // Nobody could load that, and it would take the place of a home.
    if (!system.gateways.length) return { success: false };
    const theme = storage.getItem(_configStorageKey.theme);
    const files = [
      [this.SYSTEM_FILE, system],
      [this.MACROS_FILE, SystemData.loadScenes()],
      [this.GENERAL_FILE, [{ theme }]],
    ] as const;
    const written: [path: string, before: Reply][] = [];
    for (const [path, content] of files.filter(([file]) => file)) {
      if (path !== this.SYSTEM_FILE) await pause(PAUSE);
      const [unread, before] = await readGatewayFile(gateway, path, this.timeout);
      const [error] = await writeGatewayFile(gateway, path, content, this.timeout);
      if (error) {
        for (const [file, former] of written) await writeGatewayFile(gateway, file, former, this.timeout);
        return { success: false };
      }
      if (!unread) written.push([path, before]);
    }
    return { success: true };
  }
}

/** The files were read there with this password. Its own record comes without it. */
function openSource({ _ip, _mac, _gateway }: GatewayObject): void {
  const own = uxaGateways().find(({ info }) => sameMac(info.mac, _mac));
  const { password, at } = _gateway?.info ?? {};
  if (own) storeInfo(own, { ...(own.info.ip !== _ip && { ip: _ip }), ...((password || at) && { password, at }) });
}

/** The first gateway decides how the app works, so its address has to be right at once. It may also be switched off. */
async function findFirst(): Promise<void> {
  const first = MGateway.getFirstGw();
  const isThere = !first || /itself|refused/.test(await probe(first.info));
  for (let pass = 0; pass < PASSES && !isThere; pass++) {
    if (await followMove(first, await searchNetwork(PASS))) return;
  }
}
