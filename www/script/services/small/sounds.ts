/** Sees to it that the gateway has the sounds that its alarm plays. They are shipped with the app. */
import { promised } from '../../core/async';
import { CFG } from '../../core/config';
import type { GatewayObject } from '../../core/gateway';
import { XC } from '../../core/host';
import { MRemoteHandler } from '../../core/modes';
import type { GatewayRecord } from '../../core/records';
import { XC_fs } from '../../core/shim';
import { MGateway } from '../gateway';

/** How many files there are of each kind: "alert1.mp3" to "alert5.mp3". */
const FILES = { alert: 5, activation: 2, deactivation: 2, error: 2 };
type SoundKind = keyof typeof FILES;
type Uploaded = (kind: SoundKind, error?: unknown) => void;

const FOLDER = 'public/';

/** Where the host keeps the app's sounds. */
const folders: Record<string, string> = {
  android: 'app/sounds/',
  ios: `${CFG.defaults.iosAppPath ?? 'talvorinpro'}/sounds/`,
  qt: 'sounds/',
};

export class MAlertSoundsHandler {
  private readonly local = folders[XC.type.toLowerCase()] ?? 'content/sounds/';

  /** Uploads the kinds of which the gateway lacks a file; `done` gets the first error. */
  init(record: GatewayRecord, done: (error?: unknown) => void): void {
    const gateway = MGateway.getUXA(record);
    if (!gateway || MRemoteHandler.isRemote()) return done();
    gateway.getFiles('', async (error, reply) => {
      if (error) XC.debugf(`Gateway files: ${error.message}`, 'warn');
      const files = Array.isArray(reply) ? (reply as string[]) : [];
      const missing = (Object.keys(FILES) as SoundKind[]).filter((kind) => this._isUploadRequired(kind, files));
      const upload = (kind: SoundKind): Promise<unknown> =>
        new Promise((resolve) => this._upload(kind, gateway, (_kind, failure) => resolve(failure)));
      done((await Promise.all(missing.map(upload))).find(Boolean));
    });
  }

  _isUploadRequired = (kind: SoundKind, files: string[]): boolean =>
    files.filter((path) => path.includes(FOLDER + kind)).length !== FILES[kind];

  /** One file after another, up to the first that fails. */
  async _upload(kind: SoundKind, gateway: GatewayObject, done: Uploaded): Promise<void> {
    try {
      for (let number = 1; number <= FILES[kind]; number++) {
        const name = `${kind}${number}.mp3`;
        const copy = await copyOf(this.local + name);
        await promised((uploaded) => gateway.setFile(FOLDER + name, copy, uploaded));
      }
      done(kind);
    } catch (error) {
      done(kind, error);
    }
  }
}

/** Hosts send no files out of the app itself. */
const copyOf = (file: string): Promise<string> => promised((done) => XC_fs.copyAppFileToTmp(file, done)).then(String);
