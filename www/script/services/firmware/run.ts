/** One firmware update, from its start until it is first said to have ended. What is told after that is ignored. */
import { CommandHandler } from '../../../modules/commandhandler';
import { keepAwake } from '../../core/keep-awake';
import { afterSilence } from '../../core/patience';
import type { MProgressbarDlg } from '../../ui/dialogs';
import type { Child } from '../../ui/dom';
import { join, text } from '../../ui/markup';
import { MHeartbeat } from '../heartbeat';

type Outcome = 'success' | 'error' | 'crc_error' | 'timeout';

/** Gateways that are being flashed must not be asked how they are, and the phone must not sleep. */
function beginUpdate(): () => void {
  const release = keepAwake();
  MHeartbeat.stop();
  return () => {
    release();
    MHeartbeat.start();
  };
}

export class UpdateRun {
  ended = false;
  private told = 0;
  private readonly watchdogs = new Map<string, () => void>();
  private readonly endUpdate = beginUpdate();

  constructor(private readonly dialog: MProgressbarDlg) {
    dialog.done = false;
  }

  log(line: Child): void {
    if (!this.ended) this.dialog.addLog(line);
  }
  /** The log ends with the last number that was told, which counts a single stage for some gateways. */
  show(percent: number, told = percent): void {
    if (this.ended) return;
    this.told = told;
    this.dialog.setProgress(percent);
  }

  /** Each sign of life starts its watchdog anew; one that runs out ends the update here, not on the gateway. */
  watch(name: string, milliseconds: number): void {
    if (this.ended) return;
    this.watchdogs.get(name)?.();
    this.watchdogs.set(
      name,
      afterSilence(milliseconds, () => this.end('timeout', text('updateFirmwareTimeout'))),
    );
  }

  end(outcome: Outcome, message: Child, tellsPercent = true): void {
    if (this.ended) return;
    const { dialog, told } = this;
    const finished = tellsPercent && told ? join(text('updateFinished'), ` ${told}%`) : text('updateFinished');
    if (tellsPercent) this.log(finished);
    this.log(message);
    this.ended = true;
    for (const callOff of this.watchdogs.values()) callOff();
    this.endUpdate();
    CommandHandler.refreshUpdateStates = null;
    dialog.done = true;
    dialog.setProgress(100);
    if (outcome === 'crc_error') dialog.showRetryBtn();
    dialog.showDoneBtn();
    dialog.colorStateBar(outcome);
  }
}
