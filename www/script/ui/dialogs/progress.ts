/** The progress of a long job: a bar, a log with the newest line on top, and what the user can do at its end. */
import { pad } from '../../core/format';
import { append, type Child, el } from '../dom';
import { text } from '../markup';
import type { MButtonView } from '../widgets/button';
import { MConfirmDlg } from './confirm';
import { Dialog, footer, titleRow } from './dialog';

interface ProgressConfig {
  title?: Child;
  log?: boolean;
  /** Shown by the help button. */
  help?: Child;
  /** Offers to start again, once `showRetryBtn` is called. */
  retry?: boolean;
  /** Starts the job. */
  callback?: (dialog: MProgressbarDlg) => void;
  /** Told after the user has closed the dialog. */
  callbackDone?: () => void;
}

export class MProgressbarDlg extends Dialog {
  /** False while the job runs: whoever runs it says so. */
  done = false;
  /**
   * These elements belong to the instance and not to one showing, so `setProgress` and `addLog`
   * always have something to write to. `build` has to reset them for that reason.
   */
  private readonly percent = el('strong', { class: 'progress-percent' });
  private readonly bar = el('div', { class: 'progress-bar' });
  private readonly track = el('div', { class: 'progress', role: 'progressbar', 'aria-valuemax': 100 }, this.bar);
  private readonly log = el('ol', { class: 'progress-log', role: 'log' });
  /**
   * A button that the config does not ask for stays undefined, and `offer` passes over it.
   */
  private readonly buttons: Partial<Record<'help' | 'retry' | 'done', MButtonView>> = {};
  private help?: MConfirmDlg;

  constructor(private readonly config: ProgressConfig) {
    super();
  }

  /**
   * An open dialog returns early, so a second call cannot start the job twice. The job starts
   * after `super.show`, because `build` empties the log and the bar and would wipe what the job
   * had already reported.
   */
  override show(): this {
    if (this.isOpen) return this;
    super.show();
    this.config.callback?.(this);
    return this;
  }

  /**
   * For 40 the text reads "40 %", the bar is 40% wide and a screen reader gets 40. The number is
   * not limited to 0 to 100 here.
   */
  setProgress(percent: number): void {
    this.percent.textContent = `${percent} %`;
    this.bar.style.width = `${percent}%`;
    this.track.setAttribute('aria-valuenow', String(percent));
  }
  addLog(line: Child): void {
    if (!this.config.log) return;
    const now = new Date();
    // 9:05:07 in the morning becomes "09:05:07".
    const time = [now.getHours(), now.getMinutes(), now.getSeconds()].map((part) => pad(part)).join(':');
    this.log.prepend(el('li', null, `${time}: `, line));
  }
  /**
   * Any state but 'success' counts as an error, for example 'crc_error'. Only `resetBar` brings
   * back the neutral bar.
   */
  colorStateBar(state: string): void {
    this.bar.classList.toggle('success', state === 'success');
    this.bar.classList.toggle('error', state !== 'success');
  }
  showDoneBtn(): void {
    this.offer('done', true);
  }
  /**
   * Help makes way for retry; `startAgain` swaps them back.
   */
  showRetryBtn(): void {
    this.offer('help', false);
    this.offer('retry', true);
  }

  protected build(dialog: HTMLElement): void {
    const { title, log, help, retry, callback } = this.config;
    dialog.classList.add('update-dialog');
    this.log.replaceChildren();
    this.resetBar();
    this.buttons.help = help ? this.button(text('help'), () => this.showHelp()) : undefined;
    // Without a callback there would be nothing to start again, so the flag alone is not enough.
    this.buttons.retry = retry && callback ? this.button(text('retry'), () => this.startAgain()) : undefined;
    this.buttons.done = this.button(text('done'), () => this.finish(), 'blue');
    // Retry and done stay hidden until the job's owner calls for them, while help can be used from
    // the start.
    this.offer('retry', false);
    this.offer('done', false);
    append(
      dialog,
      titleRow(title ?? text('state')),
      el('p', { class: 'progress-line' }, text('currentProgress'), ' ', this.percent),
      this.track,
      log && el('h3', { class: 'progress-heading' }, text('logWindow')),
      log && this.log,
      footer(this.buttons.help, this.buttons.retry, this.buttons.done),
    );
  }

  private resetBar(): void {
    this.bar.className = 'progress-bar';
    this.setProgress(0);
  }
  private offer(name: keyof typeof this.buttons, on: boolean): void {
    this.buttons[name]?.show(on);
  }
  private showHelp(): void {
    this.help ??= new MConfirmDlg({ body: this.config.help, noCancel: true });
    this.help.show();
  }
  /**
   * The dialog stays open and keeps its earlier log lines, with a blank one to set the new run
   * apart.
   */
  private startAgain(): void {
    this.offer('done', false);
    this.offer('retry', false);
    this.offer('help', true);
    this.resetBar();
    this.log.prepend(el('li', null, '\u00a0'));
    this.config.callback?.(this);
  }
  /**
   * Closes first, so `callbackDone` may open something else. Hiding the dialog in another way does
   * not call it.
   */
  private finish(): void {
    this.hide();
    this.config.callbackDone?.();
  }
}
