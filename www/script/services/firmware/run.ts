/** One firmware update from its start to its first end. What still comes after that belongs to nobody. */
import { CommandHandler } from '../../../modules/commandhandler';
import type { MProgressbarDlg } from '../../ui/dialogs';
import type { Child } from '../../ui/dom';
import { join, text } from '../../ui/markup';
import { MHeartbeat } from '../heartbeat';
import { keepAwake } from '../keep-awake';

export type Outcome = 'success' | 'error' | 'crc_error' | 'timeout';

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
  private percent = 0;
  private readonly watchdogs = new Map<string, ReturnType<typeof setTimeout>>();
  private readonly endUpdate = beginUpdate();

  constructor(private readonly dialog: MProgressbarDlg) {
    dialog.done = false;
  }

  log(line: Child): void {
    if (!this.ended) this.dialog.addLog(line);
  }
  show(percent: number): void {
    if (this.ended) return;
    this.percent = percent;
    this.dialog.setProgress(percent);
  }

  /** Each sign of life starts its watchdog anew; one that runs out ends the update here, not on the gateway. */
  watch(name: string, milliseconds: number): void {
    if (this.ended) return;
    clearTimeout(this.watchdogs.get(name));
    this.watchdogs.set(
      name,
      setTimeout(() => this.end('timeout', text('updateFirmwareTimeout')), milliseconds),
    );
  }

  end(outcome: Outcome, message: Child, tellsPercent = true): void {
    if (this.ended) return;
    const { dialog, percent } = this;
    const finished = tellsPercent && percent ? join(text('updateFinished'), ` ${percent}`) : text('updateFinished');
    if (tellsPercent) this.log(finished);
    this.log(message);
    this.ended = true;
    for (const timer of this.watchdogs.values()) clearTimeout(timer);
    this.endUpdate();
    CommandHandler.refreshUpdateStates = null;
    dialog.done = true;
    dialog.setProgress(100);
    if (outcome === 'crc_error') dialog.showRetryBtn();
    dialog.showDoneBtn();
    dialog.colorStateBar(outcome);
  }
}
