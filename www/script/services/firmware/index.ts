/** Updates the firmware of gateways, each generation on its own way, with a dialog that tells how far it has come. */
import { UXAGatewayAdmin } from '../../../modules/gateway';
import { CFG } from '../../core/config';
import { type GatewayObject, NO_ANSWER } from '../../core/gateway';
import { XC } from '../../core/host';
import { isTooLate } from '../../core/patience';
import type { GatewayRecord } from '../../core/records';
import { XC_fs } from '../../core/shim';
import { MProgressbarDlg } from '../../ui/dialogs';
import { join, Markup, text } from '../../ui/markup';
import { MUI } from '../../ui/mui';
import { ask, MGateway } from '../gateway';
import { startUpdateK2Plus } from './k2plus';
import { startUpdateK3Plus } from './k3plus';
import { type KxUpdate, startUpdateKx } from './kx';
import type { FirmwareOffer } from './offers';
import { UpdateRun } from './run';
import { ccVersion, firmwareVersion, type VersionAnswer } from './versions';

export type { FirmwareOffer } from './offers';

/** A part that this edition of the app wants a gateway to have. */
interface ForcedPart {
  type: FirmwareOffer['name'];
  name: string;
  ending: 'bin' | 'hex';
  version: string;
  toUpdate: boolean;
  targetVersion: string;
}
type Versions = { fw: string; fwCC: string };
type VersionError = Exclude<VersionAnswer, string>;

const isError = (answer: unknown): answer is VersionError =>
  typeof answer === 'object' && !!answer && 'error' in answer;

/** Starts the update of what `update` still has to do. */
type Path = (run: UpdateRun, update: KxUpdate, gateway: GatewayRecord) => void;
const PATHS: { hardware: string[]; start: Path; retry?: boolean; help?: () => Markup }[] = [
  { hardware: ['c1', 'c2', 'c3', 'c4', 'e1', 'e6', 'e7'], start: startUpdateKx, retry: true },
  { hardware: ['ea'], start: (run, { left }, gateway) => startUpdateK2Plus(run, left, gateway), help: consoleHelp },
  { hardware: ['ca'], start: (run, { left }, gateway) => startUpdateK3Plus(run, left, gateway) },
];

function consoleHelp(): Markup {
  const space = new Markup('<br><br>');
  return join(text('updateFirmwareStage1'), space, text('updateFirmwareStage2'), space, text('updateFirmwareLogError'));
}

class FirmwareHandler {
  getFwVersion(ip: string, password: string | undefined, done: (version: VersionAnswer) => void): void {
    void firmwareVersion({ ip, password }).then(done);
  }
  getFwCCVersion(ip: string, password: string | undefined, done: (version: VersionAnswer) => void): void {
    void ccVersion({ ip, password }).then(done);
  }
  async getVersions(
    ip: string,
    password: string | undefined,
    done: (versions: Versions | VersionError) => void,
  ): Promise<void> {
    const fw = await firmwareVersion({ ip, password });
    const fwCC = isError(fw) ? fw : await ccVersion({ ip, password });
    done(isError(fw) ? fw : isError(fwCC) ? fwCC : { fw, fwCC });
  }

  /** Null unless this edition brings firmware that gateways must have. */
  forcedUpdateRequired(
    ip: string,
    password: string | undefined,
    done: (parts: ForcedPart[] | null | VersionError) => void,
  ): void {
    const { forceFwUpdate, fwVersion = '', fwVersionCC = '' } = CFG.defaults;
    void this.getVersions(ip, password, (versions) => {
      if (isError(versions)) return done(versions);
      if (!forceFwUpdate) return done(null);
      done([forcedPart('fwCC', 'bin', versions.fwCC, fwVersionCC), forcedPart('fw', 'hex', versions.fw, fwVersion)]);
    });
  }

  async runForcedUpdate(
    gateway: GatewayRecord,
    parts: ForcedPart[],
    done?: () => void,
    skipsRestart = false,
  ): Promise<void> {
    const found = await Promise.all(parts.filter(({ toUpdate }) => toUpdate).map(withFile));
    this.runUpdate(
      found.filter((part) => part !== null),
      gateway,
      done,
      skipsRestart,
    );
  }

  /** `done` runs when the user has closed the dialog, or at once for a gateway that can't be updated from here. */
  runUpdate(parts: FirmwareOffer[], gateway: GatewayRecord, done?: () => void, skipsRestart = false): void {
    const path = PATHS.find(({ hardware }) => hardware.includes(String(gateway.info.hwv).toLowerCase()));
    if (!path || !parts.length) return done?.();
    const update: KxUpdate = { left: [...parts], total: parts.length, skipsRestart };
    new MProgressbarDlg({
      title: text('update_firmware'),
      log: true,
      retry: path.retry,
      help: path.help?.(),
      async callback(dialog) {
        const run = new UpdateRun(dialog);
        run.log(text('updateInitiating'));
        // Another gateway may have its address by now. A damaged one answers this, if nothing else.
        const asked = Date.now();
        const [error] = await ask(localWay(gateway), '/info');
        if (error?.code === NO_ANSWER || isTooLate(asked)) run.end('error', text('t_error_Gateway'));
        else path.start(run, update, gateway);
      },
      callbackDone: done,
    }).show();
  }
}

function localWay(record: GatewayRecord): GatewayObject {
  const gateway = MGateway.getUXA(record)!;
  gateway.setCloudAccess(false);
  return gateway;
}

function forcedPart(
  type: ForcedPart['type'],
  ending: ForcedPart['ending'],
  version: string,
  target: string,
): ForcedPart {
  const name = MUI.text(type === 'fw' ? 'firmware' : 'fwCC');
  return {
    type,
    name,
    ending,
    version,
    toUpdate: UXAGatewayAdmin.K2.compareFwVersions(version, target),
    targetVersion: target,
  };
}

/** The firmware file that comes with the app, where the gateway module can read it; null without one. */
function withFile({ type, name, ending, targetVersion: version }: ForcedPart): Promise<FirmwareOffer | null> {
  const part = { name: type, text: name, version };
  const file = `${version}.${ending}`;
  if (!['Android', 'iOS'].includes(XC.type)) return Promise.resolve({ ...part, link: `content/firmware/${file}` });
  return new Promise((resolve) =>
    XC_fs.copyAppFileToTmp(`./firmware/${file}`, (error, copy) =>
      resolve(error ? null : { ...part, link: String(copy) }),
    ),
  );
}

export const MFirmwareHandler = new FirmwareHandler();
